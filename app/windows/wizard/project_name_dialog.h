#pragma once

#include <QDialog>
#include <filesystem>
#include <memory>

namespace Ui {
class ProjectNameDialog;
}

namespace qz {

struct ProjectState;

// Asks for the name of a new project.
class CQZ_PrjNameDlg : public QDialog {
  Q_OBJECT

 public:
  explicit CQZ_PrjNameDlg(const ProjectState& state, QWidget* parent = nullptr);
  ~CQZ_PrjNameDlg() override;

  const std::filesystem::path& ProjectPath() const { return path_; }
  void accept() override;

 private:
  const ProjectState& state_;
  std::filesystem::path path_;
  std::unique_ptr<::Ui::ProjectNameDialog> ui_;
};

}  // namespace qz
