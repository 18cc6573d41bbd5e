// The device database that every driver carries: INI text with lines ended by CR LF.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "drivers/framework/driver_profile.h"

namespace qz::driver {

class DeviceDatabase {
 public:
  // The text must outlive the object.
  DeviceDatabase(std::string_view text, Reader reader);
  virtual ~DeviceDatabase() = default;

  static constexpr char kMayBeMissing = 0;
  // The value of a key, "" when section, key or value is missing. Names compare ignoring case; of
  // several sections of one name only the first counts. A leading "$" is answered as "H". `type`
  // (see Keys) tells driver_check what the value must look like, and that there must be one.
  virtual std::string Read(std::string_view section, std::string_view key,
                           char type = kMayBeMissing) const;

 private:
  std::string_view NextLine(std::size_t& position) const;

  std::string_view text_;
  std::size_t lineLimit_;
  std::unordered_map<std::string, std::size_t> sections_;  // lower-case name: where its keys start
};

// A number of the database: hexadecimal after "$", "H" or "h", else decimal. Reading stops at the
// first other character, so "-" and "h-" are 0 and "0x10" is 0.
std::uint32_t DatabaseNumber(std::string_view text);

// "h12,$34,56" gives the bytes 12, 34 and 38 (hexadecimal).
std::vector<std::uint8_t> DatabaseBytes(std::string_view text);

}  // namespace qz::driver
