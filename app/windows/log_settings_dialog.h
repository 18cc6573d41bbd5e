#pragma once

#include <QDialog>
#include <filesystem>
#include <memory>

namespace Ui {
class LogSettingsDialog;
}

namespace qz {

class Log;
struct ProjectState;

// What is logged, and into which file. OK changes it in the state.
class CQZ_LogSettings : public QDialog {
  Q_OBJECT

 public:
  CQZ_LogSettings(ProjectState& state, Log& log, QWidget* parent = nullptr);
  ~CQZ_LogSettings() override;

  void accept() override;

 private:
  bool MayLose(const std::filesystem::path& path);

  ProjectState& state_;
  std::unique_ptr<::Ui::LogSettingsDialog> ui_;
};

}  // namespace qz
