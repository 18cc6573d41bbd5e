// The DAC539G2 converter on I2C: its registers, and its SRAM. An image file holds the SRAM at h100.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}},
                 {'B',
                  {"RegStartAddr", "RegEndAddr", "SRAMStartAddr", "SRAMEndAddr", "DevId",
                   "ControlCode", "iFamily"}}};
  driver.accept = Ascending({{"RegStartAddr", "RegEndAddr"}, {"SRAMStartAddr", "SRAMEndAddr"}});

  driver.controls = Join(
      MakeI2cControls({.clockDriveCaption = kSxL04Drive, .clockFrequencyCaption = kSxL04Frequency},
                      {"1000000", "400000", "100000", "50000", "10000"}, "100000"),
      {{kCommunication, "A0_pin", "A0 PIN Address", OneOf({"AGND", "VDD", "SDA", "SCL"}), "VDD"}});

  const Value sramSource{"SRAMStartAddr", 0x100};
  const CommandMemory registers{"reg", Between("RegStartAddr", "RegEndAddr")};
  CommandMemory sram{"sram",
                     OneRange(sramSource, "SRAMStartAddr", Length("SRAMStartAddr", "SRAMEndAddr"))};
  sram.name = registers.name;  // not checked on a programmer: the host's own lines say "sram"
  const MemoryStep program{{}, "program"}, verify{{}, "verify -v read"}, read{{}, "read"};
  driver.commands = {
      PowerOnRow("reg"),
      ConnectRow("reg"),
      Row("PROGRAM_SRAM", program, sram, "Program SRAM area", true),
      Row("VERIFY_SRAM_READ", verify, sram, "Verify SRAM area (readout method)", true),
      Row("PROGRAM_REG", program, registers, "Program register area", true),
      Row("VERIFY_REG_READ", verify, registers, "Verify register area (readout method)", true),
      Row("READ_SRAM", read, sram, "Read SRAM area"),
      Row("READ_REG", read, registers, "Read register area"),
  };

  driver.settings = {{"map",
                      {Bytes(1, {"RegStartAddr", "RegEndAddr", "SRAMStartAddr", "SRAMEndAddr",
                                 "DevId", "ControlCode", "iFamily", 0})}}};  // the last is reserved
  driver.answers = {.groups = {GroupInImage(registers, "Register area (I2C/SPI address)", "16"),
                               GroupInImage(sram, "SRAM area (SRAM address)", "16")},
                    .runEnd = ";",
                    .anyNameHasBitSize = true};
  return driver;
}

}  // namespace qz::driver
