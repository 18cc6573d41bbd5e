#pragma once

#include <QDialog>
#include <memory>
#include <optional>

#include "app/core/files/file_order.h"
#include "app/core/files/file_store.h"

namespace Ui {
class FileManagerDialog;
}
class QPushButton;

namespace qz {

class FilePane;
struct ProjectState;

// Files of the PC and of the programmer, side by side. Needs an open link.
class CQZ_FileManagerDlg : public QDialog {
  Q_OBJECT

 public:
  struct Orders {  // outlive the dialog
    FileOrder local, remote;
  };
  CQZ_FileManagerDlg(const ProjectState& state, Comm& comm, Orders& orders, QWidget* parent);
  ~CQZ_FileManagerDlg() override;

 private:
  void ShowBothSides();
  bool AskForMode();  // false: the programmer doesn't tell
  void Transfer(FilePane& from, FilePane& to);
  bool TransferFile(const MYFILE& file, FilePane& from, const FilePane& to);
  void ShowProgress(bool visible);
  void Decipher(const std::string& name, bool tellResult);
  void ShowChecksums();

  const ProjectState& state_;
  Comm& comm_;
  PcFiles localFiles_;
  ProgrammerFiles remoteFiles_;
  std::optional<bool> operatorMode_;  // once the programmer has told
  std::unique_ptr<::Ui::FileManagerDialog> ui_;
};

}  // namespace qz
