#include "app/windows/wait_notice.h"

#include <QApplication>
#include <QLabel>

#include "common/windows/style.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr auto kShortWait = 1500ms;
constexpr auto kEndOfCalls = 300ms;
constexpr int kMargin = 28;

}  // namespace

WaitNotice::WaitNotice() {
  end_.setSingleShot(true);
  end_.setInterval(kEndOfCalls);
  QObject::connect(&end_, &QTimer::timeout, &end_, [this] { delete label_; });
}

WaitNotice::~WaitNotice() {
  delete label_;
}

void WaitNotice::Update(std::optional<Clock::time_point> since) {
  const auto waited = since ? Clock::now() - *since : Clock::duration::zero();
  QWidget* const window = QApplication::activeWindow();
  if (waited < kShortWait || !window) return;
  if (!label_ || label_->window() != window) {
    delete label_;
    label_ = new QLabel(window);
    label_->setObjectName("waitNotice");
    label_->setStyleSheet(QString("background: %1; color: white; border-radius: 6px;"
                                  "padding: 10px 18px; font-weight: 600;")
                              .arg(AccentColor().name()));
    label_->show();
  }
  label_->setText(QString("Waiting for the programmer... %1 s")
                      .arg(std::chrono::duration_cast<std::chrono::seconds>(waited).count()));
  label_->adjustSize();
  label_->move((window->width() - label_->width()) / 2,
               window->height() - label_->height() - kMargin);
  label_->raise();
  end_.start();
}

}  // namespace qz
