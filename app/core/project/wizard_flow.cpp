/*
 * Runs the project wizard as a small state machine over a draft copy of the project. The windows
 * change the draft and the loaded driver; a save writes the draft, opens the file again and takes
 * a new draft from the project that was read. The driver is shared with the rest of the program,
 * so leaving without an end to the edit has to load it again from the project's lines. Making a
 * new project puts the old one aside first and brings it back if nothing was saved.
 */
#include "app/core/project/wizard_flow.h"

#include <utility>

#include "app/core/drivers/programming_commands.h"
#include "app/core/project/command_lines.h"
#include "app/core/project/programming_steps.h"
#include "app/core/project/project_file.h"
#include "app/core/project/project_image.h"
#include "app/core/project/script_lines.h"
#include "app/core/project/script_reader.h"
#include "app/core/text/branding.h"
#include "common/files.h"

namespace qz {

namespace {

bool LoadDriver(Project& draft, DriverHost& drivers, Ui& ui) {
  // The same target keeps the driver as it is, with the values and ticks already set in it; a
  // fresh load would lose them.
  if (drivers.LoadedTarget() == draft.target) return true;
  // Areas and waiting commands belong to the device before, so they go even if the new one can't
  // be loaded.
  draft.areas.clear();
  draft.commandsAwaitingImage.clear();
  drivers.CloseDevice();
  if (!drivers.LoadDevice(draft.target)) {
    ui.Error("Could not find the programming algorithm module for the specified target device.");
    return false;
  }
  try {
    draft.areas = ExpandMemoryAreas(drivers);
  } catch (const DriverError&) {
    // The driver may describe its memories with other values; if not, the save tells.
  }
  return true;
}

// Loads the project's driver again, with the values that were saved.
void RestoreDriver(const Project& project, DriverHost& drivers) {
  // Without a project that the wizard can edit there is nothing to load again, so the driver is
  // closed.
  if (!project.present || project.wizardDisabled) {
    drivers.CloseDevice();
    return;
  }
  // The reading fills areas and run time and may throw halfway, so it works on a copy and the
  // project itself stays unchanged.
  Project saved = project;
  try {
    // Each refused line is accepted without a question.
    ReadProjectScript(saved, drivers, [](const std::string&) { return true; });
  } catch (const std::runtime_error&) {
    // It was read before; a driver that has gone since is told at the next command.
  }
}

enum class SaveResult { Saved, Failed, Unusable };  // unusable: the wizard can't go on with it

class Wizard {
 public:
  Wizard(ProjectState& state, DriverHost& drivers, Ui& ui, WizardSteps& steps)
      : state_(state), drivers_(drivers), ui_(ui), steps_(steps) {}

  void Run() {
    if (!Begin()) return;
    // Edit gives true also when the saved project turned out unusable; the driver then stays as
    // the last opening left it.
    if (!Edit()) RestoreDriver(state_.project, drivers_);
  }

 private:
  bool Begin();
  bool Edit();  // false: cancelled
  SaveResult Save();

  ProjectState& state_;
  DriverHost& drivers_;
  Ui& ui_;
  WizardSteps& steps_;
  Project draft_;
  std::string fullErases_;  // those that the user agreed to
};

bool Wizard::Begin() {
  if (!state_.project.present) {
    drivers_.CloseDevice();  // a new project starts with the driver's own values
  } else if (!ReopenProject(state_, drivers_, ui_)) {
    return false;
  }
  draft_ = state_.project;
  // The draft follows the workspace of the settings, which may have changed since the project was
  // opened.
  ChangeWorkspace(draft_, PathFromUtf8(state_.settings.workspace));
  return !draft_.wizardDisabled;
}

bool Wizard::Edit() {
  enum { kTarget, kValues, kCommands } step = kTarget;
  while (true) {
    switch (step) {
      case kTarget:
        if (steps_.ChooseTarget(draft_) != WizardResult::Next) return false;
        // Also reached when the window has loaded the driver through ChangeTarget; the targets are
        // then equal and nothing is loaded twice.
        if (!LoadDriver(draft_, drivers_, ui_)) return false;
        step = kValues;
        break;
      case kValues: {
        const WizardResult result = steps_.SetValues(draft_);
        if (result == WizardResult::Previous) {
          step = kTarget;
          break;
        }
        if (result != WizardResult::Next) return false;
        // Saved before the commands are shown, since areas and ticks are worked out from the new
        // values. After a failed save the wizard still goes on, and the save at the end tries
        // again.
        if (Save() == SaveResult::Unusable) return true;
        step = kCommands;
        break;
      }
      case kCommands: {
        const WizardResult result = steps_.ChooseCommands(draft_);
        if (result == WizardResult::Previous) {
          step = kValues;
          break;
        }
        if (result != WizardResult::Finish) return false;
        // An unusable project leaves the loop just as a saved one does, as more editing couldn't
        // go on from it.
        if (Save() != SaveResult::Failed) return true;
        break;  // the choices are still there to be saved
      }
    }
  }
}

SaveResult Wizard::Save() {
  std::string reason;
  bool saved = false;
  try {
    // What the driver offers may depend on the values and on the image.
    UpdateMemoryAreas(draft_.areas, drivers_);
    ChooseCommandsByImage(draft_, drivers_);
    const std::string commands = FullErases(draft_, drivers_);
    // Asks again only if the list of commands has changed since the user last agreed, so the
    // second save of a run doesn't repeat the question.
    if (!commands.empty() && commands != fullErases_ &&
        !ui_.AskBeforeLoss("The advanced settings have a smaller range to erase, but the whole "
                           "memory is erased by " +
                               commands + ".\nDo you want to save the project anyway?",
                           "Warning")) {
      return SaveResult::Failed;
    }
    fullErases_ = commands;
    saved = SaveProject(draft_, state_, drivers_, reason);
  } catch (const DriverError& error) {
    reason = error.what();
  }
  if (!saved) {
    ui_.Error("Could not create project file.\n" + reason);
    return SaveResult::Failed;
  }
  // The file is new, so the next run must send it without comparing first.
  state_.uploadPending = true;
  if (!OpenProject(draft_.path, state_, drivers_, ui_)) return SaveResult::Unusable;
  // Taken out before the draft is replaced by the project read from the file.
  const auto commandsAwaitingImage = std::move(draft_.commandsAwaitingImage);
  draft_ = state_.project;
  draft_.commandsAwaitingImage = commandsAwaitingImage;  // the file doesn't hold them
  return draft_.wizardDisabled ? SaveResult::Unusable : SaveResult::Saved;
}

}  // namespace

void RunProjectWizard(ProjectState& state, DriverHost& drivers, Ui& ui, WizardSteps& steps) {
  Wizard(state, drivers, ui, steps).Run();
}

bool MakeNewProject(const std::filesystem::path& path, ProjectState& state, DriverHost& drivers,
                    Ui& ui, WizardSteps& steps) {
  // Leaves an empty project with just its path, which isn't present until a save has worked; Begin
  // then starts with a closed driver.
  Project before = std::exchange(state.project, {});
  state.project.path = path;
  ui.Refresh();
  RunProjectWizard(state, drivers, ui, steps);
  // Present means that at least one save went through, so a cancel after it keeps the new project.
  if (state.project.present) return true;
  state.project = std::move(before);
  RestoreDriver(state.project, drivers);
  ui.Refresh();
  return false;
}

bool ChangeTarget(Project& draft, const DeviceChoice& choice, const ProjectState& state,
                  DriverHost& drivers, Ui& ui) {
  Target target = choice.target;
  if (state.edition == 2) {
    draft.displayDevice = choice.target.device;
    draft.socketAdapter = choice.socketAdapter;
    // The display name stays that of the choice, while the driver is loaded by its own name for
    // the device.
    if (!choice.secondaryDevice.empty()) target.device = choice.secondaryDevice;
  } else {
    draft.displayDevice.clear();
    draft.socketAdapter.clear();
  }
  draft.target = target;
  return LoadDriver(draft, drivers, ui);
}

}  // namespace qz
