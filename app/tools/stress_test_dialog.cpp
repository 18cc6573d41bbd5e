/*
 * Keeps a table of programmers, each with a command, and runs test cycles on the selected one or
 * on all. units_ is shared: the dialog edits and saves it, and test_ runs on it. Each edit follows
 * the same path: change units_, save it, then call ShowUnits. During a run, test_ reports through
 * the StressTestView overrides at the end, which write to the table or the log and then pump
 * events, so that the window keeps up.
 */
#include "app/tools/stress_test_dialog.h"

#include <QHeaderView>
#include <algorithm>

#include "app/core/log/log.h"
#include "app/core/state/project_state.h"
#include "app/core/text/translation.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/hardware_choice.h"
#include "app/windows/input_dialog.h"
#include "app/windows/messages.h"
#include "common/format.h"
#include "common/windows/number_fields.h"
#include "common/windows/qt_text.h"
#include "ui_stress_test_dialog.h"

namespace qz {
namespace {

// These values index kColumns and the table's columns, so both lists must keep the same order.
enum Column { kModel, kModule, kPort, kSettings, kCommand, kStatus, kCounts };

struct ColumnRow {
  const char* title;
  int width;
};
// A width of 0 leaves the column at the width that Qt gives it.
constexpr ColumnRow kColumns[] = {
    {"Model", 90},   {"Module", 90},   {"Port", 50}, {"Settings", 150}, {"Command Under Test", 240},
    {"Status", 150}, {"Pass/Total", 0}};

constexpr LogColour kDone{0, 180, 0}, kFailed{200, 0, 0}, kOther{0, 0, 200};
constexpr std::uint32_t kMaximumCycles = 10000;

}  // namespace

// units_ is loaded before test_ receives it. test_ also gets *this while ui_ is not yet built, so
// the view's methods must not be called until the constructor is done.
CQZ_StressTest::CQZ_StressTest(const ProjectState& state, SettingsStore& store, Comm& comm,
                               QWidget* parent, WaitAfterFailure wait)
    : QDialog(parent),
      state_(state),
      store_(store),
      comm_(comm),
      wait_(std::move(wait)),
      units_(LoadStressUnits(store)),
      test_(comm, units_, *this, state.settings.workspace),
      ui_(std::make_unique<::Ui::StressTestDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  SetNumberField(*ui_->cycles, 1, kMaximumCycles, NumberForm::Decimal);

  const Translation translate(state);
  ui_->units->horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
  ui_->units->setColumnCount(static_cast<int>(std::size(kColumns)));
  for (int column = 0; column < ui_->units->columnCount(); ++column) {
    const auto& [title, width] = kColumns[column];
    ui_->units->setHorizontalHeaderItem(column, new QTableWidgetItem(ToQString(translate(title))));
    if (width > 0) ui_->units->setColumnWidth(column, width);
  }

  connect(ui_->addUnit, &QPushButton::clicked, this, &CQZ_StressTest::AddUnit);
  connect(ui_->setCommand, &QPushButton::clicked, this, &CQZ_StressTest::SetCommand);
  connect(ui_->removeUnit, &QPushButton::clicked, this, &CQZ_StressTest::RemoveUnit);
  connect(ui_->singleTest, &QPushButton::clicked, this, &CQZ_StressTest::RunOnSelected);
  // Both buttons pass a pointer to the method to run, so they share the check of the cycle count
  // in RunCycles.
  connect(ui_->sequentialTest, &QPushButton::clicked, this,
          [this] { RunCycles(&StressTest::RunSequential); });
  connect(ui_->parallelTest, &QPushButton::clicked, this,
          [this] { RunCycles(&StressTest::RunParallel); });
  ShowUnits(0);
}

CQZ_StressTest::~CQZ_StressTest() {
  // comm_ belongs to the caller and outlives the dialog, so it is left with instrument 0 selected,
  // whatever a test chose.
  comm_.SelectInstrument(0);
}

// Writes the columns that come from the settings; Status and Pass/Total keep what the last run
// left there.
void CQZ_StressTest::ShowUnits(std::size_t selected) {
  ui_->units->setRowCount(static_cast<int>(units_.size()));
  for (std::size_t i = 0; i < units_.size(); ++i) {
    const StressUnit& unit = units_[i];
    SetText(i, kModel, unit.model);
    SetText(i, kModule, unit.extModule);
    SetText(i, kPort, unit.channel);
    SetText(i, kSettings, unit.settings);
    // Passwords are hidden in the table only; units_ keeps the full command.
    SetText(i, kCommand, HidePasswords(unit.command));
  }
  // Limits the row after a removal: with three units and row 2 removed, two rows remain and row 1
  // is selected. An empty table gives -1, no row.
  ui_->units->selectRow(std::min(static_cast<int>(selected), ui_->units->rowCount() - 1));
  ui_->units->setFocus();
  ui_->addUnit->setEnabled(units_.size() < kMaxStressUnits);
  for (QWidget* const needsUnit : {ui_->setCommand, ui_->removeUnit, ui_->singleTest,
                                   ui_->sequentialTest, ui_->parallelTest}) {
    needsUnit->setEnabled(!units_.empty());
  }
}

void CQZ_StressTest::SetText(std::size_t unit, int column, const std::string& text) {
  const int row = static_cast<int>(unit);
  QTableWidgetItem* item = ui_->units->item(row, column);
  // The table owns the item, so it is made once for each cell and then reused.
  if (!item) ui_->units->setItem(row, column, item = new QTableWidgetItem);
  item->setText(ToQString(text));
  item->setToolTip(item->text());
}

int CQZ_StressTest::Selected() const {
  return ui_->units->currentRow();
}

void CQZ_StressTest::AddUnit() {
  // The choice is made in a copy, so the project's own settings stay as they are.
  Settings choice = state_.settings;
  if (!ChooseHardware(choice) || choice.model.empty()) return;
  units_.push_back({.model = choice.model,
                    .extModule = choice.extModule,
                    .channel = choice.commPort,
                    .settings = choice.commSettings});
  SaveStressUnits(units_, store_);
  ShowUnits(units_.size() - 1);
}

void CQZ_StressTest::SetCommand() {
  const int row = Selected();
  if (row < 0) return;
  // A reference into units_: the vector must not grow or shrink before the new command is stored.
  std::string& command = units_[static_cast<std::size_t>(row)].command;
  // One with a password is typed anew: the asterisks in its place must not get into the command.
  const bool hidden = HidePasswords(command) != command;
  CDlgInput dialog({.title = ToQString(TranslateText("Change command execution", state_)),
                    .label = ToQString(TranslateText("Enter the new command", state_)),
                    .value = hidden ? QString() : ToQString(command)},
                   this);
  // Empty input counts as cancelling, so a hidden command stays as it was when nothing is typed.
  if (dialog.exec() != QDialog::Accepted || dialog.Value().isEmpty()) return;
  command = dialog.Value().toStdString();
  SaveStressUnits(units_, store_);
  ShowUnits(static_cast<std::size_t>(row));
}

void CQZ_StressTest::RemoveUnit() {
  const int row = Selected();
  if (row < 0) return;
  units_.erase(units_.begin() + row);
  // ShowUnits alone would cut off the last row. Removing this one moves the Status and Pass/Total
  // cells below it up together with their units.
  ui_->units->removeRow(row);
  SaveStressUnits(units_, store_);
  ShowUnits(static_cast<std::size_t>(row));
}

void CQZ_StressTest::RunOnSelected() {
  const int row = Selected();
  if (row < 0) return;
  const BusyScope busy;
  test_.RunSingle(static_cast<std::size_t>(row));
  ui_->units->setFocus();
}

// A count outside 1 to 10000 ends here, before anything runs.
void CQZ_StressTest::RunCycles(void (StressTest::*run)(std::uint32_t cycles)) {
  std::uint32_t cycles = 0;
  if (!ValidateNumberField(*ui_->cycles, cycles, 1, kMaximumCycles, NumberForm::Decimal)) return;
  const BusyScope busy;
  (test_.*run)(cycles);
}

// `unit` is the index in units_, which is the table row as well.
void CQZ_StressTest::Status(std::size_t unit, const std::string& text) {
  SetText(unit, kStatus, text);
  BusyScope::Pump();
}

void CQZ_StressTest::Counts(std::size_t unit) {
  SetText(unit, kCounts, Format("%d/%d", units_[unit].passes, units_[unit].runs));
  BusyScope::Pump();
}

void CQZ_StressTest::ResultLine(std::size_t unit, const std::string& text) {
  // The first character picks the colour: '>' green, '!' red, anything else blue.
  const LogColour colour = text.starts_with('>') ? kDone : text.starts_with('!') ? kFailed : kOther;
  // Units count from 0 in the log, so the first row's lines begin with "#0;".
  ui_->log->Append(colour, Format("#%d;%s;%s", static_cast<int>(unit), LogTime(), text));
  BusyScope::Pump();
}

}  // namespace qz
