#pragma once

#include <chrono>

class QAbstractButton;
class QWidget;

namespace qz {

// While a programmer operation blocks the window's thread: a wait cursor, and with each Pump the
// windows are painted. Input made meanwhile is thrown away, timers are held, so nothing can start a
// second operation within the first. Scopes may stand inside each other.
class BusyScope {
 public:
  BusyScope();
  ~BusyScope();
  BusyScope(const BusyScope&) = delete;
  BusyScope& operator=(const BusyScope&) = delete;

  static void Pump();  // does nothing outside a scope
  static void Pause(std::chrono::milliseconds time);
  // The one button that still gets the mouse: it ends what the user waits for. No key presses it,
  // as impatient users and barcode scanners do.
  static void LeaveOpen(QAbstractButton& button);
  // The one widget that still gets what is typed into it. It must start no other operation by that.
  static void LeaveKeysTo(QWidget& widget);
};

// Around work that the user didn't start: what is typed and clicked meanwhile only waits for its
// end.
class BackgroundScope {
 public:
  BackgroundScope();
  ~BackgroundScope();
  BackgroundScope(const BackgroundScope&) = delete;
  BackgroundScope& operator=(const BackgroundScope&) = delete;
};

// A dialog that opens within a BusyScope: its user has an ordinary cursor.
class DialogScope {
 public:
  DialogScope();
  ~DialogScope();
  DialogScope(const DialogScope&) = delete;
  DialogScope& operator=(const DialogScope&) = delete;

 private:
  bool busy_;
};

}  // namespace qz
