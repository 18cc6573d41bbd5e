/*
 * Builds each wizard page as a temporary object, runs it modally and hands its result back. Show
 * carries size and position from one page to the next.
 */
#include "app/windows/wizard/wizard_windows.h"

#include "app/commands/command.h"
#include "app/windows/main_window.h"
#include "app/windows/wizard/driver_settings_dialog.h"
#include "app/windows/wizard/steps_dialog.h"
#include "app/windows/wizard/target_dialog.h"

namespace qz {

WizardResult WizardWindows::ChooseTarget(Project& draft) {
  return Show(
      CQZ_SelectTargetDlg(draft, context_.state, context_.drivers, context_.ui, &context_.window));
}

WizardResult WizardWindows::SetValues(Project&) {
  return Show(CQZ_ISPSettingsDlg(context_.state, context_.drivers, &context_.window));
}

WizardResult WizardWindows::ChooseCommands(Project& draft) {
  return Show(CQZ_StepsDlg(draft, context_.state, context_.drivers, &context_.window));
}

WizardResult WizardWindows::Show(WizardPage&& page) {
  // A page that needs more than the kept size gets it: a height of 560 becomes 600 if its hint is
  // 600.
  page.resize(size_.expandedTo(page.minimumSizeHint()));
  // Until a first page has closed, place_ holds no real position.
  if (shown_) page.move(place_);
  const auto result = static_cast<WizardResult>(page.exec());
  shown_ = true;
  size_ = page.size();
  place_ = page.pos();
  return result;
}

}  // namespace qz
