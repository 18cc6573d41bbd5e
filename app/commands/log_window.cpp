#include "app/windows/log_window.h"

#include "app/commands/commands.h"
#include "app/windows/log_settings_dialog.h"
#include "app/windows/main_window.h"

namespace qz {

void ToggleLogWindow(CommandContext& context) {
  context.window.ToggleLogWindow();
}

void EditLogSettings(CommandContext& context) {
  if (CQZ_LogSettings(context.state, context.log, &context.window).exec() == QDialog::Accepted) {
    context.window.SaveSettings();
  }
}

void ClearLogWindow(CommandContext& context) {
  if (CQZ_LogWindow* window = context.window.LogWindow()) window->LogWindowClear();
}

}  // namespace qz
