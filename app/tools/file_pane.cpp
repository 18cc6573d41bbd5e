#include "app/tools/file_pane.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <algorithm>

#include "app/core/programmer/instrument.h"
#include "app/tools/hex_viewer_dialog.h"
#include "app/windows/input_dialog.h"
#include "app/windows/messages.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_file_pane.h"

namespace qz {

FilePane::FilePane(QWidget* parent) : QWidget(parent), ui_(std::make_unique<::Ui::FilePane>()) {
  ui_->setupUi(this);
  ui_->up->setFont(FixedFont());

  connect(ui_->files, &FileList::itemSelectionChanged, this, &FilePane::UpdateButtons);
  connect(ui_->files, &FileList::itemDoubleClicked, this, &FilePane::OpenCurrent);
  connect(ui_->files->header(), &QHeaderView::sectionClicked, this, [this](int column) {
    order_->Click(static_cast<FileColumn>(column));
    ShowFiles(CurrentName());
  });
  connect(ui_->folder, &QLineEdit::returnPressed, this, &FilePane::GoToTypedFolder);
  connect(ui_->up, &QPushButton::clicked, this, &FilePane::GoUp);
  connect(ui_->makeFolder, &QPushButton::clicked, this, &FilePane::MakeFolder);
  connect(ui_->remove, &QPushButton::clicked, this, &FilePane::DeleteSelection);
  connect(ui_->refresh, &QPushButton::clicked, this, &FilePane::Refresh);
  connect(ui_->hexDump, &QPushButton::clicked, this, [this] { ShowHexDump(Selection().front()); });
  ui_->files->installEventFilter(this);
}

FilePane::~FilePane() = default;

bool FilePane::eventFilter(QObject* object, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(object, event);
  switch (static_cast<QKeyEvent*>(event)->key()) {
    case Qt::Key_Return:
    case Qt::Key_Enter:
      OpenCurrent();
      return true;
    case Qt::Key_Backspace:
      ui_->up->click();
      return true;
    case Qt::Key_Delete:
      ui_->remove->click();
      return true;
    case Qt::Key_F5:
      ui_->refresh->click();
      return true;
    default:
      return false;
  }
}

void FilePane::Open(Wording wording, FileStore& files, FileOrder& order, std::string folder,
                    bool writable) {
  wording_ = std::move(wording);
  store_ = &files;
  order_ = &order;
  folder_ = std::move(folder);
  writable_ = writable;
  ui_->folder->setText(ToQString(folder_));
  UpdateButtons();
}

FileList& FilePane::List() {
  return *ui_->files;
}

QPushButton& FilePane::Checksums() {
  return *ui_->checksums;
}

std::string FilePane::CurrentName() const {
  const QTreeWidgetItem* current = ui_->files->currentItem();
  return current ? current->text(0).toStdString() : std::string();
}

bool FilePane::Refresh() {
  return Load(folder_, CurrentName());
}

bool FilePane::Load(const std::string& folder, const std::string& current) {
  std::optional<std::vector<MYFILE>> files;
  {
    BusyScope busy;
    files = store_->List(folder);
  }
  if (files) {
    if (folder != folder_) ui_->files->clearSelection();
    folder_ = folder;
    files_ = std::move(*files);
    ShowFiles(current);
  } else {
    ShowError(this, store_->ListFailure());
  }
  ui_->folder->setText(ToQString(folder_));
  return files.has_value();
}

bool FilePane::CheckLink() {
  {
    BusyScope busy;
    if (store_->IsReachable()) return true;
  }
  ShowError(this, kNoAnswer);
  return false;
}

void FilePane::ShowFiles(const std::string& current) {
  SortFiles(files_, *order_);
  ui_->files->ShowFiles(files_, *order_, ToQString(current));
  ui_->count->setText(ToQString(FileCountText(files_)));
  UpdateButtons();
}

std::vector<MYFILE> FilePane::Selection() const {
  std::vector<MYFILE> selection;
  for (const std::size_t row : ui_->files->SelectedRows())
    if (files_[row].name != kParentEntry) selection.push_back(files_[row]);
  return selection;
}

bool FilePane::Contains(const std::string& name) const {
  return std::ranges::any_of(files_,
                             [&](const MYFILE& file) { return EqualsIgnoreCase(file.name, name); });
}

void FilePane::UpdateButtons() {
  const bool selected = !Selection().empty();
  ui_->up->setEnabled(Contains(kParentEntry));
  ui_->makeFolder->setEnabled(writable_);
  ui_->remove->setEnabled(selected && writable_);
  ui_->hexDump->setEnabled(selected);
  ui_->checksums->setEnabled(selected);
  emit SelectionChanged();
}

void FilePane::GoUp() {
  // The cursor gets on the folder that was left.
  Load(store_->ParentFolderOf(folder_), std::string(LastPathComponent(folder_)));
  ui_->files->setFocus();
}

void FilePane::GoToTypedFolder() {
  Load(store_->TypedFolder(folder_, ui_->folder->text().toStdString()));
}

void FilePane::OpenCurrent() {
  const int row = ui_->files->indexOfTopLevelItem(ui_->files->currentItem());
  if (row < 0) return;
  const MYFILE file = files_[static_cast<std::size_t>(row)];
  if (file.name == kParentEntry) {
    GoUp();
  } else if (file.folder) {
    Load(file.path);
  } else {
    ShowHexDump(file);
  }
}

void FilePane::MakeFolder() {
  CDlgInput dialog({"Create New Folder", "Enter the name of the new folder:", {}}, this);
  if (dialog.exec() != QDialog::Accepted) return;
  const std::string name = dialog.Value().toStdString();
  if (store_->MakeFolder(folder_, name)) {
    Load(folder_, name);
    ui_->files->setFocus();
  } else {
    ShowError(this, "Could not create the directory.");
  }
}

void FilePane::DeleteSelection() {
  const std::vector<MYFILE> selection = Selection();
  const std::string question =
      selection.size() == 1
          ? Format("Are you sure you want to delete \"%s\"?", selection.front().name)
          : Format("Are you sure you want to delete these %d files?", selection.size());
  if (!AskBeforeLoss(this, question, "Confim File Delete")) return;
  for (const MYFILE& file : selection) {
    bool deleted = false;
    {
      BusyScope busy;
      deleted = store_->Delete(file);
    }
    if (deleted) continue;
    if (!CheckLink()) return;
    ShowError(this,
              "The specified file or directory could not be deleted.\nMake sure the directory is "
              "empty and retry.");
  }
  Refresh();
  ui_->files->setFocus();
}

void FilePane::ShowHexDump(const MYFILE& file) {
  CQZ_FileHexViewer(wording_, store_->Contents(file), this).exec();
}

}  // namespace qz
