#include "app/windows/log_window.h"

#include "app/core/log/log.h"
#include "app/windows/dialog_texts.h"
#include "ui_log_window.h"

namespace qz {

CQZ_LogWindow::CQZ_LogWindow(const Wording& wording, Log& log, QWidget* parent)
    : QDialog(parent), log_(log), ui_(std::make_unique<::Ui::LogWindow>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  setAttribute(Qt::WA_ShowWithoutActivating);
  setWindowFlag(Qt::WindowMaximizeButtonHint);
  log_.SetWindow(
      [this](LogColour colour, const std::string& line) { ui_->lines->Append(colour, line); });
}

CQZ_LogWindow::~CQZ_LogWindow() {
  log_.SetWindow({});
}

void CQZ_LogWindow::LogWindowClear() {
  ui_->lines->Clear();
}

}  // namespace qz
