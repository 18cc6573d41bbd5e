#include "app/commands/commands.h"
#include "app/core/project/project_file.h"
#include "app/core/project/stored_paths.h"
#include "app/core/text/branding.h"
#include "app/windows/file_choice.h"
#include "app/windows/main_window.h"
#include "common/files.h"
#include "common/windows/qt_text.h"

namespace qz {

void OpenProjectFile(CommandContext& context) {
  ProjectState& state = context.state;
  const auto text = [&state](const char* english) {
    return ToQString(StripProductWord(english, state));
  };
  const auto folder = WorkspaceFolder(PathFromUtf8(state.settings.workspace), kProjectsFolder);
  const QString file =
      ChooseFile(&context.window, text("Select a Quazel! Project file"),
                 ToQString(PathToUtf8(folder)), text("Quazel! Project Files (*.qzp)"), "qzp");
  if (!file.isEmpty() &&
      OpenProject(PathFromUtf8(file.toStdString()), state, context.drivers, context.ui)) {
    context.log.OperatorCommand("Load project:", PathToUtf8(state.project.path));
  }
}

}  // namespace qz
