#include "app/windows/file_choice.h"

#include <QDir>
#include <QFileDialog>

namespace qz {
namespace {

// Whoever may only choose a file must not delete or rename one on the way. The desktop's own
// dialogs know no such limit.
QString Choose(QFileDialog& dialog) {
  dialog.setOption(QFileDialog::ReadOnly);
  dialog.setOption(QFileDialog::DontUseNativeDialog);
  return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

}  // namespace

QString ChooseFile(QWidget* parent, const QString& title, const QString& folder,
                   const QString& filter, const QString& suffix) {
  QDir start(folder);
  while (!start.exists() && start.path() != QFileInfo(start.path()).path()) {
    start.setPath(QFileInfo(start.path()).path());
  }
  QFileDialog dialog(parent, title, start.path(), filter);
  dialog.setFileMode(QFileDialog::ExistingFile);
  dialog.setDefaultSuffix(suffix);
  return Choose(dialog);
}

QString ChooseFolder(QWidget* parent, const QString& title, const QString& folder) {
  QFileDialog dialog(parent, title, folder);
  dialog.setFileMode(QFileDialog::Directory);
  dialog.setOption(QFileDialog::ShowDirsOnly);
  return Choose(dialog);
}

}  // namespace qz
