#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class TestBoardDialog;
}

namespace qz {

struct BoardPrompt;
struct Wording;

// Asks for the test board and shows where it goes.
class CQZ_HwTestMsgDlg : public QDialog {
  Q_OBJECT

 public:
  CQZ_HwTestMsgDlg(const BoardPrompt& prompt, const Wording& wording, QWidget* parent = nullptr);
  ~CQZ_HwTestMsgDlg() override;

 private:
  std::unique_ptr<::Ui::TestBoardDialog> ui_;
};

}  // namespace qz
