#pragma once

#include <memory>

#include "app/windows/wizard/wizard_page.h"

namespace Ui {
class StepsDialog;
}

namespace qz {

// Step 3: the programming commands of the loaded driver, which keeps the choice.
class CQZ_StepsDlg : public WizardPage {
  Q_OBJECT

 public:
  CQZ_StepsDlg(Project& draft, const ProjectState& state, const DriverHost& drivers,
               QWidget* parent);
  ~CQZ_StepsDlg() override;

 private:
  void EditAdvancedSettings();

  Project& draft_;
  const ProjectState& state_;
  const DriverHost& drivers_;
  bool hasRun_ = false;  // the driver has a command that runs the target's program
  std::unique_ptr<::Ui::StepsDialog> ui_;
};

}  // namespace qz
