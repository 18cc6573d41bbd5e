#pragma once

#include <QDialog>

#include "app/core/project/wizard_flow.h"

namespace qz {

class WizardBanner;
struct Wording;

// What the three windows of the wizard share. Their result is a WizardResult.
class WizardPage : public QDialog {
 protected:
  using QDialog::QDialog;

  // Once the .ui file is set up: its texts and buttons.
  void Prepare(const Wording& wording, WizardBanner& banner, int step);
  // The window is as wide as its content, where the screen has room for that.
  void GiveRoom(QWidget& content, int width);
  void End(WizardResult result) { done(static_cast<int>(result)); }

  // Escape would throw the work of a whole window away.
  void keyPressEvent(QKeyEvent* event) override;
};

}  // namespace qz
