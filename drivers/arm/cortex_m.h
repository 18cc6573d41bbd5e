// What the drivers for Cortex-M controllers on SWD share. A new driver begins with the first of
// these that fits, and adds what is its own:
//   FlashWithOptionsDriver   flash memory, option bytes and perhaps OTP memory
//   CortexMDriver            the usual steps for memories that it lists
//   DriverWithFiveMemories,
//   DriverWithMemoryCount    only the controls and the device sections, which come in two forms
#pragma once

#include <string>
#include <utility>
#include <vector>

#include "common/text.h"
#include "drivers/arm/clock_settings.h"
#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {

// The usual controls of the drivers with the clock output on SxL04.
inline StandardControls SwdControls(Choices clockDrive = kClockFour) {
  StandardControls controls = StructuredControls({"SWD"}, std::move(clockDrive));
  controls.clockDriveCaption = kSxL04Drive;
  controls.clockFrequencyCaption = kSxL04Frequency;
  return controls;
}

inline std::vector<Control> SwdControlsWithBitrate(const StandardControls& controls) {
  return Join(MakeStandardControls(controls), {StructuredBitrate()});
}

// Sections that count their memories and name the core by a number. `settings` says whether they
// also have the address of the device's identification word, and time-outs for erasing.
inline DriverDefinition DriverWithMemoryCount(StructuredSettings settings = {},
                                              const StandardControls& controls = SwdControls()) {
  settings.parameters = Join(settings.parameters, {"DevPAR_CPU_ID", "DevPAR_FAMILY_ID"});

  DriverDefinition driver;
  driver.keys =
      Join(StructuredKeys({"ID", "DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"}, settings.deviceId),
           {{'L', {"DevPAR_CPU_ID", "DevPAR_FAMILY_ID"}}});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN, .eraseTimeout = settings.eraseTimeout};
  driver.controls = SwdControlsWithBitrate(controls);
  driver.settings = MakeStructuredSettings(settings);
  driver.answers.names = SlotNames(4);
  return driver;
}
inline StructuredSettings NewerSections() {
  return {.deviceId = kDeviceIdsWithAddress, .eraseTimeout = true};
}

// Sections that always have five memories, the last one being the RAM.
inline DriverDefinition DriverWithFiveMemories(
    const StructuredSettings& settings = {.deviceId = kDeviceIdsWithAddress,
                                          .technologies = 4,
                                          .targets = 5,
                                          .eraseTimeout = true},
    const StandardControls& controls = SwdControls()) {
  DriverDefinition driver;
  driver.keys = StructuredKeys({"DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"}, settings.deviceId);
  driver.memories = {
      .slots = MemoryKeys::EverySlot, .eraseTimeout = settings.eraseTimeout, .slotCapacity = 5};
  driver.controls = SwdControlsWithBitrate(controls);
  driver.settings = MakeStructuredSettings(settings);
  driver.answers.names = SlotNames(4);
  return driver;
}

// Steps that some drivers word differently, as their projects always had it: "Erase" for "Erases",
// a missing letter.
inline const MemoryStep kEraseThis{{"// Erase %s memory"}, "erase", NoSource};
inline const MemoryStep kVerifyReadout{{"// Verifies %s memory (read out method)"},
                                       "verify -v read"};
inline const MemoryStep kReadChecksum{
    {kVolatileComment, kVolatileOut, "// Reads back %s memory (cheksum method)"}, "read -v chks"};

// Whether a slot holds a memory, its name in any letters.
inline Condition HasInSlot(std::size_t slot, const char* name) {
  return [=](const Device& device) { return EqualsIgnoreCase(device.Slot(slot).name, name); };
}

// A memory for the driver's answers, with the place of its data in the image.
inline MemoryGroup PlacedMemory(const char* name, int slot, const char* description) {
  return {.name = name,
          .runs = SlotRuns(slot),
          .description = description,
          .sourceAddress = HexText(SlotStart(slot))};
}

// The image file requirements of NXP's radio controllers, which take software updates too.
inline RequirementsText RequirementsWithSoftwareUpdate() {
  return {.ruleLength = 79,
          .slots = 4,
          .per = RequirementsText::Run,
          .slotFormat = "%16s:    h%08X-h%08X",
          .lines = {{" SOFTWARE_UPDATE:    h%08X-h%08X", {0x500000, 0x5FFFFF}}}};
}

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
                                      const StandardControls& standard = SwdControls(kClockSix)) {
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

// For STM32H5 and GD32 controllers. The command table depends on the OTP memory.
inline DriverDefinition FlashWithOptionsDriver() {
  enum Slot { kFlash, kOption, kOtp };
  DriverDefinition driver =
      CortexMDriver({.eraseTimeout = true},
                    {{"FLASH", "flash", kFlash, "FLASH memory"},
                     {"OPT", "option", kOption, "OPTION memory", "Option Bytes memory"},
                     {"OTP", "otp", kOtp, "OTP memory"}},
                    ClockControls());
  driver.answers.groups.push_back({.name = "data", .description = "Data memory"});
  return driver;
}
inline const Condition kHasOtp = HasInSlot(2, "OTP");

}  // namespace qz::driver
