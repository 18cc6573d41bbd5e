#include <gtest/gtest.h>

#include <QApplication>
#include <QSettings>
#include <QTemporaryDir>

#include "common/windows/style.h"

// With QZ_DARK in the environment the windows are dark.
int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  const QTemporaryDir settings;  // in place of the user's own
  QSettings::setPath(QSettings::NativeFormat, QSettings::UserScope, settings.path());
  QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
  QApplication application(argc, argv);
  QApplication::setApplicationName("QZ_ProjGen");
  qz::ApplyStyle(application,
                 qEnvironmentVariableIsSet("QZ_DARK") ? qz::Theme::Dark : qz::Theme::Light);
  return RUN_ALL_TESTS();
}
