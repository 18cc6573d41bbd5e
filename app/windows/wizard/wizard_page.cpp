#include "app/windows/wizard/wizard_page.h"

#include <QKeyEvent>
#include <QPushButton>
#include <QScreen>
#include <algorithm>

#include "app/windows/dialog_texts.h"
#include "app/windows/wizard/wizard_banner.h"

namespace qz {

void WizardPage::Prepare(const Wording& wording, WizardBanner& banner, int step) {
  DialogTexts(*this).Apply(wording);
  banner.SetStep(step);
  for (auto* button : findChildren<QPushButton*>()) {
    button->setAutoDefault(false);  // Enter ends a field, not the window
    // A click leaves the focus in the field that was edited: its button decides what happens to the
    // value, and "Cancel" asks for no correction first.
    button->setFocusPolicy(Qt::TabFocus);
  }
}

void WizardPage::GiveRoom(QWidget& content, int width) {
  content.setMinimumWidth(std::min(width, screen()->availableSize().width() * 9 / 10));
}

void WizardPage::keyPressEvent(QKeyEvent* event) {
  if (event->key() != Qt::Key_Escape) QDialog::keyPressEvent(event);
}

}  // namespace qz
