// What the drivers for the Cortex-M controllers of smaller makers share: controls, steps, and the
// two forms of their device sections.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {

inline const MemoryStep kEraseThis{{"// Erase %s memory"}, "erase", NoSource};
inline const MemoryStep kVerifyReadout{{"// Verifies %s memory (read out method)"},
                                       "verify -v read"};

inline CommandRow ProtectRow(CommandLines step) {
  return {"PROTECT",
          0,
          "protect",
          "-",
          kEveryGroup,
          "flash",
          false,
          "Protect FLASH memory",
          {"// Protect Flash memory", std::move(step)}};
}

// The usual controls of the drivers with the clock output on SxL04.
inline StandardControls SwdControls(Choices clockDrive = kClockFour) {
  StandardControls controls = StructuredControls({"SWD"}, std::move(clockDrive));
  controls.clockDriveCaption = kSxL04Drive;
  controls.clockFrequencyCaption = kSxL04Frequency;
  return controls;
}

// A memory for the driver's answers, with the place of its data in the image.
inline MemoryGroup PlacedMemory(const char* name, int slot, const char* description) {
  return {.name = name,
          .runs = SlotRuns(slot),
          .description = description,
          .sourceAddress = HexText(SlotStart(slot))};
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

// The image file requirements of NXP's radio controllers, which take software updates too.
inline RequirementsText RequirementsWithSoftwareUpdate() {
  return {.ruleLength = 79,
          .slots = 4,
          .per = RequirementsText::Run,
          .slotFormat = "%16s:    h%08X-h%08X",
          .lines = {{" SOFTWARE_UPDATE:    h%08X-h%08X", {0x500000, 0x5FFFFF}}}};
}

}  // namespace qz::driver
