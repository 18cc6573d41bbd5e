#include "app/windows/wait_notice.h"

#include <QApplication>
#include <QFrame>
#include <QHBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <algorithm>

#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr auto kShortWait = 1500ms;
constexpr auto kShortWork = 5s;      // of what may take its time
constexpr auto kLongestLimit = 45s;  // beyond it the programmer is alive, but doesn't get on
constexpr auto kEndOfCalls = 300ms;
constexpr int kMargin = 28;
constexpr int kWidestCommand = 420;

constexpr char kSheet[] =
    "#waitNotice { background: %1; border-radius: 8px; }"
    "#waitNotice QLabel { color: white; background: transparent; }"
    "#waitNotice QPushButton { color: white; background: rgba(255, 255, 255, 0.12);"
    "  border: 1px solid rgba(255, 255, 255, 0.7); padding: 5px 14px; }"
    "#waitNotice QPushButton:hover { background: rgba(255, 255, 255, 0.28); }"
    "#waitNotice QPushButton:pressed { background: rgba(0, 0, 0, 0.2); }";

QString Duration(std::chrono::seconds time) {
  const auto seconds = time.count();
  if (seconds < 60) return QString("%1 s").arg(seconds);
  return QString("%1 min %2 s").arg(seconds / 60).arg(seconds % 60, 2, 10, QChar('0'));
}

// The dialog in front or the main window, also while another program is in use. Not the log window:
// it may be as narrow as the user likes.
QWidget* WindowInUse() {
  if (QWidget* const dialog = QApplication::activeModalWidget()) return dialog;
  const QWidgetList windows = QApplication::topLevelWidgets();
  const auto main = std::ranges::find_if(windows, [](const QWidget* window) {
    return window->isVisible() && !window->parentWidget();
  });
  return main == windows.end() ? nullptr : *main;
}

}  // namespace

WaitNotice::WaitNotice() {
  end_.setSingleShot(true);
  end_.setInterval(kEndOfCalls);
  QObject::connect(&end_, &QTimer::timeout, &end_, [this] { delete frame_; });
}

WaitNotice::~WaitNotice() {
  delete frame_;
}

bool WaitNotice::Update(const std::optional<Work>& work) {
  stopped_ = false;
  const auto waited = work ? Comm::Clock::now() - work->since : Comm::Clock::duration::zero();
  const bool isShort = !work || waited < (work->limited ? Comm::Clock::duration(kShortWait)
                                                        : Comm::Clock::duration(kShortWork));
  if (isShort) {
    delete frame_;
  } else if (QWidget* const window = WindowInUse()) {
    Show(*work, *window);
  }
  { const BusyScope busy; }  // paints, and takes a click on the button
  if (stopped_) delete frame_;
  return !stopped_;
}

void WaitNotice::Show(const Work& work, QWidget& window) {
  if (!frame_ || frame_->parentWidget() != &window) Build(window);
  const auto waited = std::chrono::floor<std::chrono::seconds>(Comm::Clock::now() - work.since);
  text_->setText("Waiting for the programmer... " + Duration(waited));
  const int room = std::min(kWidestCommand, window.width() / 2);
  command_->setText(
      command_->fontMetrics().elidedText(ToQString(work.command), Qt::ElideRight, room));
  const bool mayLast = !work.limited || waited > kLongestLimit;
  command_->setVisible(mayLast);
  stop_->setVisible(mayLast);
  frame_->adjustSize();
  frame_->move((window.width() - frame_->width()) / 2,
               window.height() - frame_->height() - kMargin);
  frame_->raise();
  frame_->show();
  end_.start();
}

void WaitNotice::Build(QWidget& window) {
  delete frame_;
  frame_ = new QFrame(&window);
  frame_->setObjectName("waitNotice");
  frame_->setStyleSheet(
      QString(kSheet).arg(QApplication::palette().color(QPalette::Highlight).name()));
  text_ = new QLabel;
  MakeBold(*text_);
  command_ = new QLabel;
  command_->setTextFormat(Qt::PlainText);
  stop_ = new QPushButton("Stop Waiting");
  stop_->setFocusPolicy(Qt::NoFocus);
  QObject::connect(stop_, &QPushButton::clicked, &end_, [this] { stopped_ = true; });
  BusyScope::LeaveOpen(*stop_);

  auto* const texts = new QVBoxLayout;
  texts->setSpacing(2);
  texts->addWidget(text_);
  texts->addWidget(command_);
  auto* const row = new QHBoxLayout(frame_);
  row->setContentsMargins(18, 10, 18, 10);
  row->setSpacing(20);
  row->addLayout(texts);
  row->addWidget(stop_);
}

}  // namespace qz
