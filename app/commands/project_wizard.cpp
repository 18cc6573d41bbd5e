#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/wizard/wizard_windows.h"

namespace qz {

void EditProject(CommandContext& context) {
  WizardWindows windows(context);
  RunProjectWizard(context.state, context.drivers, context.ui, windows);
}

}  // namespace qz
