#include "app/windows/file_choice.h"

#include <QDir>
#include <QFileDialog>

namespace qz {

QString ChooseFile(QWidget* parent, const QString& title, const QString& folder,
                   const QString& filter, const QString& suffix) {
  QDir start(folder);
  while (!start.exists() && start.path() != QFileInfo(start.path()).path()) {
    start.setPath(QFileInfo(start.path()).path());
  }
  QFileDialog dialog(parent, title, start.path(), filter);
  dialog.setFileMode(QFileDialog::ExistingFile);
  dialog.setDefaultSuffix(suffix);
  return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

}  // namespace qz
