#include <QFileDialog>

#include "app/commands/commands.h"
#include "app/core/project/project_file.h"
#include "app/core/project/stored_paths.h"
#include "app/core/text/branding.h"
#include "app/windows/main_window.h"
#include "common/files.h"

namespace qz {

void OpenProjectFile(CommandContext& context) {
  ProjectState& state = context.state;
  const auto text = [&state](const char* english) {
    return QString::fromStdString(StripProductWord(english, state));
  };
  const auto folder = WorkspaceFolder(PathFromUtf8(state.settings.workspace), kProjectsFolder);
  const QString file = QFileDialog::getOpenFileName(
      &context.window, text("Select a Quazel! Project file"),
      QString::fromStdString(PathToUtf8(folder)), text("Quazel! Project Files (*.qzp)"));
  if (!file.isEmpty()) {
    OpenProject(PathFromUtf8(file.toStdString()), state, context.drivers, context.ui);
  }
  context.log.OperatorCommand("Load project:", PathToUtf8(state.project.path));
}

}  // namespace qz
