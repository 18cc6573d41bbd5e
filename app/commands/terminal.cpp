#include "app/tools/terminal_dialog.h"

#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/main_window.h"

namespace qz {

void OpenTerminal(CommandContext& context) {
  static CommandHistory history;  // kept until the program ends
  CQZ_TerminalDlg(context.state, context.instrument, history, &context.window).exec();
}

}  // namespace qz
