#include "common/windows/busy.h"

#include <QAbstractButton>
#include <QApplication>
#include <QPointer>
#include <QPointerEvent>
#include <QWindow>
#include <algorithm>
#include <thread>

namespace qz {
namespace {

QPointer<QAbstractButton> theOpenButton;
QPointer<QWidget> theTypedWidget;

// A window gets what the mouse does before the button in it.
bool IsForOpenButton(const QObject* object, const QEvent* event) {
  if (!theOpenButton || !theOpenButton->isVisible() || !event->isPointerEvent()) return false;
  const QWindow* const window = theOpenButton->window()->windowHandle();
  if (object != theOpenButton && object != window) return false;
  const QRect place(theOpenButton->mapToGlobal(QPoint()), theOpenButton->size());
  const auto& point = static_cast<const QPointerEvent*>(event)->points().constFirst();
  return theOpenButton->isDown() || place.contains(point.globalPosition().toPoint());
}

bool IsTyped(const QEvent* event) {
  const auto type = event->type();
  const bool key =
      type == QEvent::KeyPress || type == QEvent::KeyRelease || type == QEvent::ShortcutOverride;
  // Also while another program is in use, which takes the application's own focus away.
  return key && theTypedWidget && theTypedWidget == theTypedWidget->window()->focusWidget();
}

class InputFilter : public QObject {
 public:
  bool eventFilter(QObject* object, QEvent* event) override {
    if (IsForOpenButton(object, event) || IsTyped(event)) return false;
    switch (event->type()) {
      case QEvent::Close:
        event->ignore();
        return true;
      case QEvent::KeyPress:
      case QEvent::KeyRelease:
      case QEvent::Shortcut:
      case QEvent::ShortcutOverride:
      case QEvent::MouseButtonPress:
      case QEvent::MouseButtonRelease:
      case QEvent::MouseButtonDblClick:
      case QEvent::MouseMove:
      case QEvent::Wheel:
      case QEvent::ContextMenu:
      case QEvent::TouchBegin:
      case QEvent::TouchUpdate:
      case QEvent::TouchEnd:
      case QEvent::DragEnter:
      case QEvent::Drop:
      case QEvent::Timer:  // a timer that gets no event fires again after its next interval
        return true;
      default:
        return false;
    }
  }
};

int theDepth = 0;
bool isBackground = false;

}  // namespace

BusyScope::BusyScope() {
  if (!qApp) return;
  ++theDepth;
  QApplication::setOverrideCursor(Qt::WaitCursor);
}

BusyScope::~BusyScope() {
  if (!qApp) return;
  Pump();
  --theDepth;
  QApplication::restoreOverrideCursor();
}

void BusyScope::Pump() {
  if (theDepth == 0) return;
  InputFilter filter;
  qApp->installEventFilter(&filter);
  const bool isOpen = theOpenButton && theOpenButton->isVisible();
  QApplication::processEvents(isBackground && !isOpen ? QEventLoop::ExcludeUserInputEvents
                                                      : QEventLoop::AllEvents);
  qApp->removeEventFilter(&filter);
}

void BusyScope::LeaveOpen(QAbstractButton& button) {
  theOpenButton = &button;
}

void BusyScope::LeaveKeysTo(QWidget& widget) {
  theTypedWidget = &widget;
}

BackgroundScope::BackgroundScope() {
  isBackground = true;
}

BackgroundScope::~BackgroundScope() {
  isBackground = false;
}

DialogScope::DialogScope() : busy_(theDepth > 0) {
  if (busy_) QApplication::setOverrideCursor(Qt::ArrowCursor);
}

DialogScope::~DialogScope() {
  if (busy_) QApplication::restoreOverrideCursor();
}

void BusyScope::Pause(std::chrono::milliseconds time) {
  using Clock = std::chrono::steady_clock;
  constexpr Clock::duration kInterval = std::chrono::milliseconds(40);
  const BusyScope busy;
  for (const auto end = Clock::now() + time; Clock::now() < end;) {
    Pump();
    std::this_thread::sleep_for(std::min(kInterval, end - Clock::now()));
  }
}

}  // namespace qz
