// What the drivers for PSoC and Traveo controllers share: the device sections, the controls, and
// the checks of the silicon ID and of checksums. A PSoC image file holds the silicon ID and a
// checksum as well.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {

inline constexpr std::uint32_t kSiliconIdInFile = 0x90500002;

inline CommandRow VerifySiliconIdRow(Text caption, bool checked) {
  const CommandMemory siliconId{"devid", OneRange(kSiliconIdInFile, 0, 4)};
  return Row("VERIFY_DEVID", {{"// Verify Silicon ID"}, "verify -v read"}, siliconId,
             std::move(caption), checked);
}

inline const MemoryStep kReadChecksum{
    {kVolatileComment, kVolatileOut, "// Reads back checksum %s memory"}, "read -v chks"};

inline constexpr char kPsocEntryNotes[] =
    "reset: use the RESET line\npor: drive the PPS and RESET line to perform a power on reset\n"
    "hotplug: not use and not drive the RESET line";

// Without commands and answers. `settings` names the keys that tell the family.
inline DriverDefinition PsocDriver(StandardControls controls, const StructuredSettings& settings) {
  controls.entryModes = {"reset", "por", "hotplug"};

  DriverDefinition driver;
  driver.keys =
      StructuredKeys({"ID", "DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"}, settings.deviceId,
                     {"DevPAR_SWD_Freq_Entry", "DevPAR_SWD_Freq_Max", "DevPAR_SWD_Freq_Min",
                      "DevPAR_SWD_Freq_Def", "C_OSC_ID"});
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN};
  driver.accept = KeyIs("DrvOP_ID", {0x100});
  driver.controls =
      Join(MakeStandardControls(controls), {StructuredBitrate(Decimal("DevPAR_SWD_Freq_Def"))});
  driver.settings = MakeStructuredSettings(settings);
  return driver;
}

}  // namespace qz::driver
