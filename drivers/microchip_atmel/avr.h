// What the drivers for AVR controllers share.
#pragma once

#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

// The flash counts words, the image bytes.
inline Value Twice(Value words) {
  return [words = std::move(words)](const Device& device) { return 2 * words(device); };
}

}  // namespace qz::driver
