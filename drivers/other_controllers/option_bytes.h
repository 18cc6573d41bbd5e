// The option bytes of the ST7 and STM8 controllers.
#pragma once

#include <vector>

#include "drivers/framework/commands.h"

namespace qz::driver {

inline std::vector<CommandRow> OptionByteRows(const CommandMemory& memory) {
  return {Row("PROGRAM_OPB", kProgram, memory, "Program option bytes"),
          Row("VERIFY_OPB", kVerify, memory, "Verify option bytes"),
          Row("READ_OPB", kRead, memory, "Read option bytes")};
}

}  // namespace qz::driver
