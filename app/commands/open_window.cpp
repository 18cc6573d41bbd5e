// The commands that only open a window.
#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/core/drivers/driver_host.h"
#include "app/tools/file_manager_dialog.h"
#include "app/tools/hardware_settings_dialog.h"
#include "app/tools/stress_test_dialog.h"
#include "app/tools/terminal_dialog.h"
#include "app/tools/volatile_memory_dialog.h"
#include "app/windows/about_dialog.h"
#include "app/windows/connectors_dialog.h"
#include "app/windows/main_window.h"
#include "app/windows/misc_settings_dialog.h"

namespace qz {

void EditHardwareSettings(CommandContext& context) {
  CQZ_HwSettingsDlg(context.state, context.instrument, &context.window).exec();
}

void EditMiscSettings(CommandContext& context) {
  if (CQZ_MiscSettingsDlg(context.state, &context.window).exec() == QDialog::Accepted) {
    context.window.SaveSettings();
  }
}

void ShowIspConnections(CommandContext& context) {
  if (context.drivers.CntGetLayout().value_or(0) == 0) {
    CQZ_ConnectorsDlg(context.state, context.drivers, &context.window).exec();
  } else {
    CQZ_ConnectorV2Dlg(context.state, context.drivers, &context.window).exec();
  }
}

void OpenTerminal(CommandContext& context) {
  static CommandHistory history;  // kept until the program ends
  CQZ_TerminalDlg(context.state, context.instrument, history, &context.window).exec();
}

void ManageFiles(CommandContext& context) {
  static CQZ_FileManagerDlg::Orders orders;  // kept until the program ends
  CQZ_FileManagerDlg(context.state, context.instrument, orders, &context.window).exec();
}

void ShowVolatileMemory(CommandContext& context) {
  CQZ_VolatileMem(context.state, context.instrument, &context.window).exec();
}

void RunStressTest(CommandContext& context) {
  CQZ_StressTest(context.state, context.store, context.instrument, &context.window).exec();
}

void ShowAbout(CommandContext& context) {
  CAboutDlg(context.state, &context.window).exec();
}

}  // namespace qz
