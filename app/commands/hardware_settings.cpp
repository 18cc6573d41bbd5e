#include "app/tools/hardware_settings_dialog.h"

#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/main_window.h"

namespace qz {

void EditHardwareSettings(CommandContext& context) {
  CQZ_HwSettingsDlg(context.state, context.instrument, &context.window).exec();
}

}  // namespace qz
