#include "app/commands/commands.h"
#include "app/windows/main_window.h"
#include "app/windows/misc_settings_dialog.h"

namespace qz {

void EditMiscSettings(CommandContext& context) {
  if (CQZ_MiscSettingsDlg(context.state, &context.window).exec() == QDialog::Accepted) {
    context.window.SaveSettings();
  }
}

}  // namespace qz
