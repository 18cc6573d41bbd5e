// One row per format code. It drives the load, the names of the formats, the list in the "Add
// source file" dialog, its open-file filter and its help text.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

#include "image/core/source_file.h"

namespace qz {

struct FormatRow {
  std::string_view code;
  std::string_view description;
  bool (*reader)(SourceFile&) = nullptr;  // none: an output format only
  std::string_view filter{};              // label|pattern|...||
  std::string_view help{};
  bool offered = true;            // in the dialog's list, which has the order of the table
  bool described = true;          // FormatCodeToDescription knows the code
  std::uint64_t maximumData = 0;  // bytes that a file may give; 0: no limit
};

extern const std::span<const FormatRow> kFormatTable;

// Ignoring letter case; nullptr when there is no such row.
const FormatRow* FindFormat(std::string_view code);

// Both ignore letter case and give the empty text for what they don't know.
std::string_view FormatCodeToDescription(std::string_view code);
std::string_view FormatDescriptionToCode(std::string_view description);

}  // namespace qz
