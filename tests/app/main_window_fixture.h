#pragma once

#include <gmock/gmock.h>

#include <QTemporaryDir>
#include <memory>

#include "app/core/drivers/driver_host.h"
#include "app/windows/main_window.h"
#include "common/files.h"
#include "common/windows/busy.h"
#include "tests/app/memory_settings_store.h"
#include "tests/app/scripted_link.h"
#include "tests/support/windows.h"

namespace qz {

// The main window with a profile, a workspace and a program folder of its own.
class MainWindowTest : public testing::Test {
 protected:
  MainWindowTest() {
    state.folders.program = state.folders.drivers = PathFromUtf8(folder.path().toStdString());
  }

  // After the test has put what it needs into the profile, the state and the folder.
  CQZ_ProjGenDlg& Open() {
    window = std::make_unique<CQZ_ProjGenDlg>(state, store, drivers, comm, log);
    window->show();
    QApplication::processEvents();
    return *window;
  }
  QAction& Command(CommandId id) {
    return *window->findChild<QAction*>(QString("command%1").arg(static_cast<int>(id)));
  }
  template <typename Widget>
  Widget& Find(const char* name) {
    return *window->findChild<Widget*>(name);
  }

  virtual std::unique_ptr<ProgrammerLink> MakeLink() {
    return std::make_unique<ScriptedLink>(programmer);
  }

  QTemporaryDir folder;
  ProjectState state;
  MemorySettingsStore store;
  DriverHost drivers{PathFromUtf8(folder.path().toStdString())};
  ScriptedProgrammer programmer;
  Log log{state.settings};
  std::function<void()> onWait = [] {};  // called while the programmer works
  bool waitOn = true;                    // false: the user ends the wait
  Comm comm{[this] { return MakeLink(); }, log,
            [this] {
              const BusyScope busy;
              onWait();
              return waitOn;
            }};
  std::unique_ptr<CQZ_ProjGenDlg> window;
};

}  // namespace qz
