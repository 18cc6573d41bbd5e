#include "app/windows/access_settings_dialog.h"

#include <QCheckBox>

#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/password_check.h"
#include "ui_access_settings_dialog.h"

namespace qz {

QZ_UI_Access_Settings::QZ_UI_Access_Settings(const ProjectState& state, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<::Ui::UiAccessSettingsDialog>()) {
  ui_->setupUi(this);
  for (std::size_t i = 0; i < kRightTable.size(); ++i) {
    const RightRow& row = kRightTable[i];
    boxes_[i] = new QCheckBox(row.text);
    boxes_[i]->setObjectName(row.key);
    boxes_[i]->setChecked(state.access.rights[i]);
    QBoxLayout* group = row.group == RightGroup::Tools      ? ui_->layoutTools
                        : row.group == RightGroup::Commands ? ui_->layoutCommands
                                                            : ui_->layoutWizard;
    group->addWidget(boxes_[i]);
  }
  for (auto* group : {ui_->layoutTools, ui_->layoutCommands, ui_->layoutWizard}) {
    group->addStretch();
  }
  DialogTexts(*this).Apply(state);
  ui_->editPassword->setMaxLength(kPasswordLength);
  ui_->editConfirm->setMaxLength(kPasswordLength);
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QZ_UI_Access_Settings::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

QZ_UI_Access_Settings::~QZ_UI_Access_Settings() = default;

std::string QZ_UI_Access_Settings::Password() const {
  return ui_->editPassword->text().toStdString();
}

Rights QZ_UI_Access_Settings::ChosenRights() const {
  Rights rights{};
  for (std::size_t i = 0; i < boxes_.size(); ++i) rights[i] = boxes_[i]->isChecked();
  return rights;
}

void QZ_UI_Access_Settings::accept() {
  if (CheckNewPassword(*ui_->editPassword, *ui_->editConfirm, PasswordUse::Interface)) {
    QDialog::accept();
  }
}

}  // namespace qz
