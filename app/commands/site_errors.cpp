#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/core/state/ui.h"
#include "app/windows/main_window.h"
#include "app/windows/site_error_dialog.h"
#include "common/windows/busy.h"

namespace qz {

void ShowSiteErrors(CommandContext& context, int site) {
  CQZ_SiteErrDlg dialog(context.state, context.instrument, site, &context.window);
  const DialogScope scope;
  dialog.exec();
}

void ShowSiteInfo(CommandContext& context, int site) {
  // The texts of the last run are shown without the programmer too; only its versions are missing.
  if (!context.instrument.Open(context.state.settings)) {
    context.ui.Error(kNotConnected);
  }
  ShowSiteErrors(context, site);
  context.instrument.Close();
}

}  // namespace qz
