/*
 * Registers a callback with the log that appends each line it receives to the view, and removes it
 * when the window goes. The log and the state are held by reference and must outlive the window.
 */
#include "app/windows/log_window.h"

#include "app/core/log/log.h"
#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "ui_log_window.h"

namespace qz {

CQZ_LogWindow::CQZ_LogWindow(const ProjectState& state, Log& log, QWidget* parent)
    : QDialog(parent), state_(state), log_(log), ui_(std::make_unique<::Ui::LogWindow>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  setAttribute(Qt::WA_ShowWithoutActivating);
  setWindowFlag(Qt::WindowMaximizeButtonHint);
  log_.SetWindow(
      [this](LogColour colour, const std::string& line) { ui_->lines->Append(colour, line); });
}

CQZ_LogWindow::~CQZ_LogWindow() {
  // The callback uses this window, so it must go before the widgets do.
  log_.SetWindow({});
}

void CQZ_LogWindow::LogWindowClear() {
  ui_->lines->Clear();
}

void CQZ_LogWindow::reject() {
  if (state_.rights[UI_LOG]) QDialog::reject();  // else its user couldn't open it again
}

}  // namespace qz
