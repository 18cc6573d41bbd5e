#pragma once

#include <QDialog>
#include <QTimer>
#include <memory>
#include <vector>

#include "app/core/programmer/terminal.h"

namespace Ui {
class TerminalDialog;
}

namespace qz {

class Comm;
struct Wording;

// Command lines for the programmer and what it answers. Needs an open link.
class CQZ_TerminalDlg : public QDialog {
  Q_OBJECT

 public:
  // The history outlives the dialog.
  CQZ_TerminalDlg(const Wording& wording, Comm& comm, CommandHistory& history, QWidget* parent);
  ~CQZ_TerminalDlg() override;

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void BuildShortcuts();
  void ShowHint(bool shown);
  void Recall(const std::string& command);
  void SendTerminalCommand();
  void PollCommandReply();
  void EndCommand();
  void UpdateSendButton();

  Comm& comm_;
  CommandHistory& history_;
  bool hint_ = false;                           // the command line holds no command of the user yet
  bool pending_ = false;                        // the programmer still works on the last command
  std::string sent_;                            // that command, without its passwords
  std::vector<std::unique_ptr<QEvent>> typed_;  // meanwhile
  QTimer poll_;
  std::unique_ptr<::Ui::TerminalDialog> ui_;
};

}  // namespace qz
