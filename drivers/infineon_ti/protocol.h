// Infineon's controllers are programmed on JTAG or on one other interface. The protocol controls
// only have the other one so far: the name of the one on JTAG is not known.
#pragma once

#include <string>

#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

// The protocol control has this value, in just these letters.
inline Condition ProtocolIs(std::string protocol) {
  return [protocol = std::move(protocol)](const Device& device) {
    return device.Conf("protocol") == protocol;
  };
}

}  // namespace qz::driver
