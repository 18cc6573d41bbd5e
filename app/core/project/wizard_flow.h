#pragma once

#include <filesystem>

#include "app/core/drivers/driver_host.h"
#include "app/core/project/project.h"
#include "app/core/state/project_state.h"
#include "app/core/state/ui.h"

namespace qz {

enum class WizardResult { Cancel = 0, Next = 1, Previous = 2, Finish = 3 };

// The windows of the wizard. They edit a draft of the project, and the loaded driver with its
// configuration values and chosen commands.
class WizardSteps {
 public:
  virtual ~WizardSteps() = default;
  virtual WizardResult ChooseTarget(Project& draft) = 0;
  virtual WizardResult SetValues(Project& draft) = 0;
  virtual WizardResult ChooseCommands(Project& draft) = 0;
};

// Edits the current project. The draft takes its place with each save; after a cancel the project
// is as it was saved last, and so is the driver.
void RunProjectWizard(ProjectState& state, DriverHost& drivers, Ui& ui, WizardSteps& steps);

// Makes a new project with that file the current one. False: cancelled before its first save, and
// the project before is back.
bool MakeNewProject(const std::filesystem::path& path, ProjectState& state, DriverHost& drivers,
                    Ui& ui, WizardSteps& steps);

// What the device selection answers.
struct DeviceChoice {
  Target target;
  std::string secondaryDevice;  // edition 2: the device as the driver knows it
  std::string socketAdapter;    // edition 2
};

// Gives the draft another device and loads its driver; the same device changes nothing. Tells the
// user when the driver refuses it.
bool ChangeTarget(Project& draft, const DeviceChoice& choice, const ProjectState& state,
                  DriverHost& drivers, Ui& ui);

}  // namespace qz
