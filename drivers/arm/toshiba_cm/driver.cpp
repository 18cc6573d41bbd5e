// Toshiba TMPM38x controllers on SWD.
#include "drivers/arm/single_flash.h"

namespace qz::driver {
namespace {

// The flash memory as one run. Devices with less of it than the biggest have another 256 bytes
// where its flash ends.
std::vector<SectorRun> FlashRuns(const Device& device) {
  std::vector<SectorRun> runs = SlotTotal(0)(device);
  if (device["DrvOP_ID"] == 0x100 && !runs.empty() && runs.front().blockSize < 0x40000) {
    runs.push_back({1, 0x3FF00, 0x100});
  }
  return runs;
}

}  // namespace

DriverDefinition DefineDriver() {
  StandardControls controls = SwdControls();
  controls.entryNotes =
      "reset: use the RESET line\nhotplug: not use and not drive the RESET line\n"
      "por: drive the PPS and RESET lines to perform a power on reset";
  DriverDefinition driver = ClockedFlashDriver(controls);
  driver.keys.push_back({'K', {"PKC_Filename"}});
  driver.accept = KeyIs("DrvOP_ID", {0x100, 0x200});
  driver.answers.groups.front().runs = FlashRuns;
  return driver;
}

}  // namespace qz::driver
