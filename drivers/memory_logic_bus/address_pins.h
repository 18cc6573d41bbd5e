// I2C devices whose address pins the programmer can drive.
#pragma once

#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// "address_drive" and "chip_address".
inline std::vector<Control> AddressPins(const char* driveCaption, const char* valueCaption) {
  return {{kCommunication, "address_drive", driveCaption, OneOf({"tristate", "output"})},
          {kCommunication, "chip_address", valueCaption,
           OneOf({"b000", "b001", "b010", "b011", "b100", "b101", "b110", "b111"}), "b000"}};
}

}  // namespace qz::driver
