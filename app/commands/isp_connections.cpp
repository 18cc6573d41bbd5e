#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/core/drivers/driver_host.h"
#include "app/windows/connectors_dialog.h"
#include "app/windows/main_window.h"

namespace qz {

void ShowIspConnections(CommandContext& context) {
  if (context.drivers.CntGetLayout().value_or(0) == 0) {
    CQZ_ConnectorsDlg(context.state, context.drivers, &context.window).exec();
  } else {
    CQZ_ConnectorV2Dlg(context.state, context.drivers, &context.window).exec();
  }
}

}  // namespace qz
