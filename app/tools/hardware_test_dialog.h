#pragma once

#include <QDialog>
#include <functional>
#include <memory>

#include "app/core/self_test/sequence.h"
#include "common/windows/busy.h"

namespace Ui {
class HardwareTestDialog;
}

namespace qz {

class Comm;
struct ProjectState;

// Runs the self-test and shows its report. Needs an open link.
class CQZ_HwTestDlg : public QDialog, private SelfTestView {
  Q_OBJECT

 public:
  using Pause = std::function<void(std::chrono::milliseconds)>;

  // `pause` waits for the board's signals to settle.
  CQZ_HwTestDlg(const ProjectState& state, Comm& comm, QWidget* parent = nullptr,
                Pause pause = BusyScope::Pause);
  ~CQZ_HwTestDlg() override;

 private:
  void RunHardwareTest();
  void CopyReportToClipboard();

  void AppendReportLine(const std::string& text) override;
  bool AskForBoard(const BoardPrompt& prompt) override;
  void ShowVerdict(const std::string& text, bool passed) override;
  void Wait(std::chrono::milliseconds time) override { pause_(time); }

  const ProjectState& state_;
  Comm& comm_;
  const Pause pause_;
  std::unique_ptr<::Ui::HardwareTestDialog> ui_;
};

}  // namespace qz
