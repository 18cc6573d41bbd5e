#pragma once

#include <QDialog>
#include <chrono>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/core/programmer/associations.h"
#include "common/windows/busy.h"

namespace Ui {
class HardwareSettingsDialog;
}

namespace qz {

struct ProjectState;

// The programmer itself: its versions, the projects that it runs on its own, its firmware, and the
// way to the other hardware tools. Needs an open link.
class CQZ_HwSettingsDlg : public QDialog {
  Q_OBJECT

 public:
  using Pause = std::function<void(std::chrono::milliseconds)>;  // until the programmer is back

  CQZ_HwSettingsDlg(ProjectState& state, Comm& comm, QWidget* parent,
                    Pause pause = BusyScope::Pause);
  ~CQZ_HwSettingsDlg() override;

 private:
  void BuildAssociations();
  void ShowProgrammer();
  void ShowModelInfo();
  void ShowAssociations();
  void ShowAssociation(int row, const std::string& text);
  void SetStandaloneProject();
  void ClearStandaloneProject();
  void UpdateFirmware();
  void EditNetworkSettings();

  void ShowProgress(const char* text);
  void HideProgress();
  void WaitForReset(std::chrono::milliseconds time);

  ProjectState& state_;
  Comm& comm_;
  Pause pause_;
  std::vector<AssociationSlot> slots_;
  std::unique_ptr<::Ui::HardwareSettingsDialog> ui_;
};

}  // namespace qz
