#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/core/state/ui.h"

namespace qz {

void ShowSiteErrors(CommandContext& context, int site) {
  const auto& sites = context.state.sites;
  const auto& shown = sites[site == 0 ? 0 : static_cast<std::size_t>(site - 1)];
  context.ui.Show(shown.error, site == 0 ? "Project Execution Error" : "Site Error Information",
                  MessageIcon::Error);
}

}  // namespace qz
