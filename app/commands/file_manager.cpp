#include "app/tools/file_manager_dialog.h"

#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/main_window.h"

namespace qz {

void ManageFiles(CommandContext& context) {
  static CQZ_FileManagerDlg::Orders orders;  // kept until the program ends
  CQZ_FileManagerDlg(context.state, context.instrument, orders, &context.window).exec();
}

}  // namespace qz
