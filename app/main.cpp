#include <QApplication>

#include "app/core/drivers/driver_host.h"
#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
#include "app/core/state/edition.h"
#include "app/windows/main_window.h"
#include "app/windows/profile.h"
#include "app/windows/wait_notice.h"
#include "comm/core/link.h"
#include "common/files.h"
#include "common/windows/style.h"
#include "devsel/qzutil.h"

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  qz::ApplyStyle(application);

  qz::ProjectState state;
  state.folders.program = qz::PathFromUtf8(QApplication::applicationDirPath().toStdString());
  state.folders.drivers = state.folders.program;
  state.edition = qz::ReadEdition(state.folders.program);
  QZ_SetInternalOEMCode(state.edition);

  qz::Profile profile(state.edition);
  qz::DriverHost drivers(state.folders.drivers);
  qz::Log log(state.settings);
  qz::WaitNotice notice;
  qz::Comm instrument([] { return std::make_unique<qz::Link>(); }, log,
                      [&] { return notice.Update(instrument.Awaited()); });
  qz::CQZ_ProjGenDlg window(state, profile, drivers, instrument, log);
  window.show();
  return QApplication::exec();
}
