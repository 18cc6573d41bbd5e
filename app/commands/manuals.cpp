#include <QDesktopServices>
#include <QUrl>

#include "app/commands/commands.h"
#include "app/windows/main_window.h"
#include "common/files.h"
#include "common/windows/qt_text.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

std::string UsersManual(const ProjectState& state) {
  if (state.edition == 1) return "Vextor User's Manual.pdf";
  if (state.edition == 3) return "Brixa User's Manual.pdf";
  return std::string(FindModel(state.settings.model).family) + " Hardware Manual.pdf";
}

void Open(CommandContext& context, const std::string& manual) {
  const auto& folder = context.state.folders.program;
  const auto file = FindIgnoringCase(folder, "Docs\\" + manual);
  if (!file) {
    context.ui.Error("Could not find the manual \"" + manual + "\".\nCopy it to the folder " +
                     PathToUtf8(folder / "Docs") + ".");
  } else if (!QDesktopServices::openUrl(QUrl::fromLocalFile(ToQString(PathToUtf8(*file))))) {
    context.ui.Error("Could not open the manual \"" + manual +
                     "\".\nA program that shows PDF files is needed.");
  }
}

}  // namespace

void OpenUsersManual(CommandContext& context) {
  Open(context, UsersManual(context.state));
}

void OpenProgrammersManual(CommandContext& context) {
  Open(context, "Programmer's Manual.pdf");
}

}  // namespace qz
