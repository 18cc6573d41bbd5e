// What the drivers for Cortex-M controllers with five memory slots share. The last slot is the RAM,
// where the programming kernel works; it is no memory that a user programs.
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "common/text.h"
#include "drivers/arm/swd_drivers.h"

namespace qz::driver {

inline StandardControls CortexMControls() {
  return SwdControls(kClockSix);
}

// Whether a slot holds a memory, its name in any letters.
inline Condition HasInSlot(std::size_t slot, const char* name) {
  return [=](const Device& device) { return EqualsIgnoreCase(device.Slot(slot).name, name); };
}

// The programmers' projects have always had this comment with its missing letter.
inline const MemoryStep kReadChecksum{
    {kVolatileComment, kVolatileOut, "// Reads back %s memory (cheksum method)"}, "read -v chks"};

// A memory that the user programs: {"OPT", "option", kOption, "OPTION memory"}.
struct SlotMemory {
  std::string tag;  // in the names of its command rows: ERASE_OPT, BLANKCHECK_OPT ...
  const char* word;
  std::size_t slot;
  std::string noun;                // in their captions
  std::string description = noun;  // for the host
};

// Everything that can be done to a memory. The command tables pick what a device can do.
inline std::vector<CommandRow> MemoryRows(const SlotMemory& memory) {
  const auto& [tag, word, slot, noun, description] = memory;
  const CommandMemory target{word, slot};
  return {Row("ERASE_" + tag, kErase, target, "Erase " + noun),
          Row("BLANKCHECK_" + tag, kBlankCheck, target, "Blank Check " + noun),
          Row("PROGRAM_" + tag, kProgram, target, "Program " + noun),
          Row("VERIFY_" + tag + "_READ", kVerify, target, "Verify " + noun + " (readout method)"),
          Row("VERIFY_" + tag + "_CHKS", kVerifyChecksum, target,
              "Verify " + noun + " (checksum method)"),
          Row("READ_" + tag, kRead, target, "Read " + noun),
          Row("READ_" + tag + "_CRC", kReadCrc, target, "Read " + noun + " (crc method)")};
}

// A driver that still needs its command tables. Its own controls stand between "bitrate" and
// "skip_erase_if_blank".
inline DriverDefinition CortexMDriver(const StructuredSettings& settings,
                                      const std::vector<SlotMemory>& memories,
                                      const std::vector<Control>& ownControls,
                                      const StandardControls& standard = CortexMControls()) {
  DriverDefinition driver = DriverWithFiveMemories(settings, standard);
  driver.groups.push_back({"Advanced"});
  driver.controls = Join(driver.controls, ownControls);
  driver.controls.push_back(SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"})));

  driver.commands = {
      PowerOnRow("flash"), ConnectRow("flash"), ConnectTestRow("flash"), EraseAllRow("flash"),
      RunRow("flash", {"// Target connection and communication test", Command("run")})};
  for (const SlotMemory& memory : memories) {
    driver.commands = Join(driver.commands, MemoryRows(memory));
    driver.answers.groups.push_back({memory.word, SlotRuns(memory.slot), memory.description});
  }
  return driver;
}

}  // namespace qz::driver
