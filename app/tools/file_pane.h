#pragma once

#include <QWidget>
#include <memory>

#include "app/core/files/file_order.h"
#include "app/core/files/file_store.h"
#include "app/core/text/wording.h"

namespace Ui {
class FilePane;
}
class QPushButton;

namespace qz {

class FileList;

// One side of the file manager: a folder, and all that concerns this side alone.
class FilePane : public QWidget {
  Q_OBJECT

 public:
  explicit FilePane(QWidget* parent = nullptr);
  ~FilePane() override;

  // Shows nothing before the first Refresh. Its user may look at all, and change it if `writable`.
  void Open(Wording wording, FileStore& files, FileOrder& order, std::string folder, bool writable);
  FileList& List();
  QPushButton& Checksums();

  // Reads the folder again. A failure is reported and leaves the list as it was.
  bool Refresh();
  // Reports a lost link, after which the other files of a selection need not be tried.
  bool CheckLink();

  const std::string& Folder() const { return folder_; }
  FileStore& Files() { return *store_; }
  bool IsWritable() const { return writable_; }
  bool Contains(const std::string& name) const;  // whatever its letter case
  std::vector<MYFILE> Selection() const;         // never the parent entry

 signals:
  void SelectionChanged();

 protected:
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  std::string CurrentName() const;  // the entry with the cursor
  void ShowFiles(const std::string& current);
  void UpdateButtons();
  bool Load(const std::string& folder, const std::string& current = {});
  void GoUp();
  void GoToTypedFolder();
  void OpenCurrent();
  void MakeFolder();
  void DeleteSelection();
  void ShowHexDump(const MYFILE& file);

  std::unique_ptr<::Ui::FilePane> ui_;
  Wording wording_;
  FileStore* store_ = nullptr;
  FileOrder* order_ = nullptr;
  std::string folder_;
  bool writable_ = false;
  std::vector<MYFILE> files_;  // as shown
};

}  // namespace qz
