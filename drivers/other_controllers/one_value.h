// Many controls of these controllers are known by their name and first value only.
#pragma once

#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

inline Control OneValue(const char* name, const char* value) {
  return {kCommunication, name, name, OneOf({value})};
}

}  // namespace qz::driver
