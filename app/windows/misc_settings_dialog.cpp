#include "app/windows/misc_settings_dialog.h"

#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/file_choice.h"
#include "app/windows/messages.h"
#include "common/files.h"
#include "common/windows/qt_text.h"
#include "ui_misc_settings_dialog.h"

namespace qz {
namespace {

QCheckBox* SiteBox(const QWidget& dialog, std::size_t index) {
  return dialog.findChild<QCheckBox*>(QString("site%1").arg(index + 1));
}

}  // namespace

CQZ_MiscSettingsDlg::CQZ_MiscSettingsDlg(ProjectState& state, QWidget* parent)
    : QDialog(parent), state_(state), ui_(std::make_unique<::Ui::MiscSettingsDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);

  ui_->editWorkspace->setText(ToQString(state.settings.workspace));
  ui_->editWorkspace->setEnabled(state.rights[UI_WORKSPACE]);
  ui_->browse->setEnabled(state.rights[UI_WORKSPACE]);
  for (std::size_t i = 0; i < state.sites.size(); ++i) {
    const Site& site = state.sites[i];
    SiteBox(*this, i)->setChecked(site.present && site.enabled);
    SiteBox(*this, i)->setEnabled(site.present && state.rights[UI_PROGRAMMING_SITE]);
  }

  connect(ui_->browse, &QPushButton::clicked, this, [this] {
    const QString folder =
        ChooseFolder(this, "Choose a workspace folder:", ui_->editWorkspace->text());
    if (!folder.isEmpty()) ui_->editWorkspace->setText(folder);
  });
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CQZ_MiscSettingsDlg::~CQZ_MiscSettingsDlg() = default;

void CQZ_MiscSettingsDlg::accept() {
  std::string folder = ui_->editWorkspace->text().trimmed().toStdString();
  std::error_code error;
  // The program may start in another folder next time.
  if (!folder.empty()) {
    folder = PathToUtf8(std::filesystem::absolute(PathFromUtf8(folder), error).lexically_normal());
  }
  if (folder.size() > 1 && (folder.ends_with('/') || folder.ends_with('\\'))) folder.pop_back();
  if (!std::filesystem::is_directory(PathFromUtf8(folder), error)) {
    ShowError(this, "Invalid workspace.");
    ui_->editWorkspace->setFocus();
    return;
  }
  state_.settings.workspace = folder;
  for (std::size_t i = 0; i < state_.sites.size(); ++i) {
    state_.sites[i].enabled = SiteBox(*this, i)->isChecked();
    state_.sites[i].status = RunStatus::None;
  }
  QDialog::accept();
}

}  // namespace qz
