#pragma once

#include <memory>
#include <vector>

#include "app/windows/wizard/wizard_page.h"

class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;

namespace Ui {
class DriverSettingsDialog;
}

namespace qz {

// Step 2: the values of the loaded driver, one tab for each of its groups. The driver keeps them.
class CQZ_ISPSettingsDlg : public WizardPage {
  Q_OBJECT

 public:
  CQZ_ISPSettingsDlg(const ProjectState& state, const DriverHost& drivers, QWidget* parent);
  ~CQZ_ISPSettingsDlg() override;

 private:
  // A value with its field: the edit or the list, whichever the driver asks for.
  struct Row {
    std::string name;  // empty: not in use
    QString shown;     // the text as the driver gave it
    std::string notes;
    QLabel* caption;
    QLineEdit* edit;
    QComboBox* list;
    QPushButton* showNotes;

    QWidget* Field() const;
    QString Text() const;
  };

  void ShowGroup();
  void ShowRow(Row& row, bool editable);
  void AddRow();
  void ShowNotes(const Row& row);
  // Hands what was typed to the driver. False: it refused a value, which is told.
  bool Commit();
  void ChangeTab(int tab);
  void Leave(WizardResult result);

  const ProjectState& state_;
  const DriverHost& drivers_;
  std::vector<std::string> groups_;  // by tab
  int tab_ = 0;
  std::vector<std::unique_ptr<Row>> rows_;
  std::unique_ptr<::Ui::DriverSettingsDialog> ui_;
};

}  // namespace qz
