#include "image/windows/progress_scope.h"

#include "common/windows/qt_text.h"
#include "image/core/image_context.h"

namespace qz {

ProgressScope::ProgressScope(ImageContext& context, QWidget* parent)
    : context_(context), window_(parent) {
  window_.setWindowTitle("Image File Creation");
  window_.setCancelButton(nullptr);
  window_.setAttribute(Qt::WA_ShowWithoutActivating);
  window_.setMinimumWidth(400);
  window_.setMinimumDuration(500);
  window_.setAutoReset(false);  // it stays for the next file
  window_.setValue(0);          // begins the duration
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
  BusyScope::Pump();
  next_ = Clock::now() + std::chrono::milliseconds(40);
}

}  // namespace qz
