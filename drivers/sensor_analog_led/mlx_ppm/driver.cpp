// MLX81xxx controllers through a PPM adapter.
#include "drivers/framework/driver_definition.h"
#include "drivers/sensor_analog_led/mlx81.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"flash_start", "flash_length"}},
                 {'W', {"flash_page"}},
                 {'B', {"flash_sector", "flash_write_partial"}},
                 {'L', {"eeprom_start", "eeprom_length", "eeprom_writeable"}},
                 {'W', {"eeprom_page"}},
                 {'B', {"eeprom_write_partial"}},
                 {'S', {"loader_prog_keys"}},
                 {'L', {"project_ids_min", "project_ids_max"}},
                 {'B', {"FamilyID", "protection_key_length"}},
                 {'W', {"protection_key_start"}}};

  // The controls of "Target I/O" aren't shown, but a project can set them.
  driver.groups = {{kPowerSupply}, {kCommunication}};
  driver.controls = Join(
      MakeStandardControls({.resetDrive = false,
                            .clockMin = 100000,
                            .ppsMin = "VddMin",
                            .ppsMax = "VddMax",
                            .protocols = {"PPM"},
                            .entryModes = {"POPI", "LIN"},
                            .emptySelectsFirst = true}),
      {{kCommunication, "lin_nad", "LIN node address", Range(1, 127), "h01"},
       {kCommunication, "broadcast", "Broadcast", OneOfOrFirst({"disable", "enable"})},
       BitrateBy(OneOfOrFirst({"300000", "250000", "200000", "150000", "100000", "50000", "25000"}),
                 "200000", "Baudrate (bps)")});
  Find(driver.controls, "pps_uptime").caption = "Power up time (us)";

  const CommandMemory flash{"flash", OneRange("flash_start", "flash_length")},
      eeprom{"eeprom", OneRange("eeprom_start", "eeprom_writeable")},
      flashChecksum{"flash", OneRange(0, 4)}, eepromChecksum{"eeprom", OneRange(4, 0, 4)};
  const MemoryStep verify{{"// Verifies  memory (CRC method)"}, "verify -v crc"},
      read{{kVolatileComment, kVolatileOut, "// Reads back CRC"}, "read -v crc"};
  // clang-format off
  driver.commands = {
      ConnectRow("flash"),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_CHKS", verify, flash, "Verify FLASH memory (CRC method)", true),
      Row("READ_FLASH_CHKS", read, flashChecksum, "Read FLASH memory (CRC method)"),
      Row("PROGRAM_EE", {{"// Programs EEPROM memory"}, "program"}, eeprom, "Program EEPROM memory", true),
      Row("VERIFY_EE_CHKS", verify, eeprom, "Verify EEPROM memory (CRC method) - if available"),
      Row("READ_EE_CHKS", read, eepromChecksum, "Read EEPROM memory (CRC method) - if available"),
  };
  // clang-format on

  driver.settings = {
      {"flash",
       {Bytes(4, {"flash_start", "flash_length"}), Bytes(2, {"flash_page"}),
        Bytes(1, {"flash_sector", "flash_write_partial"})}},
      {"eeprom",
       {Bytes(4, {"eeprom_start", "eeprom_length", "eeprom_writeable"}), Bytes(2, {"eeprom_page"}),
        Bytes(1, {"eeprom_write_partial"})}},
      {"keys", {Stored("loader_prog_keys")}},
      {"dev0",
       {Bytes(4, {"project_ids_min"}), Bytes(1, {"FamilyID", "protection_key_length"}),
        Bytes(2, {"protection_key_start"}), Bytes(4, {"project_ids_max"})}}};
  driver.answers = {.groups = {Mlx81Group(flash, "FLASH memory", "flash_start"),
                               Mlx81Group(eeprom, "EEPROM memory", "eeprom_start")},
                    .runEnd = ";"};
  return driver;
}

}  // namespace qz::driver
