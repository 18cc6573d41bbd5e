#pragma once

#include <QDialog>

#include "app/core/project/wizard_flow.h"

namespace qz {

class WizardBanner;

// What the three windows of the wizard share. Their result is a WizardResult.
class WizardPage : public QDialog {
 protected:
  using QDialog::QDialog;

  // Once the .ui file is set up: the texts of the state, and the buttons.
  void Prepare(const ProjectState& state, WizardBanner& banner, int step);
  void End(WizardResult result) { done(static_cast<int>(result)); }

  // Escape would throw the work of a whole window away.
  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace qz
