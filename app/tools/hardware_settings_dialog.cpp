#include "app/tools/hardware_settings_dialog.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QHeaderView>
#include <QTimer>

#include "app/core/programmer/comm.h"
#include "app/core/programmer/firmware.h"
#include "app/core/programmer/instrument.h"
#include "app/core/programmer/programmer_model.h"
#include "app/core/programmer/system_info.h"
#include "app/core/state/project_state.h"
#include "app/core/text/branding.h"
#include "app/core/text/translation.h"
#include "app/tools/hardware_test_dialog.h"
#include "app/tools/io_panel_dialog.h"
#include "app/tools/network_settings_dialog.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/file_choice.h"
#include "app/windows/input_stand_alone_dialog.h"
#include "app/windows/messages.h"
#include "common/files.h"
#include "common/format.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "devsel/core/model_tables.h"
#include "ui_hardware_settings_dialog.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr auto kResetAfterUpdate = 20s, kResetAfterSettings = 5s;
constexpr int kMaximumProjectName = 35;

constexpr char kNotSet[] = "Could not set standalone project associations.";

}  // namespace

CQZ_HwSettingsDlg::CQZ_HwSettingsDlg(ProjectState& state, Comm& comm, QWidget* parent, Pause pause)
    : QDialog(parent),
      state_(state),
      comm_(comm),
      pause_(std::move(pause)),
      slots_(AssociationSlots(state.settings.model)),
      ui_(std::make_unique<::Ui::HardwareSettingsDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  KeepPlaceWhenHidden(*ui_->progress);
  KeepPlaceWhenHidden(*ui_->progressText);
  HideProgress();
  ui_->info->setStyleSheet("QPlainTextEdit { " + NoteSheet() + " }");
  ui_->info->setFont(FixedFont());  // after the sheet, which sets the font back

  BuildAssociations();

  const Rights& rights = state.rights;
  const std::pair<QWidget*, Right> needs[] = {
      {ui_->updateFirmware, UI_OS_FIRMWARE}, {ui_->testHardware, UI_HARDWARE_TEST},
      {ui_->controlLines, UI_HARDWARE_TEST}, {ui_->associations, UI_STANDALONE_PRJ},
      {ui_->setProject, UI_STANDALONE_PRJ},  {ui_->clearProject, UI_STANDALONE_PRJ},
      {ui_->networkSettings, UI_HW_MODEL},
  };
  for (const auto& [widget, right] : needs) widget->setEnabled(rights[right]);
  for (QWidget* const button :
       {ui_->updateFirmware, ui_->testHardware, ui_->networkSettings, ui_->controlLines}) {
    MakeBold(*button);
  }

  connect(ui_->copy, &QPushButton::clicked, this,
          [this] { QGuiApplication::clipboard()->setText(ui_->info->toPlainText()); });
  const auto onClick = [this](QPushButton& button, const auto& handler) {
    connect(&button, &QPushButton::clicked, this, handler);
  };
  onClick(*ui_->setProject, &CQZ_HwSettingsDlg::SetStandaloneProject);
  onClick(*ui_->clearProject, &CQZ_HwSettingsDlg::ClearStandaloneProject);
  onClick(*ui_->updateFirmware, &CQZ_HwSettingsDlg::UpdateFirmware);
  onClick(*ui_->testHardware, [this] { CQZ_HwTestDlg(state_, comm_, this).exec(); });
  onClick(*ui_->networkSettings, &CQZ_HwSettingsDlg::EditNetworkSettings);
  onClick(*ui_->controlLines, [this] { CQZ_ISP_Test(state_, comm_, this).exec(); });
  connect(ui_->associations, &QTableWidget::activated, this, [this] {
    if (ui_->setProject->isEnabled()) SetStandaloneProject();
  });
  // The programmer is asked when the window is there: it takes a while.
  QTimer::singleShot(0, this, &CQZ_HwSettingsDlg::ShowProgrammer);
}

CQZ_HwSettingsDlg::~CQZ_HwSettingsDlg() = default;

void CQZ_HwSettingsDlg::BuildAssociations() {
  const Translation translate(state_);
  const auto translated = [&translate](const char* text) { return ToQString(translate(text)); };
  if (FindModel(state_.settings.model).hardware == Hardware::Small) {
    ui_->explanation->setText(
        translated("In standalone mode, by pressing the START button, the last project loaded is "
                   "executed by default. The last project loaded is:"));
  }
  ui_->associations->setHorizontalHeaderLabels(
      {translated("PRJ_SEL"), translated("Associated Project")});
  ui_->associations->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
  ui_->associations->setColumnWidth(0, 70);
  ui_->associations->setRowCount(static_cast<int>(slots_.size()));
  for (int row = 0; row < ui_->associations->rowCount(); ++row) {
    const std::string& selection = slots_[static_cast<std::size_t>(row)].selection;
    ui_->associations->setItem(row, 0, new QTableWidgetItem(ToQString(selection)));
    ui_->associations->setItem(row, 1, new QTableWidgetItem());
  }
  ui_->associations->selectRow(0);
}

void CQZ_HwSettingsDlg::ShowProgrammer() {
  const BusyScope busy;
  ShowModelInfo();
  ShowAssociations();
}

void CQZ_HwSettingsDlg::ShowModelInfo() {
  ui_->info->setPlainText(ToQString(BuildModelInfoText(comm_, state_)));
}

void CQZ_HwSettingsDlg::ShowAssociations() {
  const auto texts = ReadAssociations(comm_, slots_);
  for (std::size_t row = 0; row < slots_.size(); ++row) {
    ShowAssociation(static_cast<int>(row),
                    texts ? (*texts)[row] : "Could not retrieve standalone project associations.");
  }
  // This model keeps the last project that it got.
  if (texts && FindModel(state_.settings.model).hardware == Hardware::Small)
    ui_->setProject->setEnabled(false);
}

void CQZ_HwSettingsDlg::ShowAssociation(int row, const std::string& text) {
  ui_->associations->item(row, 1)->setText(ToQString(text));
  ui_->associations->item(row, 1)->setToolTip(ToQString(text));
}

void CQZ_HwSettingsDlg::SetStandaloneProject() {
  const int row = ui_->associations->currentRow();
  if (row < 0) return;
  const AssociationSlot& slot = slots_[static_cast<std::size_t>(row)];
  const Translation translate(state_);
  const auto prompt = [&](const char* text) {
    return ToQString(translate(text)).replace("%s", ToQString(slot.selection));
  };
  const bool hasChannel = !FindModel(state_.settings.model).sockets;
  CDlgInputStandAlone dialog(
      {.title = ToQString(translate("Project Name")),
       .firstLabel = prompt("Enter the project name (without path and extension) to be associated "
                            "with PRJ_SEL value %s:"),
       .secondLabel = prompt("Enter the demultiplexer channel to be associated with PRJ_SEL value "
                             "%s (only for demux module):"),
       .firstMaximumLength = kMaximumProjectName,
       .secondMaximumLength = hasChannel ? 1 : 0},
      this);
  if (dialog.exec() != QDialog::Accepted || dialog.FirstValue().isEmpty()) return;
  const auto text = SetAssociation(comm_, slot.number, dialog.FirstValue().toStdString(),
                                   hasChannel ? dialog.SecondValue().toStdString() : std::string());
  if (!text) return ShowError(this, kNotSet);
  ShowAssociation(row, *text);
}

void CQZ_HwSettingsDlg::ClearStandaloneProject() {
  const int row = ui_->associations->currentRow();
  if (row < 0) return;
  if (ClearAssociation(comm_, slots_[static_cast<std::size_t>(row)].number)) {
    ShowAssociation(row, {});
  } else {
    ShowError(this, kNotSet);
  }
  ui_->associations->setFocus();
}

void CQZ_HwSettingsDlg::UpdateFirmware() {
  const std::string model = QueryProgrammerModel(comm_, state_);
  const std::string name = FirmwareFileName(model);
  const QString chosen =
      ChooseFile(this, ToQString(Format("Select a %s Firmware File", name)),
                 ToQString(state_.settings.workspace + "/sys"),
                 ToQString(BrandText("Quazel! Firmware Files (*.qzd)", state_)), "qzd");
  if (chosen.isEmpty()) return;
  const std::filesystem::path file = PathFromUtf8(chosen.toStdString());
  if (!IsFirmwareFile(file, model)) {
    return ShowError(this, Format("Invalid firmware file. Select a %s file.", name));
  }

  bool updated = false, back = false;
  {
    const BusyScope busy;
    ShowProgress("File transfer progress");
    if (comm_.SendFile(PathToUtf8(file), "\\sys\\",
                       [this](int percent) { ui_->progress->setValue(percent); })) {
      updated = ResetProgrammer(comm_);
      WaitForReset(kResetAfterUpdate);
      comm_.Close();  // the restart has ended the link
      back = comm_.Open(state_.settings);
    }
    HideProgress();
    if (updated) ShowModelInfo();
  }
  if (updated) {
    ShowMessage(this, "Instrument firmware successfully updated.", "Firmware Update",
                MessageIcon::Information);
    if (!back) ShowError(this, kNotConnected);
  } else {
    ShowError(this,
              "Could not update the instrument firmware.\n\nDon't switch the programmer off: its "
              "firmware may be incomplete. Try the upgrade again.");
  }
  accept();
}

void CQZ_HwSettingsDlg::EditNetworkSettings() {
  if (CQZ_ProgrammerSettings(state_, comm_, this).exec() != QDialog::Accepted) return;
  const BusyScope busy;
  ResetProgrammer(comm_);
  WaitForReset(kResetAfterSettings);
  accept();
}

void CQZ_HwSettingsDlg::ShowProgress(const char* text) {
  ui_->progressText->setText(ToQString(TranslateText(text, state_)));
  ui_->progress->setValue(0);
  ui_->progressText->show();
  ui_->progress->show();
  BusyScope::Pump();
}

void CQZ_HwSettingsDlg::HideProgress() {
  ui_->progressText->hide();
  ui_->progress->hide();
}

void CQZ_HwSettingsDlg::WaitForReset(std::chrono::milliseconds time) {
  ShowProgress("System Reset ...");
  for (int percent = 0; percent < 100; ++percent) {
    pause_(time / 100);
    ui_->progress->setValue(percent);
  }
}

}  // namespace qz
