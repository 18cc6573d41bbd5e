#include "app/windows/wizard/advanced_settings_dialog.h"

#include <QPushButton>
#include <algorithm>

#include "app/core/text/wording.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_advanced_settings_dialog.h"

namespace qz {
namespace {

constexpr std::uint32_t kHighestAddress = 0xFFFFFFFF;
constexpr std::uint32_t kLongestRun = 60000;  // milliseconds
constexpr int kFileNameLength = 39;

// The sectors that the user can choose from; a memory of a single one has its range typed.
std::vector<SectorRun> ChoosableSectors(const MemoryArea& area) {
  std::vector<SectorRun> sectors;
  if (area.runs.empty() || area.runs.front().count <= 1) return sectors;
  for (const SectorRun& run : area.runs) {
    for (std::uint32_t i = 0; i < run.count; ++i) {
      sectors.push_back({1, run.start + i * run.size, run.size});
    }
  }
  return sectors;
}

QString Address(std::uint32_t address) {
  return ToQString(Format("H%08lX", address));
}

// An emptied field doesn't count as 0: as an end address, that would leave a single byte.
bool ReadAddress(QLineEdit& edit, std::uint32_t& address) {
  if (!IsLeftOut(edit.text().toStdString())) {
    return ValidateNumberField(edit, address, 0, kHighestAddress, NumberForm::Hexadecimal);
  }
  ReportInvalidNumber(edit);
  return false;
}

}  // namespace

QZ_AdvPrjSettingsDlg::QZ_AdvPrjSettingsDlg(const Project& project, bool hasRun,
                                           const Wording& wording, const DriverHost& drivers,
                                           QWidget* parent)
    : QDialog(parent),
      drivers_(drivers),
      runTime_(project.runTime),
      ui_(std::make_unique<::Ui::AdvancedSettingsDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  ui_->description->setStyleSheet("color: " + MutedColor().name());
  ui_->sectors->setUniformItemSizes(true);
  ui_->sectors->setStyleSheet("QListView::item { padding: 3px 0px; }");
  ui_->sectors->setFont(FixedFont());  // after the sheet, which sets the font back
  // A click leaves the focus in the field, so that "Cancel" asks for no correction first.
  for (auto* button : findChildren<QPushButton*>()) button->setFocusPolicy(Qt::TabFocus);

  for (const MemoryArea& area : project.areas) {
    const bool chosen = !area.Step(AreaStep::Erase).sectors.empty();
    settings_.push_back({area, chosen && !ChoosableSectors(area).empty()});
    ui_->areas->addItem(ToQString(ToUpper(area.name)));
  }
  SetNumberField(*ui_->runTime, runTime_, kLongestRun, NumberForm::Decimal);
  ui_->runTime->setEnabled(hasRun);
  ui_->labelRunTime->setEnabled(hasRun);
  ShowArea();

  connect(ui_->areas, &QComboBox::currentIndexChanged, this, &QZ_AdvPrjSettingsDlg::ChangeArea);
  connect(ui_->individual, &QRadioButton::toggled, this, &QZ_AdvPrjSettingsDlg::ChangeEraseMode);
  connect(ui_->startSector, &QComboBox::activated, this, [this](int sector) {
    Record(AreaStep::Erase).range.start = sectors_[static_cast<std::size_t>(sector)].start;
  });
  connect(ui_->endSector, &QComboBox::activated, this, [this](int sector) {
    Record(AreaStep::Erase).range.end = sectors_[static_cast<std::size_t>(sector)].End();
  });
  connect(ui_->sectors, &QListWidget::itemChanged, this, &QZ_AdvPrjSettingsDlg::KeepCheckedSectors);
  connect(ui_->all, &QPushButton::clicked, this,
          [this] { CheckSectors([](bool) { return true; }); });
  connect(ui_->none, &QPushButton::clicked, this,
          [this] { CheckSectors([](bool) { return false; }); });
  connect(ui_->invert, &QPushButton::clicked, this,
          [this] { CheckSectors([](bool wasChecked) { return !wasChecked; }); });
  for (const QLineEdit* const edit :
       {ui_->eraseStart, ui_->eraseEnd, ui_->programStart, ui_->programEnd, ui_->programSource,
        ui_->readStart, ui_->readEnd, ui_->readSource, ui_->readFile}) {
    // After the focus has moved: a message in the middle of that would confuse the next field.
    connect(
        edit, &QLineEdit::editingFinished, this,
        [this, edit] {
          if (focusWidget() != edit) ReadFields();  // else OK reads them, or the user comes back
        },
        Qt::QueuedConnection);
  }
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

QZ_AdvPrjSettingsDlg::~QZ_AdvPrjSettingsDlg() = default;

void QZ_AdvPrjSettingsDlg::ShowArea() {
  const MemoryArea& area = Current().area;
  ui_->description->setText(
      ToQString(drivers_.ProgCmdGetDeviceInfo("GET_MEM_AREA_DESCRIPTION", area.name).value_or(""))
          .trimmed());

  sectors_ = ChoosableSectors(area);
  const bool choosable = !sectors_.empty();
  for (QWidget* const widget : std::initializer_list<QWidget*>{
           ui_->range, ui_->individual, ui_->startSector, ui_->endSector, ui_->sectors, ui_->all,
           ui_->none, ui_->invert}) {
    widget->setVisible(choosable);
  }
  const bool erased =
      area.Step(AreaStep::Erase).hasCommand || area.Step(AreaStep::BlankCheck).hasCommand;
  for (QWidget* const widget : {ui_->eraseStart, ui_->eraseEnd}) {
    widget->setVisible(!choosable);
    widget->setEnabled(erased && area.HasAddresses());
  }
  for (QWidget* const widget : {ui_->programStart, ui_->programEnd, ui_->programSource,
                                ui_->readStart, ui_->readEnd, ui_->readSource}) {
    widget->setEnabled(area.HasAddresses());
  }
  ShowSectors();

  const auto show = [](QLineEdit* edit, std::uint32_t address) {
    SetNumberField(*edit, address, kHighestAddress, NumberForm::Hexadecimal);
  };
  const AddressRange& erase = area.Step(AreaStep::Erase).range;
  show(ui_->eraseStart, erase.start);
  show(ui_->eraseEnd, erase.end);
  const AddressRange& program = area.Step(AreaStep::Program).range;
  show(ui_->programStart, program.start);
  show(ui_->programEnd, program.end);
  show(ui_->programSource, program.source);
  const AddressRange& read = area.Step(AreaStep::Read).range;
  show(ui_->readStart, read.start);
  show(ui_->readEnd, read.end);
  show(ui_->readSource, read.source);
  const QString file = ToQString(area.Step(AreaStep::Read).fileName);
  ui_->readFile->setMaxLength(std::max(kFileNameLength, static_cast<int>(file.size())));
  ui_->readFile->setText(file.isEmpty() ? kUnnamedReadFile : file);
  ui_->readFile->setCursorPosition(0);
}

void QZ_AdvPrjSettingsDlg::ShowSectors() {
  const QSignalBlocker quiet(ui_->sectors);
  ui_->startSector->clear();
  ui_->endSector->clear();
  ui_->sectors->clear();
  const StepRecord& erase = Record(AreaStep::Erase);
  QStringList starts, ends;
  int start = 0, end = 0;
  for (const SectorRun& sector : sectors_) {
    if (sector.Contains(erase.range.start)) start = static_cast<int>(starts.size());
    if (sector.Contains(erase.range.end)) end = static_cast<int>(ends.size());
    starts += Address(sector.start);
    ends += Address(sector.End());
    auto* const item = new QListWidgetItem(starts.back() + "-" + ends.back(), ui_->sectors);
    item->setFlags(Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemIsUserCheckable);
    item->setCheckState(Qt::Unchecked);
  }
  for (const std::uint32_t number : erase.sectors) {
    if (auto* const item = ui_->sectors->item(static_cast<int>(number) - 1)) {
      item->setCheckState(Qt::Checked);
    }
  }
  ui_->startSector->addItems(starts);
  ui_->endSector->addItems(ends);
  ui_->startSector->setCurrentIndex(start);
  ui_->endSector->setCurrentIndex(end);
  ShowEraseMode();
}

void QZ_AdvPrjSettingsDlg::ShowEraseMode() {
  const bool individual = Current().individualSectors;
  const QSignalBlocker quiet(ui_->individual);
  (individual ? ui_->individual : ui_->range)->setChecked(true);
  for (QWidget* const widget : {ui_->startSector, ui_->endSector}) widget->setEnabled(!individual);
  for (QWidget* const widget :
       std::initializer_list<QWidget*>{ui_->sectors, ui_->all, ui_->none, ui_->invert}) {
    widget->setEnabled(individual);
  }
}

void QZ_AdvPrjSettingsDlg::ChangeArea(int area) {
  if (static_cast<std::size_t>(area) == area_) return;
  if (ShowTypedNumbers(*this) || !ReadFields()) {
    ui_->areas->setCurrentIndex(static_cast<int>(area_));
    return;
  }
  area_ = static_cast<std::size_t>(area);
  ShowArea();
}

void QZ_AdvPrjSettingsDlg::ChangeEraseMode() {
  Current().individualSectors = ui_->individual->isChecked();
  ShowEraseMode();
}

void QZ_AdvPrjSettingsDlg::KeepCheckedSectors() {
  std::vector<std::uint32_t>& chosen = Record(AreaStep::Erase).sectors;
  chosen.clear();
  for (int i = 0; i < ui_->sectors->count(); ++i) {
    if (ui_->sectors->item(i)->checkState() == Qt::Checked) {
      chosen.push_back(static_cast<std::uint32_t>(i) + 1);
    }
  }
}

void QZ_AdvPrjSettingsDlg::CheckSectors(bool (*change)(bool wasChecked)) {
  {
    const QSignalBlocker quiet(ui_->sectors);
    for (int i = 0; i < ui_->sectors->count(); ++i) {
      QListWidgetItem* const item = ui_->sectors->item(i);
      item->setCheckState(change(item->checkState() == Qt::Checked) ? Qt::Checked : Qt::Unchecked);
    }
  }
  ui_->sectors->viewport()->update();
  KeepCheckedSectors();
}

bool QZ_AdvPrjSettingsDlg::ReadFields() {
  if (reading_) return false;  // the message about a field is still open
  reading_ = true;
  const auto read = [](QLineEdit* edit, std::uint32_t& address) {
    return ReadAddress(*edit, address);
  };
  AddressRange& erase = Record(AreaStep::Erase).range;
  AddressRange& program = Record(AreaStep::Program).range;
  AddressRange& file = Record(AreaStep::Read).range;
  const bool good = (!sectors_.empty() ||
                     (read(ui_->eraseStart, erase.start) && read(ui_->eraseEnd, erase.end))) &&
                    read(ui_->programStart, program.start) && read(ui_->programEnd, program.end) &&
                    read(ui_->programSource, program.source) && read(ui_->readStart, file.start) &&
                    read(ui_->readEnd, file.end) && read(ui_->readSource, file.source);
  if (good) Record(AreaStep::Read).fileName = ui_->readFile->text().toStdString();
  reading_ = false;
  return good;
}

void QZ_AdvPrjSettingsDlg::ShowFault(const RangeFault& fault) {
  ui_->areas->setCurrentIndex(static_cast<int>(fault.area));
  ShowMessage(this, fault.message, windowTitle().toStdString(), MessageIcon::Warning);
  const auto eraseField = [this](QWidget* sector, QWidget* address) {
    return sectors_.empty() ? address : sector;
  };
  const std::pair<RangeField, QWidget*> fields[] = {
      {RangeField::EraseSectors, ui_->sectors},
      {RangeField::EraseStart, eraseField(ui_->startSector, ui_->eraseStart)},
      {RangeField::EraseEnd, eraseField(ui_->endSector, ui_->eraseEnd)},
      {RangeField::ProgramStart, ui_->programStart},
      {RangeField::ProgramEnd, ui_->programEnd},
      {RangeField::ReadStart, ui_->readStart},
      {RangeField::ReadEnd, ui_->readEnd},
      {RangeField::ReadFile, ui_->readFile}};
  for (const auto& [field, widget] : fields) {
    if (field == fault.field) widget->setFocus();
  }
}

void QZ_AdvPrjSettingsDlg::accept() {
  if (ShowTypedNumbers(*this) || !ReadFields()) return;
  if (ui_->runTime->isEnabled() &&
      !ValidateNumberField(*ui_->runTime, runTime_, 0, kLongestRun, NumberForm::Decimal)) {
    return;
  }
  if (const auto fault = FindRangeFault(settings_)) return ShowFault(*fault);
  QDialog::accept();
}

}  // namespace qz
