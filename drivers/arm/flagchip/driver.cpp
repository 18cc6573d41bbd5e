// Flagchip FC4150 automotive controllers on SWD.
#include "drivers/arm/program_and_data_flash.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = ProgramAndDataFlashDriver("crc");
  const CommandMemory nvr{"nvr", 2};
  driver.commands =
      Join(driver.commands,
           {Row("ERASE_NVR", kErase, nvr, "Erase NVR memory"),
            Row("BLANKCHECK_NVR", kBlankCheck, nvr, "Blank Check NVR memory"),
            Row("PROGRAM_NVR", kProgram, nvr, "Program NVR memory"),
            Row("VERIFY_NVR_READ", kVerify, nvr, "Verify NVR memory (readout method)"),
            Row("READ_NVR", kRead, nvr, "Read NVR memory"),
            RunRow("flash", {"// Target connection and communication test", Command("run")})});
  driver.answers.groups.push_back(PlacedMemory("nvr", 2, "NVR memory"));
  return driver;
}

}  // namespace qz::driver
