// Runs a source file's text or bytes through the reader of a format, as a recipe does.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "image/core/image_context.h"

namespace qz {

struct LoadResult {
  bool ok = false;
  std::string error;  // as reported
  std::string place;  // file name and line, without the folder
  // Start address and bytes of each run, in address order. A run that starts where an earlier one
  // did follows it.
  std::multimap<std::uint32_t, std::string> runs;
  std::uint32_t first = 0, last = 0;  // natural range
};

LoadResult Load(std::string_view formatCode, std::string_view contents);

// Bytes from hexadecimal digits; blanks between them are fine: "01 02 ff".
std::string Hex(std::string_view digits);

}  // namespace qz
