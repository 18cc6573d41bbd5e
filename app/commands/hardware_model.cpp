#include "app/commands/commands.h"
#include "app/core/programmer/programmer_model.h"
#include "app/windows/hardware_choice.h"
#include "app/windows/main_window.h"

namespace qz {

void SelectHardwareModel(CommandContext& context) {
  if (!ChooseHardware(context.state.settings)) return;
  SetSitesOfModel(context.state);
  context.window.SaveSettings();
  context.window.ApplyUiTexts();
  context.log.OperatorCommand("Edit Hardware Model");
}

}  // namespace qz
