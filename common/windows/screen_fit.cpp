#include "common/windows/screen_fit.h"

#include <QComboBox>
#include <QDialog>
#include <QEvent>
#include <QMainWindow>
#include <QPointer>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QVBoxLayout>
#include <memory>

namespace qz {
namespace {

constexpr QSize kFrame(8, 36);  // what a window manager sets around a dialog

QScrollArea* ScrollAreaAround(QWidget* contents) {
  auto* const area = new QScrollArea;
  area->setFrameShape(QFrame::NoFrame);
  area->setFocusPolicy(Qt::NoFocus);
  area->setWidgetResizable(true);
  area->setWidget(contents);
  return area;
}

void ScrollAboveLastRow(QDialog& dialog) {
  auto* const rows = qobject_cast<QVBoxLayout*>(dialog.layout());
  const QMargins margins = dialog.layout()->contentsMargins();
  auto* const contents = new QWidget;
  contents->setLayout(dialog.layout());  // takes it from the dialog, with all that stands in it
  auto* const area = ScrollAreaAround(contents);

  auto* const lastRow = new QWidget;
  auto* const last = new QVBoxLayout(lastRow);
  last->setContentsMargins(margins.left(), 0, margins.right(), margins.bottom());
  if (rows) {
    std::unique_ptr<QLayoutItem> item(rows->takeAt(rows->count() - 1));
    if (item->widget()) last->addWidget(item->widget());
    if (item->layout()) last->addLayout(item.release()->layout());
  }

  auto* const layout = new QVBoxLayout(&dialog);
  layout->setContentsMargins({});
  layout->addWidget(area);
  layout->addWidget(lastRow);
  area->show();
  lastRow->setVisible(rows);
  dialog.setMinimumSize(0, 0);
  dialog.setMaximumSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX);
  dialog.resize(dialog.size() + QSize(area->verticalScrollBar()->sizeHint().width(), 0));
}

void Scroll(QWidget& window) {
  const QPointer<QWidget> focus = window.focusWidget();
  if (auto* const dialog = qobject_cast<QDialog*>(&window)) ScrollAboveLastRow(*dialog);
  if (auto* const main = qobject_cast<QMainWindow*>(&window))
    main->setCentralWidget(ScrollAreaAround(main->takeCentralWidget()));
  if (focus) focus->setFocus();
}

}  // namespace

bool ScreenFit::eventFilter(QObject* object, QEvent* event) {
  if (event->type() == QEvent::Wheel) {  // scrolls, and changes no value that gets under the mouse
    event->ignore();
    return true;
  }
  const bool shown = event->type() == QEvent::Show && !event->spontaneous();
  if (!shown && event->type() != QEvent::LayoutRequest) return false;
  auto* const window = static_cast<QWidget*>(object);
  if (!window->isVisible() || !window->layout()) return false;
  const QSize room = window->screen()->availableSize() - kFrame;
  const QSize needed = window->minimumSizeHint();
  const bool fits = needed.boundedTo(room) == needed;
  if (!fits) {
    window->removeEventFilter(this);
    Scroll(*window);
    for (auto* const choice : window->findChildren<QComboBox*>()) choice->installEventFilter(this);
  }
  if (shown || !fits) window->resize(window->size().boundedTo(room));
  return false;
}

}  // namespace qz
