#include "app/tools/file_list.h"

#include <QHeaderView>
#include <QPainter>
#include <QScrollBar>
#include <QSet>
#include <algorithm>

#include "common/windows/icons.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"

namespace qz {
namespace {

constexpr int kNameLength = 44;  // of the longest name on the programmer

}  // namespace

FileList::FileList(QWidget* parent)
    : QTreeWidget(parent),
      file_(LoadIcon(":/app/file.svg")),
      folder_(LoadIcon(":/app/folder.svg")),
      parent_(LoadIcon(":/app/parent.svg")) {
  setRootIsDecorated(false);
  setItemsExpandable(false);
  setUniformRowHeights(true);
  setTextElideMode(Qt::ElideMiddle);  // numbers and extensions at the end tell files apart
  setMinimumSize(300, 200);
  setAllColumnsShowFocus(true);
  setSelectionMode(ExtendedSelection);
  setIconSize({16, 16});
  setHeaderLabels({"Name", "Size", "Date Modified"});
  // All times are equally long: in the middle they keep their distance from the sizes.
  headerItem()->setTextAlignment(1, Qt::AlignRight | Qt::AlignVCenter);
  headerItem()->setTextAlignment(2, Qt::AlignCenter);
  header()->setStretchLastSection(false);
  header()->setMinimumSectionSize(60);
  header()->setSectionsClickable(true);
  header()->setSortIndicatorShown(true);
  setColumnWidth(1, fontMetrics().horizontalAdvance("0000000 KB") + 12);
  setColumnWidth(2, fontMetrics().horizontalAdvance("0000/00/00 00:00:00") + 24);
}

// Names that differ in the middle must be told apart: for them the date moves out of sight, but not
// the size.
void FileList::FitNames() {
  const int longest =
      fontMetrics().horizontalAdvance(QString(kNameLength, QLatin1Char('n'))) + iconSize().width();
  const int besideSize = viewport()->width() - columnWidth(1);
  setColumnWidth(0, std::max(besideSize - columnWidth(2),
                             std::min({sizeHintForColumn(0), longest, besideSize})));
}

void FileList::resizeEvent(QResizeEvent* event) {
  QTreeWidget::resizeEvent(event);
  FitNames();
}

void FileList::SetPicture(const QString& icon, const QString& caption) {
  picture_ = LoadIcon(icon);
  caption_ = caption;
  viewport()->update();
}

void FileList::ShowFiles(const std::vector<MYFILE>& files, const FileOrder& order,
                         const QString& current) {
  QSet<QString> selected;
  for (const QTreeWidgetItem* item : selectedItems()) selected.insert(item->text(0));
  const int scrolled = verticalScrollBar()->value();
  const int row = current.isEmpty() ? 0 : currentIndex().row();

  QList<QTreeWidgetItem*> items;
  QTreeWidgetItem* cursor = nullptr;
  for (const MYFILE& file : files) {
    const QString name = ToQString(file.name);
    auto* item =
        new QTreeWidgetItem({name, ToQString(FileSizeText(file)), ToQString(FileTimeText(file))});
    item->setIcon(0, file.name == kParentEntry ? parent_ : file.folder ? folder_ : file_);
    item->setToolTip(0, name);
    item->setTextAlignment(1, Qt::AlignRight | Qt::AlignVCenter);
    item->setTextAlignment(2, Qt::AlignCenter);
    items.append(item);
    if (name == current) cursor = item;
  }
  const QSignalBlocker quiet(this);
  clear();
  addTopLevelItems(items);
  FitNames();
  for (QTreeWidgetItem* item : items) item->setSelected(selected.contains(item->text(0)));
  if (!cursor && !items.empty())  // gone: its place goes to the next one
    cursor = items[std::clamp(row, 0, static_cast<int>(items.size()) - 1)];
  if (cursor) setCurrentItem(cursor, 0, QItemSelectionModel::NoUpdate);
  verticalScrollBar()->setValue(scrolled);
  if (cursor) scrollToItem(cursor);

  header()->setSortIndicator(static_cast<int>(order.column),
                             order.descending ? Qt::DescendingOrder : Qt::AscendingOrder);
}

std::vector<std::size_t> FileList::SelectedRows() const {
  std::vector<std::size_t> rows;
  for (const QModelIndex& index : selectionModel()->selectedRows())
    rows.push_back(static_cast<std::size_t>(index.row()));
  std::ranges::sort(rows);
  return rows;
}

void FileList::paintEvent(QPaintEvent* event) {
  QTreeWidget::paintEvent(event);
  constexpr int kSide = 96, kMargin = 12;
  QPainter painter(viewport());
  painter.setOpacity(0.12);
  QRect place(0, 0, kSide, kSide);
  place.moveBottomRight(viewport()->rect().bottomRight() - QPoint(kMargin, kMargin + 18));
  const QTreeWidgetItem* last = topLevelItem(topLevelItemCount() - 1);
  if (last && visualItemRect(last).bottom() > place.top()) return;  // only where it is free
  picture_.paint(&painter, place);
  painter.setOpacity(0.3);
  painter.drawText(QRect(0, place.bottom(), viewport()->width() - kMargin, 18),
                   Qt::AlignRight | Qt::AlignVCenter, caption_);
}

void FileList::scrollContentsBy(int dx, int dy) {
  QTreeWidget::scrollContentsBy(dx, dy);
  viewport()->update();  // the picture stays in its place
}

}  // namespace qz
