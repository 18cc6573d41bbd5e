// Works with windows as a user does.
#pragma once

#include <gtest/gtest.h>

#include <QApplication>
#include <QFileDialog>
#include <QMessageBox>
#include <QPointer>
#include <QPushButton>
#include <QTest>
#include <QTimer>
#include <algorithm>
#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace qz {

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

inline DialogAnswers::Answer ChooseFile(const QString& file) {
  return [file](QWidget& dialog) {
    qobject_cast<QFileDialog*>(&dialog)->selectFile(file);
    QMetaObject::invokeMethod(&dialog, "accept");
  };
}

// Shows the window. With QZ_SCREENSHOTS=folder it is saved there as a picture, to be looked at.
inline void Show(QWidget& window, const char* name) {
  window.show();
  QApplication::processEvents();
  if (const QString folder = qEnvironmentVariable("QZ_SCREENSHOTS"); !folder.isEmpty())
    window.grab().save(folder + '/' + name + ".png");
}

}  // namespace qz
