/*
 * Shows the log options of the state and writes them back on OK. accept() first checks a changed
 * file name, asking through MayLose() where the file might be something else than a log, and only
 * then stores all four values together. Cancel leaves the settings alone, but "Clear" acts at
 * once.
 */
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

  // The log is captured by reference and must outlive the dialog. Cancel does not bring the
  // deleted file back.
  connect(ui_->clear, &QPushButton::clicked, this, [&log] { log.DeleteFile(); });
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

CQZ_LogSettings::~CQZ_LogSettings() = default;

// "Clear" deletes whatever file is named here. Who may do little else must not get rid of projects
// by it, or of the settings that restrict him.
bool CQZ_LogSettings::MayLose(const std::filesystem::path& path) {
  std::error_code error;
  // A restricted user is refused without a question. So is everybody if the path is no regular
  // file, such as a directory, or if it can't be examined: the call then returns false instead of
  // throwing.
  if (state_.access.restricted || !std::filesystem::is_regular_file(path, error)) {
    ShowError(this, "There is another file with this name that is no log.");
    return false;
  }
  return AskBeforeLoss(this,
                       "There is a file with this name that may be no log. Lines will be added to "
                       "it, and \"Clear\" deletes it.\n\nUse it as the log file?",
                       "Log Settings");
}

void CQZ_LogSettings::accept() {
  Settings& settings = state_.settings;
  const std::string name = ui_->fileName->text().trimmed().toStdString();
  const std::filesystem::path path = PathFromUtf8(settings.workspace + "/" + name);
  // An empty or unchanged name needs no check. The order matters: MayLose() shows messages, so it
  // comes last.
  if (!name.empty() && name != settings.logFileName && !CanBecomeLog(path) && !MayLose(path)) {
    ui_->fileName->setFocus();
    // The dialog stays open with no setting changed yet.
    return;
  }
  settings.logFileEnabled = ui_->fileEnabled->isChecked();
  settings.logFileName = name;
  settings.logSerialCommands = ui_->serialCommands->isChecked();
  settings.logOperatorCommands = ui_->operatorCommands->isChecked();
  QDialog::accept();
}

}  // namespace qz
