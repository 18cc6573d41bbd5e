#include "app/windows/file_choice.h"

#include <QDir>
#include <QFileDialog>

namespace qz {
namespace {

QString Choose(QWidget* parent, const QString& title, const QString& folder,
               QFileDialog::FileMode mode, const QString& filter = {}, const QString& suffix = {}) {
  QFileDialog dialog(parent, title, folder, filter);
  // Whoever may only choose a file must not delete or rename one on the way. The desktop's own
  // dialogs know no such limit, and what is set before they are given up is partly forgotten.
  dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::ReadOnly);
  dialog.setOption(QFileDialog::ShowDirsOnly, mode == QFileDialog::Directory);
  dialog.setFileMode(mode);
  dialog.setDefaultSuffix(suffix);
  return dialog.exec() == QDialog::Accepted ? dialog.selectedFiles().value(0) : QString();
}

}  // namespace

QString ChooseFile(QWidget* parent, const QString& title, const QString& folder,
                   const QString& filter, const QString& suffix) {
  QDir start(folder);
  while (!start.exists() && start.path() != QFileInfo(start.path()).path()) {
    start.setPath(QFileInfo(start.path()).path());
  }
  return Choose(parent, title, start.path(), QFileDialog::ExistingFile, filter, suffix);
}

QString ChooseFolder(QWidget* parent, const QString& title, const QString& folder) {
  return Choose(parent, title, folder, QFileDialog::Directory);
}

}  // namespace qz
