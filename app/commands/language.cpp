#include "app/commands/commands.h"
#include "app/core/text/translation.h"
#include "app/windows/main_window.h"

namespace qz {

void SelectLanguage(CommandContext& context, const std::string& language) {
  context.state.settings.language = language;
  context.window.SaveSettings();
  context.window.ApplyUiTexts();
  context.window.Refresh();
  const std::string question = TranslateText(
      "You are required to exit the program to update the language. Do you want to proceed?",
      context.state);
  if (context.ui.Ask(question, "Language Setting", MessageIcon::Warning)) context.window.close();
}

}  // namespace qz
