#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class LogWindow;
}

namespace qz {

class Log;
struct ProjectState;

// Shows the log as it is written, while the window exists. It stays open beside the main window.
class CQZ_LogWindow : public QDialog {
  Q_OBJECT

 public:
  CQZ_LogWindow(const ProjectState& state, Log& log, QWidget* parent);
  ~CQZ_LogWindow() override;

  void LogWindowClear();
  void reject() override;  // by Escape or the close button

 private:
  const ProjectState& state_;
  Log& log_;
  std::unique_ptr<::Ui::LogWindow> ui_;
};

}  // namespace qz
