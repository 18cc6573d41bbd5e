// The GW7120 on its two-wire debug interface: a flash memory, and an internal user memory (IUM)
// whose first page holds the factory's calibration.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate", "MemoryStartAddr", "MemorySize", "MemoryPageSize"}},
                 {'W', {"DevId", "iFamily"}}};
  driver.accept = Ascending({{"MemoryStartAddr", "MemorySize"}});

  driver.controls = Join(MakeStandardControls({.resetDownTime = "50000",
                                               .resetDrives = {"opendrain", "pushpull"},
                                               .resetDriveDefault = "opendrain",
                                               .clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = kSxL04Frequency,
                                               .clockMin = 100000,
                                               .clockDefault = "100000",
                                               .ppsDefault = "12000",
                                               .protocols = {"OCD"}}),
                         {BitrateList({"400000", "200000", "100000", "50000"}, {}, "Bitrate (Hz)")},
                         I2cPullUps());
  MoveAfter(driver.controls, "rstio_drive", "vddio");
  Find(driver.controls, "rstdw_time").rule = Range(50000, 50000);

  const CommandMemory flash{"flash", OneRange("MemoryStartAddr", [](const Device& device) {
                              return device["MemorySize"] - device["MemoryStartAddr"];
                            })};
  const CommandMemory ium{"ium", OneRange(0x100000, 0, 0x200)},
      userPages{"ium", OneRange(0x100080, 0x80, 0x180)};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_FLASH", {{}, "erase", NoSource}, flash, "Erase Flash memory", true),
      Row("BLANKCHECK_FLASH", {{"// Blank Check Flash memory"}, "blankcheck", NoSource}, flash, "Blank check Flash memory", true),
      Row("PROGRAM_FLASH", {{}, "program"}, flash, "Program Flash memory", true),
      Row("VERIFY_FLASH_READ", {{}, "verify -v read"}, flash, "Verify Flash memory (readout method)", true),
      Row("READ_FLASH", {{}, "read"}, flash, "Read Flash memory"),
      Row("READ_FLASH_CHKS", {{kVolatileComment, kVolatileOut, "// Read Flash memory (checksum method)"}, "read -v chks"}, flash, "Read Flash memory (checksum method)"),
      Row("ERASE_IUM", {{}, "erase", NoSource}, userPages, "Erase IUM memory"),
      Row("BLANKCHECK_IUM", {{"// Blank Check IUM memory"}, "blankcheck", NoSource}, userPages, "Blank check IUM memory"),
      Row("PROGRAM_IUM", {{}, "program"}, userPages, "Program IUM memory"),
      Row("VERIFY_IUM_READ", {{}, "verify -v read"}, userPages, "Verify IUM memory (readout method)"),
      Row("READ_IUM", {{}, "read"}, ium, "Read IUM memory"),
  };
  // clang-format on
  // Lines that the host writes would include the calibration, and erase it.
  for (const char* row : {"ERASE_IUM", "BLANKCHECK_IUM", "PROGRAM_IUM", "VERIFY_IUM_READ"}) {
    Find(driver.commands, row).hostWrites = 0;
  }

  driver.settings = {{"map",
                      {Bytes(4, {"MemoryStartAddr", "MemorySize", "MemoryPageSize"}),
                       Bytes(2, {"DevId", "iFamily"})}}};
  driver.answers = {
      .groups = {{.name = "flash",
                  .runs = OneRun("MemoryStartAddr", "MemorySize"),
                  .description = "Flash memory",
                  .sourceAddress = HexText("MemoryStartAddr"),
                  .bitSize = "8",
                  .checksum = "1 1 h00"},
                 GroupOf(ium,
                         "Internal User Memory\nFirst page (128 bytes) is reserved for factory "
                         "calibration data and it is not modified by the programmer.",
                         "8")},
      .runEnd = ";",
      .otherChecksum = "0 0 hFF"};
  driver.answers.groups[1].sourceAddress = "h100000";
  return driver;
}

}  // namespace qz::driver
