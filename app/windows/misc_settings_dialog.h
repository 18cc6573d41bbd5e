#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class MiscSettingsDialog;
}

namespace qz {

struct ProjectState;

// The workspace folder and the sites that take part in runs. OK changes them in the state.
class CQZ_MiscSettingsDlg : public QDialog {
  Q_OBJECT

 public:
  CQZ_MiscSettingsDlg(ProjectState& state, QWidget* parent = nullptr);
  ~CQZ_MiscSettingsDlg() override;

  void accept() override;

 private:
  ProjectState& state_;
  std::unique_ptr<::Ui::MiscSettingsDialog> ui_;
};

}  // namespace qz
