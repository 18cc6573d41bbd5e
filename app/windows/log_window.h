#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class LogWindow;
}

namespace qz {

class Log;
struct Wording;

// Shows the log as it is written, while the window exists. It stays open beside the main window.
class CQZ_LogWindow : public QDialog {
  Q_OBJECT

 public:
  CQZ_LogWindow(const Wording& wording, Log& log, QWidget* parent);
  ~CQZ_LogWindow() override;

  void LogWindowClear();

 private:
  Log& log_;
  std::unique_ptr<::Ui::LogWindow> ui_;
};

}  // namespace qz
