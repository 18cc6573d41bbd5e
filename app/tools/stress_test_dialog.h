/*
 * Declares a dialog that owns a stress test and is at the same time the view that the test reports
 * to. The view is a private base, so only the dialog itself can hand it out, which it does when it
 * builds test_.
 */
#pragma once

#include <QDialog>
#include <functional>
#include <memory>
#include <vector>

#include "app/core/stress_test/stress_test.h"
#include "common/windows/busy.h"

namespace Ui {
class StressTestDialog;
}

namespace qz {

class SettingsStore;
struct ProjectState;

// Runs a command on several programmers many times. Opens a link of its own to each of them.
class CQZ_StressTest : public QDialog, private StressTestView {
  Q_OBJECT

 public:
  using WaitAfterFailure = std::function<void(Milliseconds)>;

  CQZ_StressTest(const ProjectState& state, SettingsStore& store, Comm& comm, QWidget* parent,
                 WaitAfterFailure wait = BusyScope::Pause);
  ~CQZ_StressTest() override;

 private:
  void AddUnit();
  void SetCommand();
  void RemoveUnit();
  void RunOnSelected();
  void RunCycles(void (StressTest::*run)(std::uint32_t cycles));

  void ShowUnits(std::size_t selected);
  void SetText(std::size_t unit, int column, const std::string& text);
  int Selected() const;  // -1: none

  void Status(std::size_t unit, const std::string& text) override;
  void Counts(std::size_t unit) override;
  void ResultLine(std::size_t unit, const std::string& text) override;
  // Goes to the function given to the constructor, so a caller can replace the real wait.
  void Pause(Milliseconds time) override { wait_(time); }

  const ProjectState& state_;
  SettingsStore& store_;
  Comm& comm_;
  WaitAfterFailure wait_;
  // Must stay above test_: members are built in this order, and test_ is built with the loaded
  // units.
  std::vector<StressUnit> units_;
  StressTest test_;
  std::unique_ptr<::Ui::StressTestDialog> ui_;
};

}  // namespace qz
