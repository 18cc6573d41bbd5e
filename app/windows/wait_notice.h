#pragma once

#include <QPointer>
#include <QTimer>
#include <chrono>
#include <optional>

class QLabel;

namespace qz {

// Tells on the window in use that the programmer lets the user wait. A short wait isn't worth it.
class WaitNotice {
 public:
  using Clock = std::chrono::steady_clock;

  WaitNotice();
  ~WaitNotice();

  // Called again and again during a wait; nothing for one that tells of itself. Without further
  // calls the notice goes.
  void Update(std::optional<Clock::time_point> since);

 private:
  QPointer<QLabel> label_;  // goes with its window
  QTimer end_;
};

}  // namespace qz
