#include "image/windows/progress_scope.h"

#include <limits>

#include "common/windows/qt_text.h"
#include "image/core/image_context.h"

namespace qz {

ProgressScope::ProgressScope(ImageContext& context, QWidget* parent)
    : context_(context), window_(parent) {
  window_.setWindowTitle("Image File Creation");
  window_.setCancelButton(nullptr);
  window_.setAttribute(Qt::WA_ShowWithoutActivating);
  window_.setMinimumWidth(400);
  window_.setAutoReset(false);  // it stays for the next file
  // Its own timer would show it while an error message waits for the user.
  window_.setMinimumDuration(std::numeric_limits<int>::max());
  window_.setValue(0);
  context_.progress = [this](const std::string& work, int percent) { Show(work, percent); };
}

ProgressScope::~ProgressScope() {
  context_.progress = nullptr;
}

void ProgressScope::Show(const std::string& work, int percent) {
  using Clock = std::chrono::steady_clock;
  if (Clock::now() < next_) return;
  window_.setLabelText(ToQString(work));
  window_.setValue(percent);
  if (Clock::now() >= start_ + std::chrono::milliseconds(500)) window_.show();
  BusyScope::Pump();
  next_ = Clock::now() + std::chrono::milliseconds(40);
}

}  // namespace qz
