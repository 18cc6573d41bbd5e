#pragma once

#include <string>

namespace qz {

// A device as the catalogue names it.
struct Target {
  std::string manufacturer;
  std::string device;
  std::string driver;  // name of the driver library, without extension

  bool IsSet() const { return !manufacturer.empty() && !device.empty() && !driver.empty(); }
  bool operator==(const Target&) const = default;
};

}  // namespace qz
