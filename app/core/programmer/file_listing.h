#pragma once

#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

namespace qz {

// A file or folder of the programmer, or of the PC.
struct MYFILE {
  std::string name = {};
  std::string path = {};
  bool folder = false;
  std::int64_t size = 0;
  std::time_t time = 0;  // 0: unknown

  bool operator==(const MYFILE&) const = default;
};

// The programmer's answer to "#fs -o dir" for `folder`. Lines that name no file are passed over.
std::vector<MYFILE> ParseFileListing(std::string_view answer, std::string_view folder);

}  // namespace qz
