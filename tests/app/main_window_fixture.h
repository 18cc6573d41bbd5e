#pragma once

#include <gmock/gmock.h>

#include <QApplication>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTest>
#include <QTimer>
#include <algorithm>
#include <map>
#include <memory>

#include "app/core/drivers/driver_host.h"
#include "app/core/state/settings_store.h"
#include "app/windows/main_window.h"
#include "common/files.h"
#include "common/windows/busy.h"

namespace qz {

// A programmer that answers from a table; what it doesn't know is done without a text.
struct ScriptedProgrammer {
  bool connects = true;
  std::map<std::string, Reply> replies;
  std::vector<std::string> commands;
};

class ScriptedLink : public ProgrammerLink {
 public:
  explicit ScriptedLink(ScriptedProgrammer& programmer) : programmer_(programmer) {}

  LinkError Open(std::string_view, std::string_view, const WaitCallback&) override {
    open_ = programmer_.connects;
    return open_ ? LinkError::None : LinkError::NotReachable;
  }
  LinkError Close() override {
    open_ = false;
    return LinkError::None;
  }
  bool IsOpen() const override { return open_; }
  LinkError SendCommand(std::string_view command) override {
    programmer_.commands.emplace_back(command);
    return LinkError::None;
  }
  LinkError ReadReply(Reply& reply, Milliseconds, const WaitCallback&, std::size_t) override {
    reply = {"", '>'};
    return LinkError::None;
  }
  LinkError Execute(std::string_view command, Reply& reply, Milliseconds, const WaitCallback&,
                    std::size_t) override {
    programmer_.commands.emplace_back(command);
    const auto found = programmer_.replies.find(std::string(command));
    reply = found == programmer_.replies.end() ? Reply{"", '>'} : found->second;
    return LinkError::None;
  }
  LinkError SendFile(const std::filesystem::path&, std::string_view,
                     const TransferOptions&) override {
    return LinkError::None;
  }
  LinkError ReceiveFile(std::string_view, const std::filesystem::path&,
                        const TransferOptions&) override {
    return LinkError::None;
  }

 private:
  ScriptedProgrammer& programmer_;
  bool open_ = false;
};

// Calls the functions one after the other, each with the next dialog that opens. A function may
// open further dialogs itself.
class DialogAnswers : public std::enable_shared_from_this<DialogAnswers> {
 public:
  using Answer = std::function<void(QWidget& dialog)>;
  explicit DialogAnswers(std::vector<Answer> answers) : answers_(std::move(answers)) {}

  void Wait() {
    if (next_ == answers_.size()) return;
    QTimer::singleShot(5, qApp, [self = shared_from_this()] { self->Look(); });
  }

 private:
  void Look() {
    QWidget* dialog = QApplication::activeModalWidget();
    const bool isNew = dialog && std::find(seen_.begin(), seen_.end(), dialog) == seen_.end();
    if (!isNew) return Wait();
    seen_.emplace_back(dialog);
    const Answer& answer = answers_[next_++];
    Wait();
    answer(*dialog);
  }

  std::vector<Answer> answers_;
  std::size_t next_ = 0;
  std::vector<QPointer<QWidget>> seen_;
};

inline void AnswerDialogs(std::vector<DialogAnswers::Answer> answers) {
  std::make_shared<DialogAnswers>(std::move(answers))->Wait();
}

// Near the left end: the middle of a wide check box is beyond its text.
inline void Click(QAbstractButton& button) {
  QTest::mouseClick(&button, Qt::LeftButton, {}, QPoint(12, button.height() / 2));
}

inline void Press(QWidget& dialog, const QString& text) {
  for (auto* button : dialog.findChildren<QPushButton*>()) {
    if (button->text().remove('&') == text) return Click(*button);
  }
  ADD_FAILURE() << "No button " << text.toStdString();
}

// Keeps the message and closes it.
inline DialogAnswers::Answer Message(std::string& text, const QString& answer = "OK") {
  return [&text, answer](QWidget& dialog) {
    auto* box = qobject_cast<QMessageBox*>(&dialog);
    text = box ? box->text().toStdString() : "(no message)";
    Press(dialog, answer);
  };
}

// The main window with a profile, a workspace and a program folder of its own.
class MainWindowTest : public testing::Test {
 protected:
  MainWindowTest() {
    state.folders.program = state.folders.drivers = PathFromUtf8(folder.path().toStdString());
  }

  // After the test has put what it needs into the profile, the state and the folder.
  CQZ_ProjGenDlg& Open() {
    window = std::make_unique<CQZ_ProjGenDlg>(state, store, drivers, comm, log);
    window->show();
    QApplication::processEvents();
    return *window;
  }
  QAction& Command(int id) { return *window->findChild<QAction*>(QString("command%1").arg(id)); }
  template <typename Widget>
  Widget& Find(const char* name) {
    return *window->findChild<Widget*>(name);
  }

  virtual std::unique_ptr<ProgrammerLink> MakeLink() {
    return std::make_unique<ScriptedLink>(programmer);
  }

  QTemporaryDir folder;
  ProjectState state;
  MemorySettingsStore store;
  DriverHost drivers{PathFromUtf8(folder.path().toStdString())};
  ScriptedProgrammer programmer;
  Log log{state.settings};
  std::function<void()> onWait = [] {};  // called while the programmer works
  Comm comm{[this] { return MakeLink(); }, log,
            [this] {
              const BusyScope busy;
              onWait();
            }};
  std::unique_ptr<CQZ_ProjGenDlg> window;
};

}  // namespace qz
