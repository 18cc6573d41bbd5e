#include "app/core/programmer/protected_mode.h"

#include "app/commands/commands.h"
#include "app/windows/exit_protected_mode_dialog.h"
#include "app/windows/main_window.h"
#include "app/windows/set_protected_mode_dialog.h"

namespace qz {

void SwitchProtectedModeCommand(CommandContext& context) {
  const ProtectedModeDialogs dialogs = {
      [&context]() -> std::optional<ProtectionRequest> {
        QZ_SetProtectedMode dialog(context.state, &context.window);
        if (dialog.exec() != QDialog::Accepted) return std::nullopt;
        return ProtectionRequest{dialog.Password(), dialog.AdminMode()};
      },
      [&context]() -> std::optional<std::string> {
        CQZ_ExitProtectedMode dialog(context.state, PasswordUse::Programmer, &context.window);
        if (dialog.exec() != QDialog::Accepted) return std::nullopt;
        return dialog.Password();
      }};
  const std::string mode = SwitchProtectedMode(context.instrument, context.ui, dialogs);
  if (!mode.empty()) context.log.OperatorCommand("Set Programmer mode: ", mode);
}

}  // namespace qz
