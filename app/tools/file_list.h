#pragma once

#include <QIcon>
#include <QTreeWidget>

#include "app/core/files/file_order.h"

namespace qz {

// The files of one folder, on a faded picture of where they are.
class FileList : public QTreeWidget {
  Q_OBJECT

 public:
  explicit FileList(QWidget* parent = nullptr);

  void SetPicture(const QString& icon, const QString& caption);
  // Keeps the selection of entries that are still there; `current` gets the cursor.
  void ShowFiles(const std::vector<MYFILE>& files, const FileOrder& order,
                 const QString& current = {});
  std::vector<std::size_t> SelectedRows() const;  // from the top

 protected:
  void paintEvent(QPaintEvent* event) override;
  void scrollContentsBy(int dx, int dy) override;
  void resizeEvent(QResizeEvent* event) override;

 private:
  void FitNames();

  QIcon picture_;
  QString caption_;
  QIcon file_, folder_, parent_;
};

}  // namespace qz
