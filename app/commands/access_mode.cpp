#include "app/commands/commands.h"
#include "app/core/state/settings_store.h"
#include "app/windows/access_settings_dialog.h"
#include "app/windows/exit_protected_mode_dialog.h"
#include "app/windows/main_window.h"

namespace qz {
namespace {

constexpr char kTitle[] = "UI Access Mode";

void Apply(CommandContext& context) {
  SaveUiAccess(context.state, context.store);
  ApplyUiAccess(context.state);
  if (!context.store.Store()) context.ui.Error(kSettingsNotStored);
}

void Enter(CommandContext& context) {
  ProjectState& state = context.state;
  QZ_UI_Access_Settings dialog(state, &context.window);
  if (dialog.exec() != QDialog::Accepted) return;
  state.access = {true, MakePasswordDigest(dialog.Password()), dialog.ChosenRights()};
  Apply(context);
  context.ui.Info("The GUI has been set in UI access restrict mode", kTitle);
  context.log.OperatorCommand("UI Access mode: ", "restrict");
}

void Leave(CommandContext& context) {
  ProjectState& state = context.state;
  CQZ_ExitProtectedMode dialog(state, PasswordUse::Interface, &context.window);
  if (dialog.exec() != QDialog::Accepted) return;
  if (!PasswordMatches(dialog.Password(), state.access.password)) {
    context.ui.Error("Invalid password");
    return;
  }
  if (!IsPasswordDigest(state.access.password)) {
    state.access.password = MakePasswordDigest(dialog.Password());
  }
  state.access.restricted = false;
  Apply(context);
  context.ui.Info("The GUI has been set in UI access normal mode", kTitle);
  context.log.OperatorCommand("UI Access mode: ", "normal");
}

}  // namespace

void ToggleUiAccessMode(CommandContext& context) {
  context.state.access.restricted ? Leave(context) : Enter(context);
}

}  // namespace qz
