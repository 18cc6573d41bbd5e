#include "app/windows/log_settings_dialog.h"

#include "app/core/log/log.h"
#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/files.h"
#include "common/windows/qt_text.h"
#include "ui_log_settings_dialog.h"

namespace qz {

CQZ_LogSettings::CQZ_LogSettings(ProjectState& state, Log& log, QWidget* parent)
    : QDialog(parent), state_(state), ui_(std::make_unique<::Ui::LogSettingsDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);

  const Settings& settings = state.settings;
  ui_->fileEnabled->setChecked(settings.logFileEnabled);
  ui_->fileName->setText(ToQString(settings.logFileName));
  ui_->serialCommands->setChecked(settings.logSerialCommands);
  ui_->operatorCommands->setChecked(settings.logOperatorCommands);

  connect(ui_->clear, &QPushButton::clicked, this, [&log] { log.DeleteFile(); });
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CQZ_LogSettings::~CQZ_LogSettings() = default;

void CQZ_LogSettings::accept() {
  Settings& settings = state_.settings;
  const std::string name = ui_->fileName->text().trimmed().toStdString();
  // "Clear" would delete whatever other file is named here.
  if (!name.empty() && name != settings.logFileName &&
      !CanBecomeLog(PathFromUtf8(settings.workspace + "/" + name))) {
    ShowError(this, "There is another file with this name that is no log.");
    ui_->fileName->setFocus();
    return;
  }
  settings.logFileEnabled = ui_->fileEnabled->isChecked();
  settings.logFileName = name;
  settings.logSerialCommands = ui_->serialCommands->isChecked();
  settings.logOperatorCommands = ui_->operatorCommands->isChecked();
  QDialog::accept();
}

}  // namespace qz
