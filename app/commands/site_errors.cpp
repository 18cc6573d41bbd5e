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

void ShowSiteInfo(CommandContext& context, int site) {
  // The texts of the last run are shown without the programmer too; only its versions are missing.
  if (!context.instrument.Open(context.state.settings)) {
    context.ui.Error(
        "Could not connect with the instrument. Check communication settings and retry.");
  }
  ShowSiteErrors(context, site);
  context.instrument.Close();
}

}  // namespace qz
