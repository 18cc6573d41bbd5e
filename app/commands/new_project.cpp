#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/main_window.h"
#include "app/windows/wizard/project_name_dialog.h"
#include "app/windows/wizard/wizard_windows.h"
#include "common/files.h"

namespace qz {

void NewProject(CommandContext& context) {
  CQZ_PrjNameDlg dialog(context.state, &context.window);
  if (dialog.exec() != QDialog::Accepted) return;
  WizardWindows windows(context);
  const bool made =
      MakeNewProject(dialog.ProjectPath(), context.state, context.drivers, context.ui, windows);
  if (made) context.log.OperatorCommand("Create new project:", PathToUtf8(dialog.ProjectPath()));
}

}  // namespace qz
