#include "app/windows/wizard/project_name_dialog.h"

#include <QPushButton>

#include "app/core/project/project_name.h"
#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/files.h"
#include "common/windows/qt_text.h"
#include "ui_project_name_dialog.h"

namespace qz {

CQZ_PrjNameDlg::CQZ_PrjNameDlg(const ProjectState& state, QWidget* parent)
    : QDialog(parent), state_(state), ui_(std::make_unique<::Ui::ProjectNameDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  ui_->editName->setMaxLength(kProjectNameLength);
  ui_->editName->setPlaceholderText("Characters not allowed: " + ToQString(kInvalidNameCharacters));
  QPushButton* const ok = ui_->buttons->button(QDialogButtonBox::Ok);
  ok->setEnabled(false);
  connect(ui_->editName, &QLineEdit::textChanged, ok,
          [ok](const QString& name) { ok->setEnabled(!name.isEmpty()); });
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CQZ_PrjNameDlg::~CQZ_PrjNameDlg() = default;

void CQZ_PrjNameDlg::accept() {
  const std::string name = ui_->editName->text().toStdString();
  const char* const fault =
      !IsValidProjectName(name)    ? "The project name contains invalid characters."
      : IsProjectNameTooLong(name) ? "The project name is too long for the programmer."
                                   : nullptr;
  if (fault) {
    ShowMessage(this, fault, "Warning", MessageIcon::Error);
    ui_->editName->setFocus();
    return;
  }
  const auto path = MakeProjectPath(PathFromUtf8(state_.settings.workspace), name);
  std::error_code ignored;
  if (std::filesystem::exists(path, ignored) &&
      !AskBeforeLoss(this, "A project with this name already exists. Overwrite it?", "Warning")) {
    return;
  }
  path_ = path;
  QDialog::accept();
}

}  // namespace qz
