#include "app/tools/file_manager_dialog.h"

#include <QDir>
#include <QTimer>

#include "app/core/programmer/instrument.h"
#include "app/core/programmer/programmer_model.h"
#include "app/core/programmer/protected_mode.h"
#include "app/core/state/project_state.h"
#include "app/tools/file_list.h"
#include "app/tools/file_pane.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/files.h"
#include "common/format.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_file_manager_dialog.h"

namespace qz {
namespace {

constexpr int kShownFailures = 10;  // for more, a message has no room on small screens

// Never the program's own folder: it runs the drivers there, and received ones would be among them.
std::string FirstLocalFolder(const ProjectState& state) {
  const std::filesystem::path workspace = PathFromUtf8(state.settings.workspace);
  std::error_code error;
  return std::filesystem::is_directory(workspace, error) &&
                 !std::filesystem::equivalent(workspace, state.folders.program, error)
             ? PathToUtf8(workspace)
             : QDir::homePath().toStdString();
}

}  // namespace

CQZ_FileManagerDlg::CQZ_FileManagerDlg(const ProjectState& state, Comm& comm, Orders& orders,
                                       QWidget* parent)
    : QDialog(parent),
      state_(state),
      comm_(comm),
      localFiles_(comm),
      remoteFiles_(comm),
      ui_(std::make_unique<::Ui::FileManagerDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(state);
  for (QPushButton* const arrow : {ui_->send, ui_->receive}) arrow->setFont(FixedFont());
  KeepPlaceWhenHidden(*ui_->transferText);
  KeepPlaceWhenHidden(*ui_->transferBar);
  ShowProgress(false);

  const auto connectPane = [this](FilePane& from, FilePane& to, QPushButton& arrow) {
    connect(&arrow, &QPushButton::clicked, this, [this, &from, &to] { Transfer(from, to); });
    connect(&from, &FilePane::SelectionChanged, this, [&from, &to, &arrow] {
      const std::vector<MYFILE> selection = from.Selection();
      arrow.setEnabled(to.IsWritable() && !selection.empty() && !selection.front().folder);
    });
  };
  connectPane(*ui_->local, *ui_->remote, *ui_->send);
  connectPane(*ui_->remote, *ui_->local, *ui_->receive);
  ui_->local->Checksums().hide();
  connect(&ui_->remote->Checksums(), &QPushButton::clicked, this,
          &CQZ_FileManagerDlg::ShowChecksums);

  ui_->local->Open(state, localFiles_, orders.local, FirstLocalFolder(state),
                   state.rights[UI_DOWNLOAD]);
  ui_->remote->Open(state, remoteFiles_, orders.remote, "\\", state.rights[UI_UPLOAD]);
  ui_->local->List().SetPicture(":/app/pc.svg", {});
  ui_->remote->List().SetPicture(":/app/programmer.svg", {});
  ui_->local->List().setFocus();
  // Messages come up over the window, not before it.
  QTimer::singleShot(0, this, &CQZ_FileManagerDlg::ShowBothSides);
}

CQZ_FileManagerDlg::~CQZ_FileManagerDlg() = default;

void CQZ_FileManagerDlg::ShowBothSides() {
  ui_->local->Refresh();
  if (!ui_->remote->Refresh() && !comm_.Answered()) return;  // the rest would fail as well
  {
    BusyScope busy;
    ui_->remote->List().SetPicture(":/app/programmer.svg",
                                   ToQString(QueryProgrammerModel(comm_, state_)));
  }
  AskForMode();
}

bool CQZ_FileManagerDlg::AskForMode() {
  if (operatorMode_) return true;
  {
    BusyScope busy;
    operatorMode_ = IsOperatorMode(comm_);
  }
  if (!operatorMode_) {
    ShowError(this, kNoAnswer);
  } else if (*operatorMode_) {
    ShowMessage(this, "In operator mode you can transfer only encrypted file to the programmer",
                "Protected Mode", MessageIcon::Information);
  }
  return operatorMode_.has_value();
}

void CQZ_FileManagerDlg::Transfer(FilePane& from, FilePane& to) {
  const std::vector<MYFILE> selection = from.Selection();
  if (!AskForMode() || !to.Refresh()) return;  // the questions below need the folder as it is now
  bool linked = true;
  int failed = 0;
  std::string failures;
  for (const MYFILE& file : selection) {
    if (*operatorMode_ && !file.name.ends_with(kEncipheredExtension)) {
      ShowError(this, "In operator mode you can transfer only encrypted file (.qzef)");
      break;
    }
    if (to.Contains(file.name) &&
        !AskBeforeLoss(this,
                       Format("A %s file with the same name already exists in the destination. "
                              "Overwrite?",
                              file.name),
                       "Confim File Overwrite")) {
      continue;
    }
    if (TransferFile(file, from, to)) {
      to.Refresh();
      if (*operatorMode_ && &to == ui_->remote) Decipher(file.name, selection.size() == 1);
      continue;
    }
    if (++failed <= kShownFailures) failures += "\n" + file.name + ": " + comm_.TransferFailure();
    BusyScope busy;
    linked = remoteFiles_.IsReachable();
    if (!linked) break;
  }
  ShowProgress(false);
  if (failed > kShownFailures) failures += Format("\n(%d more)", failed - kShownFailures);
  if (failed > 0) {
    ShowError(this,
              std::string(linked ? "Could not transfer the file." : kNoAnswer) + "\n" + failures);
  }
  if (linked && from.Refresh()) to.Refresh();
  from.List().setFocus();
}

bool CQZ_FileManagerDlg::TransferFile(const MYFILE& file, FilePane& from, const FilePane& to) {
  const QString text = ToQString(Format("%s: File transfer progress", file.name));
  ui_->transferText->setText(ui_->transferText->fontMetrics().elidedText(
      text, Qt::ElideMiddle, ui_->transferText->width()));
  ui_->transferBar->setValue(0);
  ShowProgress(true);
  BusyScope busy;
  BusyScope::Pump();
  return from.Files().Transfer(file, to.Folder(),
                               [this](int percent) { ui_->transferBar->setValue(percent); });
}

void CQZ_FileManagerDlg::ShowProgress(bool visible) {
  ui_->transferText->setVisible(visible);
  ui_->transferBar->setVisible(visible);
}

void CQZ_FileManagerDlg::Decipher(const std::string& name, bool tellResult) {
  std::optional<std::string> deciphered;
  {
    BusyScope busy;
    deciphered = DecipherOnProgrammer(comm_, ProgrammerPath(ui_->remote->Folder(), name));
  }
  if (!deciphered) {
    ShowError(this, kNoAnswer);
    return;
  }
  ui_->remote->Refresh();
  if (tellResult) {
    ShowMessage(this, Format("The file has been decrypted to %s", *deciphered), "Protected Mode",
                MessageIcon::Information);
  }
}

void CQZ_FileManagerDlg::ShowChecksums() {
  std::string text;
  {
    BusyScope busy;
    text = ChecksumText(comm_, ui_->remote->Selection().front());
  }
  ShowMessage(this, text, "Read checksums", MessageIcon::Warning);
}

}  // namespace qz
