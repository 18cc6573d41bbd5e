// What the drivers for MLX81xxx controllers share, whatever the interface.
#pragma once

#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// The host is told where a memory lies in the image as well.
inline MemoryGroup Mlx81Group(const CommandMemory& memory, Text description, Value source) {
  MemoryGroup group = GroupOf(memory, std::move(description));
  group.sourceAddress = HexText(std::move(source));
  return group;
}

// The flash memory is compared by a signature that the image has behind the memory's data.
inline CommandRow Mlx81VerifySignature(const char* caption, bool checked = false) {
  return Row("VERIFY_FLASH_CHKS", {{"// Verifies  memory (signature method)"}, "verify -v chks"},
             CommandMemory("flash", OneRange(0x10000, 2)), caption, checked);
}
inline CommandRow Mlx81ReadSignature(const char* caption) {
  return Row(
      "READ_FLASH_CHKS",
      {{kVolatileComment, kVolatileOut, "// Reads back signature (low and high)"}, "read -v chks"},
      CommandMemory("flash", OneRange(0, 4)), caption);
}
inline const std::vector<RequirementsLine> kMlx81SignatureRequirements = {
    {"Buffer Signature:   00010000-00010001"},
    {"Note: Use Melexis FLASH Signature calculation tool (mlxFlashSign.exe) to set the Buffer "
     "Signature bytes"},
    {"syntax: mlxFlashSign <hex file> 0x%04X 8Kx32 0 -mode=1", {"flash_start"}}};

}  // namespace qz::driver
