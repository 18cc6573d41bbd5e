#include "image/core/format_table.h"

#include "common/text.h"

namespace qz {

const FormatRow* FindFormat(std::string_view code) {
  for (const FormatRow& row : kFormatTable)
    if (EqualsIgnoreCase(row.code, code)) return &row;
  return nullptr;
}

std::string_view FormatCodeToDescription(std::string_view code) {
  const FormatRow* row = FindFormat(code);
  return row && row->described ? row->description : std::string_view();
}

std::string_view FormatDescriptionToCode(std::string_view description) {
  for (const FormatRow& row : kFormatTable)
    if (EqualsIgnoreCase(row.description, description)) return row.code;
  return {};
}

}  // namespace qz
