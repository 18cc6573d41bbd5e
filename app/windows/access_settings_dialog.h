#pragma once

#include <QDialog>
#include <array>
#include <memory>
#include "app/core/state/access_rights.h"

class QCheckBox;

namespace Ui {
class UiAccessSettingsDialog;
}

namespace qz {

struct ProjectState;

// The functions that the restricted interface keeps, and the password that ends it.
class QZ_UI_Access_Settings : public QDialog {
  Q_OBJECT

 public:
  explicit QZ_UI_Access_Settings(const ProjectState& state, QWidget* parent = nullptr);
  ~QZ_UI_Access_Settings() override;

  std::string Password() const;
  Rights ChosenRights() const;
  void accept() override;

 private:
  std::array<QCheckBox*, kRightCount> boxes_{};
  std::unique_ptr<::Ui::UiAccessSettingsDialog> ui_;
};

}  // namespace qz
