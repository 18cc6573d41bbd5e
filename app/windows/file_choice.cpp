#include "app/windows/file_choice.h"

#include <QDialogButtonBox>
#include <QDir>
#include <QFileDialog>
#include <QLineEdit>
#include <QPushButton>

#include "app/windows/input_dialog.h"
#include "app/windows/messages.h"

namespace qz {
namespace {

// Qt's own way to a new folder is open only in dialogs that can also rename and delete.
void AddNewFolderButton(QFileDialog& dialog) {
  auto* const button =
      dialog.findChild<QDialogButtonBox*>()->addButton("New Folder", QDialogButtonBox::ActionRole);
  QObject::connect(button, &QPushButton::clicked, &dialog, [&dialog] {
    CDlgInput input({"Create New Folder", "Enter the name of the new folder:", {}}, &dialog);
    if (input.exec() != QDialog::Accepted) return;
    if (const QDir parent = dialog.directory(); parent.mkdir(input.Value())) {
      dialog.selectFile(parent.filePath(input.Value()));
      dialog.findChild<QLineEdit*>()->setFocus();  // Enter chooses it
    } else {
      ShowError(&dialog, "Could not create the directory.");
    }
  });
}

QString Choose(QWidget* parent, const QString& title, const QString& folder,
               QFileDialog::FileMode mode, const QString& filter = {}, const QString& suffix = {}) {
  QFileDialog dialog(parent, title, folder, filter);
  // Whoever may only choose a file must not delete or rename one on the way. The desktop's own
  // dialogs know no such limit, and what is set before they are given up is partly forgotten.
  dialog.setOptions(QFileDialog::DontUseNativeDialog | QFileDialog::ReadOnly);
  dialog.setOption(QFileDialog::ShowDirsOnly, mode == QFileDialog::Directory);
  dialog.setFileMode(mode);
  if (mode == QFileDialog::Directory) AddNewFolderButton(dialog);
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
