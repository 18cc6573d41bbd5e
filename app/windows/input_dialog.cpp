/*
 * Fills a small form from the request and hands back the edited text. Value() reads the widget
 * itself, so it must be called while the dialog object still exists.
 */
#include "app/windows/input_dialog.h"

#include "ui_input_dialog.h"

namespace qz {

CDlgInput::CDlgInput(const Request& request, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<::Ui::InputDialog>()) {
  ui_->setupUi(this);
  setWindowTitle(request.title);
  ui_->labelValue->setText(request.label);
  ui_->editValue->setText(request.value);
  // With everything selected, typing replaces the suggested value.
  ui_->editValue->selectAll();
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CDlgInput::~CDlgInput() = default;

QString CDlgInput::Value() const {
  return ui_->editValue->text().trimmed();
}

}  // namespace qz
