#pragma once

#include <QTableWidget>
#include <cstdint>
#include <span>

namespace qz {

// A hex dump: an address and 16 bytes in each row, and the characters when there is a column for
// them.
class HexTable : public QTableWidget {
  Q_OBJECT

 public:
  explicit HexTable(QWidget* parent = nullptr);

  void AddCharacters();
  void ShowBytes(std::uint32_t address, std::span<const std::uint8_t> bytes);
  int SelectedRow() const;  // the first one without a selection

  QSize SizeForRows(int rows) const;  // of the whole table
};

}  // namespace qz
