#include "app/windows/exit_protected_mode_dialog.h"

#include "app/windows/dialog_texts.h"
#include "app/windows/password_check.h"
#include "ui_exit_protected_mode_dialog.h"

namespace qz {

CQZ_ExitProtectedMode::CQZ_ExitProtectedMode(const Wording& wording, PasswordUse use,
                                             QWidget* parent)
    : QDialog(parent), use_(use), ui_(std::make_unique<::Ui::ExitProtectedModeDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &CQZ_ExitProtectedMode::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CQZ_ExitProtectedMode::~CQZ_ExitProtectedMode() = default;

std::string CQZ_ExitProtectedMode::Password() const {
  return ui_->editPassword->text().toStdString();
}

void CQZ_ExitProtectedMode::accept() {
  if (CheckPassword(*ui_->editPassword, use_)) QDialog::accept();
}

}  // namespace qz
