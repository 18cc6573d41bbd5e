/*
 * Sets the supplies and ISP lines of a programmer's sites by hand and shows measured values next
 * to them. The constructor builds the widgets and queues Start, which asks for the model, fills
 * the site box, resets the sites and starts the refresh timer. After that, handlers from
 * ConnectControls send commands through control_ and registers_, and most results pass through
 * Check, which shows a failure to the user. The site box decides which site the site-bound
 * commands go to. The timer runs once per start, and a refresh that fails does not start it again.
 */
#include "app/tools/io_panel_dialog.h"

#include <QKeyEvent>
#include <thread>

#include "app/core/programmer/programmer_model.h"
#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/format.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "devsel/core/model_tables.h"
#include "ui_io_panel_dialog.h"

namespace qz {
namespace {

constexpr char kFirstVoltage[] = "3300";
constexpr int kInput = 0, kOutput = 1, kDac = 2;  // the items of a mode box

// The modes stand in the order of kInput, kOutput and kDac, because the index of a box's item is
// compared with these constants.
struct LineRow {
  QStringList modes;
  // With false, AddLines makes no box and leaves LineControls::pullUp null, so code that uses the
  // pointer has to test it first.
  bool pullUp;
};

// Indexed by the value of IspLine, so the rows must keep the order of the lines. L01 alone has the
// third mode.
const std::array<LineRow, kIspLines> kLineRows = {{
    {{"IN", "OUT", "DAC"}, true},  // L01
    {{"IN", "OUT"}, true},
    {{"IN", "OUT"}, false},
    {{"HiZ", "OUT"}, false},
    {{"IN", "OUT"}, true},
    {{"IN", "OUT"}, false},
    {{"IN", "OUT"}, false},
}};

constexpr std::array<IspLine, kIspLines> kAllLines = {IspLine::L01, IspLine::L02, IspLine::L03,
                                                      IspLine::L04, IspLine::L05, IspLine::L06,
                                                      IspLine::L07};

// What the user typed, when it is a number: it goes into a command as it is.
std::optional<std::string> TypedVoltage(QLineEdit& edit) {
  std::uint32_t value = 0;
  if (edit.text().isEmpty()) {
    ReportInvalidNumber(edit);
    return std::nullopt;
  }
  // The range is that of 32 bits, not of a supply. The parsed number serves only this check, since
  // the field's text is what the caller gets.
  if (!ValidateNumberField(edit, value, 0, 0xFFFFFFFF, NumberForm::Decimal)) return std::nullopt;
  return edit.text().toStdString();
}

}  // namespace

// registers_ is declared before control_ in the class, and has to be, as control_ is built on it.
// In the body, AddLines comes before the loop over the combo boxes, which finds only boxes that
// exist, and before ConnectControls, which uses the pointers in lines_.
CQZ_ISP_Test::CQZ_ISP_Test(ProjectState& state, Comm& comm, QWidget* parent,
                           std::chrono::milliseconds refresh)
    : QDialog(parent),
      registers_(comm),
      control_(registers_, state.ioWords),
      ui_(std::make_unique<::Ui::IoPanelDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  ui_->start->setAttribute(Qt::WA_TransparentForMouseEvents);  // an indicator
  AddLines();
  for (auto* box : findChildren<QComboBox*>()) box->setCurrentIndex(-1);  // not known yet
  ConnectControls();
  // OnRefreshTimer starts the timer again after it has read everything, so slow answers cannot
  // make refreshes pile up.
  timer_.setSingleShot(true);
  timer_.setInterval(refresh);
  // Start runs from the event loop, after the constructor has returned. With `this` as context the
  // call is dropped if the dialog is gone by then.
  QTimer::singleShot(0, this, [this] { Start(); });
}

CQZ_ISP_Test::~CQZ_ISP_Test() = default;

void CQZ_ISP_Test::AddLines() {
  int row = 0;
  for (LineControls& line : lines_) {
    const auto& [modes, pullUp] = kLineRows[static_cast<std::size_t>(row)];
    // Raised right after the table lookup, so names and grid rows count from 1: table row 0 gives
    // "L01:", "mode1" and grid row 1.
    ++row;
    // Made without a parent; the widget that holds the layout takes them over when they are added
    // below.
    line = {new QLabel, new QComboBox, new QCheckBox, pullUp ? new QCheckBox : nullptr};
    line.mode->addItems(modes);
    line.label->setText(QString("L0%1:").arg(row));
    line.mode->setObjectName(QString("mode%1").arg(row));
    line.mode->setAccessibleName(QString("L0%1 Mode").arg(row));
    line.level->setObjectName(QString("level%1").arg(row));
    line.level->setAccessibleName(QString("L0%1 Status").arg(row));
    ui_->layoutLines->addWidget(line.label, row, 0);
    ui_->layoutLines->addWidget(line.mode, row, 1);
    ui_->layoutLines->addWidget(line.level, row, 2, Qt::AlignCenter);
    if (!pullUp) continue;
    line.pullUp->setObjectName(QString("pullUp%1").arg(row));
    line.pullUp->setAccessibleName(QString("L0%1 PU").arg(row));
    ui_->layoutLines->addWidget(line.pullUp, row, 3, Qt::AlignCenter);
  }
}

// The handlers hang on `activated` and `clicked`, which Qt emits for the user's actions but not
// for setCurrentIndex or setChecked. So the refresh code can fill the widgets without sending the
// values back as commands.
void CQZ_ISP_Test::ConnectControls() {
  // This box does not depend on the site. The item's index is the value sent: index 2 gives "-v
  // h2".
  connect(ui_->ppsState, &QComboBox::activated, this, [this](int index) {
    registers_.TryAgain();
    SendPanelCommand(Format("#test -o set -a h90000021 -v h%x", index));
  });
  // Without a selected site the start-up has failed, and there is no site to set.
  const auto onChoice = [this](QComboBox* box, auto action) {
    // The action is captured by value, because the helper has returned long before the user makes
    // a choice.
    connect(box, &QComboBox::activated, this, [this, action](int index) {
      registers_.TryAgain();
      if (SelectedSite() >= 0) action(SelectedSite(), index);
    });
  };
  // Choosing a site reads that site's state into the widgets instead of changing its lines.
  onChoice(ui_->site, [this](int, int) { RefreshSiteView(); });
  onChoice(ui_->channel,
           [this](int site, int index) { Check(control_.SetPpsChannel(site, index != 0)); });
  onChoice(ui_->relay,
           [this](int site, int index) { Check(control_.SetSiteRelay(site, index != 0)); });
  onChoice(ui_->result,
           [this](int site, int index) { Check(control_.SetSiteResult(site, index != 0)); });

  // Like onChoice, but each action given to it returns a bool, so Check is applied here.
  const auto onClick = [this](QCheckBox* box, auto action) {
    connect(box, &QCheckBox::clicked, this, [this, action](bool checked) {
      registers_.TryAgain();
      if (SelectedSite() >= 0) Check(action(SelectedSite(), checked));
    });
  };
  for (const IspLine line : kAllLines) {
    const LineControls& controls = Controls(line);
    // Both arguments are dropped, since OnLineModeChange takes the site and the mode from the
    // widgets.
    onChoice(controls.mode, [this, line](int, int) { OnLineModeChange(line); });
    onClick(controls.level,
            [this, line](int site, bool high) { return control_.SetLineLevel(site, line, high); });
    if (controls.pullUp) {
      onClick(controls.pullUp,
              [this, line](int site, bool on) { return control_.SetLinePullUp(site, line, on); });
    }
  }

  // The button and Enter in the field share one handler, passed as a pointer to a member function.
  const auto onSet = [this](QLineEdit* edit, QPushButton* button, auto handler) {
    const auto set = [this, handler] {
      registers_.TryAgain();
      (this->*handler)();
    };
    connect(button, &QPushButton::clicked, this, set);
    connect(edit, &QLineEdit::returnPressed, this, set);
  };
  onSet(ui_->ppsVoltage, ui_->setPpsVoltage, &CQZ_ISP_Test::SetPpsOutput);
  onSet(ui_->ispVoltage, ui_->setIspVoltage, &CQZ_ISP_Test::SetIspIoVoltage);
  onSet(ui_->analogVoltage, ui_->setAnalogVoltage, &CQZ_ISP_Test::SetAnalogOutput);
  // A closed dialog may still exist, and would go on sending commands with each tick.
  connect(this, &QDialog::finished, &timer_, &QTimer::stop);
  connect(&timer_, &QTimer::timeout, this, [this] { OnRefreshTimer(); });
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(ui_->buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
}

void CQZ_ISP_Test::keyPressEvent(QKeyEvent* event) {
  // Enter sets the voltage that was typed: it must not close the panel as well.
  const bool enter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
  // A line edit passes Enter on to its dialog, which would then press the default button. With the
  // focus elsewhere the key works as usual.
  if (!enter || !qobject_cast<QLineEdit*>(focusWidget())) QDialog::keyPressEvent(event);
}

int CQZ_ISP_Test::SelectedSite() const {
  return ui_->site->currentIndex();
}

// Hands `done` back so that it can stand inside a condition. The message names the last test
// command, so a failed call has to be checked before another command goes out.
bool CQZ_ISP_Test::Check(bool done) {
  if (done) return true;
  const char* const reason = registers_.IsLinked() ? "The programmer refused this command:"
                                                   : "The programmer did not answer this command:";
  ShowError(this, std::string(reason) + "\n" + registers_.LastTestCommand());
  return false;
}

bool CQZ_ISP_Test::SendPanelCommand(const std::string& command) {
  return Check(registers_.WriteRegister(command));
}

// A failure has been shown when this returns empty; callers only have to stop.
std::optional<std::uint32_t> CQZ_ISP_Test::ReadPanelValue(const std::string& command) {
  const auto value = registers_.ReadRegister(command);
  Check(value.has_value());
  return value;
}

// After a failed read the field keeps its old text.
bool CQZ_ISP_Test::ShowPanelValue(const std::string& command, QLineEdit& edit) {
  const auto value = ReadPanelValue(command);
  if (value) edit.setText(QString::number(*value));
  return value.has_value();
}

void CQZ_ISP_Test::Start() {
  const BusyScope busy;
  BusyScope::Pump();  // the window appears before the many commands
  const auto model = registers_.ReadRegister("#sys -o get -p model");
  // The lowest hex digit of the answer is the number of sites: an answer ending in 4 gives 4. No
  // answer gives 0, which the next check turns away, so *model can be read after it.
  const int sites = model ? static_cast<int>(*model & 0xF) : 0;
  if (!Check(sites >= 1 && sites <= kMaxSites)) return;
  // The own product line has every hardware there is.
  smallModel_ = FindModel(ModelFromAnswer(*model, 0, {})).hardware == Hardware::Small;
  // A return up to here leaves the site box empty. SelectedSite is then -1 and the handlers for
  // site settings do nothing.
  if (!SendPanelCommand("#test -o begin") ||
      !SendPanelCommand("#test -o set -a h80001000 -v 50000000"))
    return;

  // Qt makes the first item added to an empty box the current one, so Site1 is selected from here
  // on.
  for (int site = 1; site <= sites; ++site) ui_->site->addItem(QString("Site%1").arg(site));
  control_.SetPpsVoltage(kFirstVoltage);
  ui_->ppsVoltage->setText(kFirstVoltage);
  const auto state = ReadPanelValue("#test -o get -a h90000021");
  if (!state) return;
  // Values 0 to 3 pick the item with that index; from 4 on the box stays without a choice.
  ui_->ppsState->setCurrentIndex(*state < 4 ? static_cast<int>(*state) : -1);
  control_.SetPpsioVoltage(kFirstVoltage);
  ui_->ispVoltage->setText(kFirstVoltage);

  // The reset comes before the view, which then shows the state after it. The timer starts last,
  // so any earlier return leaves the periodic reading off.
  if (!Check(ResetSites(sites))) return;
  RefreshSiteView();
  timer_.start();
}

// Sites count from 0 here. DAC select goes off before the lines of a site become inputs, and the
// first failure in this part ends the reset with the failed command still the last one, as Check
// needs it.
bool CQZ_ISP_Test::ResetSites(int sites) {
  for (int site = 0; site < sites; ++site) {
    BusyScope::Pump();
    if (!control_.SetDacSelect(site, false)) return false;
    for (const IspLine line : kAllLines) {
      if (!control_.SetLineDirection(site, line, false)) return false;
    }
  }
  // One loop for each setting, so that all sites have it before the next one begins. With two
  // sites: channel 0, 1, then relay 0, 1, then result 0, 1.
  for (int site = 0; site < sites; ++site) control_.SetPpsChannel(site, false);
  for (int site = 0; site < sites; ++site) control_.SetSiteRelay(site, true);
  for (int site = 0; site < sites; ++site) control_.SetSiteResult(site, false);
  return true;
}

void CQZ_ISP_Test::RefreshSiteView() {
  const int site = SelectedSite();
  for (const IspLine line : kAllLines) {
    // Site and line count from 0 but are shown from 1: site 1 with L03 reads "S2L03", followed by
    // the signal's name.
    Controls(line).label->setText(ToQString(Format(
        "S%dL0%d (%s):", site + 1, static_cast<int>(line) + 1, FindSiteSignal(site, line).name)));
  }
  ui_->labelChannel->setText(ToQString(Format("S%dPPS:", site + 1)));
  ui_->labelRelay->setText(ToQString(Format("S%dRLY:", site + 1)));
  ui_->labelResult->setText(ToQString(Format("OK/ERR%d:", site + 1)));

  // The PAC_OP commands name no site. PAC_CH must be set first, both for the read here and for a
  // later SetAnalogOutput, which relies on the channel left selected.
  if (!SendPanelCommand(Format("#test -o set -r PAC_CH -v h%d", site)) ||
      !ShowPanelValue("#test -o get -r PAC_OP", *ui_->analogVoltage))
    return;
  const auto channels = ReadPanelValue("#test -o get -a h90000022");
  if (!channels) return;
  // One value holds a bit for each site, and the shift binds tighter than the mask: 0b0100 with
  // site 2 gives 1.
  ui_->channel->setCurrentIndex(*channels >> site & 1);
  const auto errors = ReadPanelValue("#test -o get -a h90000012");
  if (!errors) return;
  ui_->result->setCurrentIndex(*errors >> site & 1);
  ui_->relay->setCurrentIndex(control_.ReadRelayClosed(site));
  for (const IspLine line : kAllLines) {
    // Stops at the first line that fails, so the user gets one message and not seven.
    if (!Check(RefreshLine(site, line))) return;
  }
}

// Returns false without a message; the caller does the reporting. The level is read for outputs
// too, which the periodic refresh leaves out.
bool CQZ_ISP_Test::RefreshLine(int site, IspLine line) {
  LineControls& controls = Controls(line);
  if (controls.pullUp) controls.pullUp->setChecked(control_.ReadLinePullUp(site, line));
  // In DAC mode neither direction nor level is read, and the level box keeps its state.
  if (line == IspLine::L01 && control_.ReadDacSelected(site)) {
    controls.mode->setCurrentIndex(kDac);
    return true;
  }
  const auto output = control_.ReadLineDirection(site, line);
  if (!output) return false;
  controls.mode->setCurrentIndex(*output ? kOutput : kInput);
  const auto high = control_.ReadLineInput(site, line);
  if (high) controls.level->setChecked(*high);
  return high.has_value();
}

void CQZ_ISP_Test::OnRefreshTimer() {
  registers_.TryAgain();
  // After a failure the timer stays off, so a lost link brings one message instead of one with
  // each interval.
  if (RefreshMeasurements()) timer_.start();
}

bool CQZ_ISP_Test::RefreshMeasurements() {
  const BackgroundScope background;
  const int site = SelectedSite();
  // Each site has its own address, one after the other: site 2 is read at h90000027.
  if (!ShowPanelValue(Format("#test -o get -a h%lx", 0x90000025u + static_cast<unsigned>(site)),
                      *ui_->channelVoltage) ||
      !ShowPanelValue("#test -o get -a h90000023", *ui_->read1) ||
      !ShowPanelValue("#test -o get -a h90000024", *ui_->read2))
    return false;

  const auto start = ReadPanelValue("#test -o get -a h90000015");
  if (!start) return false;
  // Bit 0 drives the indicator and the bits above it are shown in hex: 0x0B checks the box and
  // gives "h05" below.
  ui_->start->setChecked((*start & 1) != 0);
  if (smallModel_) {
    ui_->startEnable->setText("-");
    ui_->selection->setText("-");
  } else {
    ui_->startEnable->setText(ToQString(Format("h%02X", *start >> 1)));
    if (!ShowPanelValue("#test -o get -a h90000014", *ui_->selection)) return false;
  }

  for (const IspLine line : kAllLines) {
    // Only inputs are read again. The box of an output holds the level that the user set, and a
    // line in DAC mode has no level to follow.
    if (Controls(line).mode->currentIndex() != kInput) continue;
    const auto high = control_.ReadLineInput(site, line);
    if (!Check(high.has_value())) return false;
    Controls(line).level->setChecked(*high);
  }
  return true;
}

void CQZ_ISP_Test::OnLineModeChange(IspLine line) {
  const int site = SelectedSite();
  const int mode = Controls(line).mode->currentIndex();
  // Only L01 offers this item, so no other line gets here.
  if (mode == kDac) {
    Check(control_.SetDacSelect(site, true));
    return;
  }
  // The order counts: L01 first leaves the DAC, then the direction is set, then an output gets the
  // level that its box shows. The chain stops at the first failure, so Check names the right
  // command. L01 to OUT makes three calls, L02 to IN just one.
  Check((line != IspLine::L01 || control_.SetDacSelect(site, false)) &&
        control_.SetLineDirection(site, line, mode == kOutput) &&
        (mode != kOutput || control_.SetLineLevel(site, line, Controls(line).level->isChecked())));
}

// `message` needs one place for the number. The user sees what the programmer measures or holds,
// not the text that was typed.
void CQZ_ISP_Test::ShowReadBack(const std::string& command, const char* message) {
  const auto value = ReadPanelValue(command);
  if (value) {
    AskYesNo(this, Format(message, *value), windowTitle().toStdString(), MessageIcon::Information);
  }
}

void CQZ_ISP_Test::SetPpsOutput() {
  const auto voltage = TypedVoltage(*ui_->ppsVoltage);
  if (!voltage) return;
  control_.SetPpsVoltage(*voltage);
  ShowReadBack("#test -o get -a h90000020", "Read PPS output at %ld mV");
}

void CQZ_ISP_Test::SetIspIoVoltage() {
  const auto voltage = TypedVoltage(*ui_->ispVoltage);
  if (!voltage) return;
  control_.SetPpsioVoltage(*voltage);
  ShowReadBack("#test -o get -r PPSIO_USD0", "Read PPSIO output at %ld mV");
}

void CQZ_ISP_Test::SetAnalogOutput() {
  const auto voltage = TypedVoltage(*ui_->analogVoltage);
  if (!voltage || !SendPanelCommand(Format("#test -o set -r PAC_OP -v %s", *voltage))) return;
  // This blocks the window's own thread, so nothing is redrawn between the set and the read-back.
  std::this_thread::sleep_for(std::chrono::milliseconds(10));
  ShowReadBack("#test -o get -r PAC_OP", "Read analog output at %ld mV");
}

}  // namespace qz
