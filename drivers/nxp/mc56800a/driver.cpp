// MC56F82xxx digital signal controllers and the MWCT wireless charging controllers made from them.
#include "drivers/nxp/mc56800.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return Mc56800Driver(
      {.flashControllerKey = "FTFx_BASE_ADDR",
       .resetDrives = {"opendrain", "pushpull"},
       .resetDriveDefault = "opendrain",
       .bitrateDefault = "4000000",
       .description = "Program flash memory\nThe memory contains a 16-byte configuration field "
                      "(0x0_0400) thatstores protection settings and security information",
       .checksumRow = Row("READ_FLASH_CRC",
                          {{"// Reads back Program memory (checksum method)", kVolatileOut},
                           "read -v crc",
                           ZeroSource},
                          Mc56800Flash(), "Read Program memory (crc method)")});
}

}  // namespace qz::driver
