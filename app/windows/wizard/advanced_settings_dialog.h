#pragma once

#include <QDialog>
#include <memory>
#include <vector>

#include "app/core/project/programming_steps.h"

namespace Ui {
class AdvancedSettingsDialog;
}

namespace qz {

struct Wording;

// For each memory area the ranges that the programming steps cover.
class QZ_AdvPrjSettingsDlg : public QDialog {
  Q_OBJECT

 public:
  QZ_AdvPrjSettingsDlg(const Project& project, bool hasRun, const Wording& wording,
                       const DriverHost& drivers, QWidget* parent);
  ~QZ_AdvPrjSettingsDlg() override;

  // After OK.
  MemoryAreas Areas() const { return AcceptSettings(settings_); }
  std::uint32_t RunTime() const { return runTime_; }
  void accept() override;

 private:
  AreaSettings& Current() { return settings_[area_]; }
  StepRecord& Record(AreaStep step) { return Current().area.Step(step); }

  void ShowArea();
  void ShowSectors();
  void ShowEraseMode();
  void ChangeArea(int area);
  void ChangeEraseMode();
  void KeepCheckedSectors();
  // Checks and unchecks the sectors by their state before.
  void CheckSectors(bool (*change)(bool wasChecked));
  // Takes the fields over into the shown area. False: one holds no number, which is told.
  bool ReadFields();
  void ShowFault(const RangeFault& fault);

  const DriverHost& drivers_;
  std::vector<AreaSettings> settings_;
  std::size_t area_ = 0;
  std::vector<SectorRun> sectors_;  // of the shown area, one by one; empty: it has only one
  std::uint32_t runTime_;
  bool reading_ = false;
  std::unique_ptr<::Ui::AdvancedSettingsDialog> ui_;
};

}  // namespace qz
