// The memories of the E521.39, which one driver reaches over one-wire JTAG and another over LIN.
#pragma once

#include <string>
#include <vector>

#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

struct E52139Memories {
  E52139Memories() {
    // Not checked on a programmer: the host's own lines name the two configuration pages.
    ldt0.name = ldt1.name = nvm.name;
  }

  CommandMemory flash{"flash", Between("Mem0Start", "Mem0End")};
  CommandMemory nvm{"nvm", Between("Mem1Start", "Mem1End")};
  CommandMemory ldt0{"ldt0", OneRange(0x1200, 0x100)};
  CommandMemory ldt1{"ldt1", OneRange(0x1300, 0x100)};
};

inline std::vector<MemoryGroup> E52139Groups(const E52139Memories& memories) {
  return {GroupOf(memories.flash, "FLASH memory", "8"), GroupOf(memories.nvm, "NVM memory", "8"),
          GroupOf(memories.ldt0, "LDT0 memory: Bootloader Custom Config", "8"),
          GroupOf(memories.ldt1, "LDT1 memory: JTAG Customer Signature Config", "8")};
}

inline const std::vector<RequirementsLine> kE52139Requirements = {
    {"Device FLASH:       %08X-%08X", {"Mem0Start", "Mem0End"}},
    {"Device NVM:         %08X-%08X", {"Mem1Start", "Mem1End"}},
    {"Device LDT0:        00001200-000012FF"},
    {"Device LDT1:        00001300-000013FF"}};

inline std::vector<CommandRow> E52139FlashRows(const CommandMemory& flash,
                                               const char* readComment) {
  // clang-format off
  return {
      Row("ERASE_FLASH", {{}, "erase", NoSource}, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", {{}, "blankcheck", NoSource}, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", {{}, "program"}, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", {{"// Verifiy FLASH memory (readout method)"}, "verify -v read"}, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", {{readComment}, "read"}, flash, "Read FLASH memory"),
  };
  // clang-format on
}

// PROGRAM_NVM, VERIFY_NVM and READ_NVM, before them ERASE_NVM and BLANKCHECK_NVM if wanted.
// `read` is the word that the comment of reading begins with.
inline std::vector<CommandRow> E52139Rows(const CommandMemory& memory, const std::string& read,
                                          bool erase = true) {
  const std::string name = ToUpper(memory.word), shown = name + " memory";
  std::vector<CommandRow> rows;
  if (erase) {
    rows = {
        Row("ERASE_" + name, {{"// Erase " + shown}, "erase", NoSource}, memory, "Erase " + shown),
        Row("BLANKCHECK_" + name, {{"// Blank Check " + shown}, "blankcheck", NoSource}, memory,
            "Blank Check " + shown)};
  }
  return Join(
      rows,
      {Row("PROGRAM_" + name, {{"// Program " + shown}, "program"}, memory, "Program " + shown),
       Row("VERIFY_" + name, {{"// Verify " + shown + " (readout method)"}, "verify -v read"},
           memory, "Verify " + shown + " (Readout method)"),
       Row("READ_" + name, {{"// " + read + " " + shown}, "read"}, memory, "Read " + shown)});
}

}  // namespace qz::driver
