/*
 * Sets up a form for one or two texts from the request; the second field is hidden unless it has a
 * maximum length. Both values are read from the widgets, so the dialog must still exist then.
 */
#include "app/windows/input_stand_alone_dialog.h"

#include "ui_input_stand_alone_dialog.h"

namespace qz {

CDlgInputStandAlone::CDlgInputStandAlone(const Request& request, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<::Ui::InputStandAloneDialog>()) {
  ui_->setupUi(this);
  setWindowTitle(request.title);
  ui_->labelFirst->setText(request.firstLabel);
  ui_->labelSecond->setText(request.secondLabel);
  ui_->editFirst->setMaxLength(request.firstMaximumLength);
  if (request.secondMaximumLength > 0) {
    ui_->editSecond->setMaxLength(request.secondMaximumLength);
  } else {
    ui_->labelSecond->hide();
    ui_->editSecond->hide();
  }
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CDlgInputStandAlone::~CDlgInputStandAlone() = default;

QString CDlgInputStandAlone::FirstValue() const {
  return ui_->editFirst->text().trimmed();
}
// With the second field hidden, nobody can type into it, and this returns what the form put there.
QString CDlgInputStandAlone::SecondValue() const {
  return ui_->editSecond->text().trimmed();
}

}  // namespace qz
