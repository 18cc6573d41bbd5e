// printf texts with std::string arguments. "%lX" and "%ld" print an argument of its own width:
// pass std::uint32_t for a hexadecimal number, never a negative or wider one.
#pragma once

#include <fmt/printf.h>

#include <string>

namespace qz {

template <typename... Arguments>
std::string Format(const char* text, const Arguments&... arguments) {
  return fmt::sprintf(text, arguments...);
}

}  // namespace qz
