#include "app/commands/commands.h"
#include "app/windows/about_dialog.h"
#include "app/windows/main_window.h"

namespace qz {

void ShowAbout(CommandContext& context) {
  CAboutDlg(context.state, &context.window).exec();
}

}  // namespace qz
