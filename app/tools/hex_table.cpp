#include "app/tools/hex_table.h"

#include <QHeaderView>
#include <QScrollBar>
#include <algorithm>

#include "app/core/files/hex_source.h"
#include "common/format.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"

namespace qz {
namespace {

constexpr char kByteNumbers[] = "00 01 02 03 04 05 06 07 08 09 0A 0B 0C 0D 0E 0F";

}  // namespace

HexTable::HexTable(QWidget* parent) : QTableWidget(parent) {
  setFont(FixedFont());
  horizontalHeader()->setFont(FixedFont());
  setEditTriggers(NoEditTriggers);
  setSelectionBehavior(SelectRows);
  setSelectionMode(SingleSelection);
  setTabKeyNavigation(false);
  setWordWrap(false);
  verticalHeader()->hide();
  verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 6);
  horizontalHeader()->setHighlightSections(false);
  horizontalHeader()->setSectionsClickable(false);
  horizontalHeader()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
  horizontalHeader()->setSectionResizeMode(QHeaderView::Fixed);
  horizontalHeader()->setStretchLastSection(true);
  setColumnCount(2);
  setHorizontalHeaderLabels({"Offset", kByteNumbers});
  setColumnWidth(0, fontMetrics().horizontalAdvance("00000000") + 24);
  setColumnWidth(1, fontMetrics().horizontalAdvance(kByteNumbers) + 24);
}

void HexTable::AddCharacters() {
  setColumnCount(3);
  setHorizontalHeaderItem(2, new QTableWidgetItem);
  setColumnWidth(2, fontMetrics().horizontalAdvance(QString(kHexRow, 'W')) + 16);
}

void HexTable::ShowBytes(std::uint32_t address, std::span<const std::uint8_t> bytes) {
  setRowCount(static_cast<int>((bytes.size() + kHexRow - 1) / kHexRow));
  for (int row = 0; row < rowCount(); ++row) {
    const auto line = bytes.first(std::min<std::size_t>(kHexRow, bytes.size()));
    const std::string texts[] = {Format("%08lX", address), HexBytesText(line),
                                 HexCharactersText(line)};
    for (int column = 0; column < columnCount(); ++column)
      setItem(row, column, new QTableWidgetItem(ToQString(texts[column])));
    address += kHexRow;
    bytes = bytes.subspan(line.size());
  }
}

int HexTable::SelectedRow() const {
  const QModelIndexList rows = selectionModel()->selectedRows();
  return rows.isEmpty() ? 0 : rows.front().row();
}

QSize HexTable::SizeForRows(int rows) const {
  const int border = 2 * frameWidth() + 2;
  return {horizontalHeader()->length() + border, horizontalHeader()->sizeHint().height() +
                                                     rows * verticalHeader()->defaultSectionSize() +
                                                     border};
}

}  // namespace qz
