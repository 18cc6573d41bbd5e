/*
 * Sends typed commands to a programmer and shows the answers below each other. pending_ is set
 * while a command runs; keys for the command field are then held in typed_ and posted again by
 * EndCommand. An answer that ends in '*' means more will follow, so poll_ reads again until an
 * answer without it comes or reading fails. Each way out of a command leads through EndCommand,
 * which frees the field for the next one.
 */
#include "app/tools/terminal_dialog.h"

#include <QKeyEvent>
#include <utility>

#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
#include "app/core/text/translation.h"
#include "app/windows/dialog_texts.h"
#include "common/windows/busy.h"
#include "common/windows/icons.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_terminal_dialog.h"

namespace qz {
namespace {

constexpr LogColour kEcho{0, 180, 0}, kAnswer{0, 255, 0};
// In milliseconds, as QTimer takes it.
constexpr int kPollInterval = 100;
constexpr int kShortcutColumns = 4;

}  // namespace

CQZ_TerminalDlg::CQZ_TerminalDlg(const Wording& wording, Comm& comm, CommandHistory& history,
                                 QWidget* parent)
    : QDialog(parent),
      comm_(comm),
      history_(history),
      ui_(std::make_unique<::Ui::TerminalDialog>()) {
  ui_->setupUi(this);
  BuildShortcuts();
  DialogTexts(*this).Apply(wording);
  ui_->command->setFont(FixedFont());
  ui_->send->setIcon(LoadIcon(":/app/send.svg"));
  ui_->command->setText(ToQString(
      TranslateText("Type commands here. Use up and down keys to pick recent commands.", wording)));
  ui_->command->setFocus();
  ShowHint(true);
  // The window selects the text when it opens.
  QTimer::singleShot(0, ui_->command, [this] { ui_->command->setCursorPosition(0); });

  ui_->command->installEventFilter(this);
  BusyScope::LeaveKeysTo(*ui_->command);
  connect(ui_->command, &QLineEdit::textChanged, this, &CQZ_TerminalDlg::UpdateSendButton);
  connect(ui_->command, &QLineEdit::returnPressed, this, &CQZ_TerminalDlg::SendTerminalCommand);
  connect(ui_->send, &QPushButton::clicked, this, &CQZ_TerminalDlg::SendTerminalCommand);
  poll_.setInterval(kPollInterval);
  connect(&poll_, &QTimer::timeout, this, &CQZ_TerminalDlg::PollCommandReply);
}

CQZ_TerminalDlg::~CQZ_TerminalDlg() = default;

void CQZ_TerminalDlg::BuildShortcuts() {
  int place = 0;
  for (const CommandTemplate& row : kCommandTemplates) {
    auto* button = new QPushButton(row.caption, ui_->groupShortcuts);
    // Otherwise Enter in the command field could press one of these buttons through the dialog's
    // default button.
    button->setAutoDefault(false);
    MakeBold(*button);
    // `row` refers to an element of kCommandTemplates, not to a loop copy, so the capture by
    // reference holds after the loop.
    connect(button, &QPushButton::clicked, this, [this, &row] { Recall(row.command); });
    // Filled row by row: place 5 goes to row 1, column 1.
    ui_->shortcuts->addWidget(button, place / kShortcutColumns, place % kShortcutColumns);
    ++place;
    // Moves the exit button behind each new one, so it follows the last shortcut in the tab order.
    setTabOrder(button, ui_->exit);
  }
}

// hint_ changes before the field is cleared, because clearing it calls UpdateSendButton, which
// reads hint_. The call at the end covers the cases where the text stays the same.
void CQZ_TerminalDlg::ShowHint(bool shown) {
  hint_ = shown;
  ui_->command->setStyleSheet(shown ? "background: black; color: #c8c8c8;"
                                    : "background: black; color: #00ff00;");
  if (!shown) ui_->command->clear();
  UpdateSendButton();
}

void CQZ_TerminalDlg::Recall(const std::string& command) {
  ShowHint(false);
  ui_->command->setText(ToQString(command));
  ui_->command->setFocus();
}

bool CQZ_TerminalDlg::eventFilter(QObject* object, QEvent* event) {
  const bool key = event->type() == QEvent::KeyPress;
  if (key && pending_) {
    // Qt deletes the event after delivery, so a copy is kept. Returning true keeps the key from
    // the field for now.
    typed_.emplace_back(event->clone());
    return true;
  }
  // The key itself goes on to the field, so the first character typed is not lost with the hint.
  if (hint_ && (key || event->type() == QEvent::MouseButtonPress)) ShowHint(false);
  if (key) {
    const int pressed = static_cast<QKeyEvent*>(event)->key();
    if (pressed == Qt::Key_Up || pressed == Qt::Key_Down) {
      const std::string command =
          pressed == Qt::Key_Up ? history_.TakeOlder() : history_.TakeNewer();
      if (!command.empty()) Recall(command);
      // The arrow is used up even when the history has nothing to give; the field then keeps its
      // text.
      return true;
    }
  }
  return QDialog::eventFilter(object, event);
}

void CQZ_TerminalDlg::keyPressEvent(QKeyEvent* event) {
  // QDialog would close on Escape.
  if (event->key() != Qt::Key_Escape) QDialog::keyPressEvent(event);
}

void CQZ_TerminalDlg::SendTerminalCommand() {
  const std::string command = ui_->command->text().trimmed().toStdString();
  if (command.empty() || pending_) return;
  // Set before sending, so that keys arriving from here on are held.
  pending_ = true;
  ui_->command->setFocus();  // not the button: the next command may be typed already
  if (!comm_.SendCommand(command)) {
    ui_->output->Append(kLogGrey, "Could not send command.");
    ui_->command->selectAll();  // it can be sent again; what was typed meanwhile takes its place
    return EndCommand();
  }
  // The echo and ReadReply get the form without passwords, while the history keeps the command as
  // typed.
  sent_ = HidePasswords(command);
  ui_->output->Append(kEcho, sent_);
  history_.Add(command);
  ui_->command->clear();
  PollCommandReply();
}

// Called directly after sending, then by the timer for as long as answers end in '*'.
void CQZ_TerminalDlg::PollCommandReply() {
  std::string answer;
  // The lambda ends the busy state as soon as the reply is read, before the output is written and
  // held keys are released.
  const bool answered = [&] {
    const BusyScope busy;
    return comm_.ReadReply(sent_, answer);
  }();
  if (answered) ui_->output->Append(kAnswer, answer);
  // Starting a running timer again resets it, so the 100 ms count from this answer.
  if (answered && answer.ends_with('*')) return poll_.start();
  poll_.stop();
  // No message box: it would get what is being typed.
  if (comm_.WaitEnded()) {
    ui_->output->Append(kLogGrey, "Stopped waiting. The programmer may still be working on this.");
  } else if (!answered) {
    ui_->output->Append(kLogGrey, "Command timed out.");
  }
  EndCommand();
}

void CQZ_TerminalDlg::EndCommand() {
  // Must come before the keys are posted: they pass through eventFilter again and would otherwise
  // be held once more.
  pending_ = false;
  UpdateSendButton();
  ui_->command->setFocus();
  // Keys are delivered in the order typed. With "a", Enter, "b" held, Enter sends the first
  // command and "b" is held again until that one ends.
  for (auto& key : std::exchange(typed_, {}))
    QCoreApplication::postEvent(ui_->command, key.release());
}

void CQZ_TerminalDlg::UpdateSendButton() {
  ui_->send->setEnabled(!pending_ && !hint_ && !ui_->command->text().trimmed().isEmpty());
}

}  // namespace qz
