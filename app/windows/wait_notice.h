#pragma once

#include <QPointer>
#include <QTimer>
#include <optional>

#include "app/core/programmer/comm.h"

class QFrame;
class QLabel;
class QPushButton;

namespace qz {

// Tells on the window in use that the programmer lets the user wait. A short wait isn't worth it.
// One that may last for ever can be ended there.
class WaitNotice {
 public:
  using Work = Comm::AwaitedWork;

  WaitNotice();
  ~WaitNotice();

  // Called again and again during a wait; nothing for one that tells of itself. Answers whether to
  // wait on. Without further calls the notice goes.
  bool Update(const std::optional<Work>& work);

 private:
  void Show(const Work& work, QWidget& window);
  void Build(QWidget& window);

  QPointer<QFrame> frame_;  // goes with its window
  QLabel* text_ = nullptr;
  QLabel* command_ = nullptr;
  QPushButton* stop_ = nullptr;
  bool stopped_ = false;
  QTimer end_;
};

}  // namespace qz
