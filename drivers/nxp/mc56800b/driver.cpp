// MWCT1011B wireless charging controllers.
#include "drivers/nxp/mc56800.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver = Mc56800Driver(
      {.flashControllerKey = "FTFL_BASE_ADDR",
       .resetDrives = {"pushpull", "opendrain"},
       .resetDriveDefault = "pushpull",
       .bitrateDefault = Decimal("MaxBitrate"),
       .description = "Program flash memory\nThe memory contains a 16-byte configuration field "
                      "(0x0_0400) that stores protection settings and security information",
       .checksumRow =
           Row("READ_FLASH_CHKS",
               {{kVolatileComment, kVolatileOut, "// Reads back Program memory (checksum method)"},
                "read -v chks",
                ZeroSource},
               Mc56800Flash(), "Read Program memory (checksum method)")});
  driver.requirements = {
      .lines = {{"Device Memory:             %08X-%08X",
                 {"PROGRAM_FLASH_START", "PROGRAM_FLASH_END"}},
                {""},
                {"** Input format file **"},
                {"For source file format use the Motorola S-Rec16 with 16 bits data word"}},
      .lastLineEnds = false};
  return driver;
}

}  // namespace qz::driver
