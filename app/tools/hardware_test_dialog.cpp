#include "app/tools/hardware_test_dialog.h"

#include <QClipboard>
#include <QGuiApplication>

#include "app/core/self_test/hardware_test.h"
#include "app/core/state/project_state.h"
#include "app/tools/test_board_dialog.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/format.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "ui_hardware_test_dialog.h"

namespace qz {

CQZ_HwTestDlg::CQZ_HwTestDlg(const ProjectState& state, Comm& comm, QWidget* parent, Pause pause)
    : QDialog(parent),
      state_(state),
      comm_(comm),
      pause_(std::move(pause)),
      ui_(std::make_unique<::Ui::HardwareTestDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  ui_->copy->setEnabled(false);
  connect(ui_->start, &QPushButton::clicked, this, [this] { RunHardwareTest(); });
  connect(ui_->copy, &QPushButton::clicked, this, [this] { CopyReportToClipboard(); });
  connect(ui_->exit, &QPushButton::clicked, this, &QDialog::reject);

  const Settings& settings = state.settings;
  AppendReportLine(Format("You are starting to execute the hardware test for the %s programmer ",
                          settings.model));
  if (!settings.extModule.empty() && settings.extModule != "NONE")
    AppendReportLine(Format("connected to external module %s.", settings.extModule));
  AppendReportLine(
      "\n\nBefore proceeding, check that you have this hardware configuration connected.");
}

CQZ_HwTestDlg::~CQZ_HwTestDlg() = default;

void CQZ_HwTestDlg::RunHardwareTest() {
  ui_->report->clear();
  ui_->copy->setEnabled(true);
  const BusyScope busy;
  HardwareTest(state_, comm_, *this).Run();
}

void CQZ_HwTestDlg::CopyReportToClipboard() {
  QGuiApplication::clipboard()->setText(ui_->report->toPlainText());
}

void CQZ_HwTestDlg::AppendReportLine(const std::string& text) {
  ui_->report->moveCursor(QTextCursor::End);
  ui_->report->insertPlainText(ToQString(text) + '\n');
  ui_->report->ensureCursorVisible();
  BusyScope::Pump();
}

bool CQZ_HwTestDlg::AskForBoard(const BoardPrompt& prompt) {
  const DialogScope scope;
  return CQZ_HwTestMsgDlg(prompt, state_, this).exec() == QDialog::Accepted;
}

void CQZ_HwTestDlg::ShowVerdict(const std::string& text, bool passed) {
  ShowMessage(this, text, "Hardware Test", passed ? MessageIcon::Information : MessageIcon::Error);
}

}  // namespace qz
