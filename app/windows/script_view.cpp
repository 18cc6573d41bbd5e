#include "app/windows/script_view.h"

#include <QAbstractTableModel>
#include <QHeaderView>
#include <algorithm>

#include "app/core/project/script_lines.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"

namespace qz {
namespace {

constexpr int kNumberColumn = 0;
constexpr int kTextColumn = 1;
constexpr std::size_t kLongestShown = 100'000;  // characters; a column cannot be much wider

struct LineKind {
  const char* start;
  QRgb light, dark;
};

// The first row whose start fits wins.
constexpr LineKind kKinds[] = {
    {"//", qRgb(0, 128, 0), qRgb(106, 190, 106)},
    {"/!", qRgb(160, 160, 160), qRgb(112, 120, 128)},
    {"#dev", qRgb(96, 96, 0), qRgb(204, 196, 110)},
    {"#conf", qRgb(128, 0, 128), qRgb(214, 142, 214)},
    {"#prog", qRgb(0, 0, 128), qRgb(130, 176, 255)},
    {"@", qRgb(128, 128, 128), qRgb(150, 158, 166)},
    {"", qRgb(0, 0, 0), qRgb(228, 232, 236)},
};

QColor LineColor(const std::string& line, bool dark) {
  const std::string_view text = WithoutIndent(line);
  const auto kind = std::find_if(std::begin(kKinds), std::end(kKinds),
                                 [&](const LineKind& row) { return text.starts_with(row.start); });
  return dark ? kind->dark : kind->light;
}

}  // namespace

class ScriptView::Model : public QAbstractTableModel {
 public:
  using QAbstractTableModel::QAbstractTableModel;

  const std::vector<std::string>& Lines() const { return lines_; }
  void SetLines(const std::vector<std::string>& lines) {
    beginResetModel();
    lines_ = lines;
    endResetModel();
  }

  int rowCount(const QModelIndex& parent) const override {
    return parent.isValid() ? 0 : static_cast<int>(lines_.size());
  }
  int columnCount(const QModelIndex&) const override { return 2; }

  QVariant data(const QModelIndex& index, int role) const override {
    const std::string& line = lines_[static_cast<std::size_t>(index.row())];
    const bool dark = CurrentTheme() == Theme::Dark;
    const bool number = index.column() == kNumberColumn;
    switch (role) {
      case Qt::DisplayRole:
        return number ? QString::number(index.row() + 1) : ToQString(line);
      case Qt::TextAlignmentRole:
        return QVariant((number ? Qt::AlignRight : Qt::AlignLeft) | Qt::AlignVCenter);
      case Qt::ForegroundRole:
        return number ? QColor(dark ? qRgb(110, 118, 126) : qRgb(160, 160, 160))
                      : LineColor(line, dark);
      case Qt::BackgroundRole:
        return number ? QColor(dark ? qRgb(36, 40, 45) : qRgb(240, 240, 240)) : QVariant();
      default:
        return {};
    }
  }

 private:
  std::vector<std::string> lines_;
};

ScriptView::ScriptView(QWidget* parent) : QTableView(parent), model_(new Model(this)) {
  setModel(model_);
  QFont font = FixedFont();
  font.setPixelSize(13);
  setFont(font);
  horizontalHeader()->hide();
  verticalHeader()->hide();
  verticalHeader()->setSectionResizeMode(QHeaderView::Fixed);
  verticalHeader()->setMinimumSectionSize(1);
  verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 2);
  setShowGrid(false);
  setWordWrap(false);
  setFrameShape(QFrame::NoFrame);
  setSelectionBehavior(QAbstractItemView::SelectRows);
  setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);
  setTabKeyNavigation(false);
}

void ScriptView::ShowLines(const std::vector<std::string>& lines) {
  if (lines == model_->Lines()) return;
  model_->SetLines(lines);
  // The font has one width for all characters: the longest line is the widest.
  std::size_t longest = 0;
  for (const auto& line : lines) longest = std::max(longest, line.size());
  const int character = fontMetrics().horizontalAdvance('0');
  const int digits = std::max(4, static_cast<int>(std::to_string(lines.size()).size()));
  setColumnWidth(kNumberColumn, (digits + 1) * character + 4);
  longest = std::min<std::size_t>(longest, kLongestShown);
  setColumnWidth(kTextColumn, static_cast<int>(longest + 2) * character);
}

}  // namespace qz
