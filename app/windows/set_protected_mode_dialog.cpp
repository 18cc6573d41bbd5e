#include "app/windows/set_protected_mode_dialog.h"

#include "app/windows/dialog_texts.h"
#include "app/windows/password_check.h"
#include "ui_set_protected_mode_dialog.h"

namespace qz {

QZ_SetProtectedMode::QZ_SetProtectedMode(const Wording& wording, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<::Ui::SetProtectedModeDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  ui_->editPassword->setMaxLength(kPasswordLength);
  ui_->editConfirm->setMaxLength(kPasswordLength);
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QZ_SetProtectedMode::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

QZ_SetProtectedMode::~QZ_SetProtectedMode() = default;

std::string QZ_SetProtectedMode::Password() const {
  return ui_->editPassword->text().toStdString();
}

bool QZ_SetProtectedMode::AdminMode() const {
  return ui_->admin->isChecked();
}

void QZ_SetProtectedMode::accept() {
  if (CheckNewPassword(*ui_->editPassword, *ui_->editConfirm, PasswordUse::Programmer)) {
    QDialog::accept();
  }
}

}  // namespace qz
