// XDPL821x lighting controllers on their UART, behind an interface that sets their voltages: the
// configuration in their one-time programmable memory.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'B', {"FamilyCode"}},
                 {'L', {"OTP_START", "OTP_END", "VddMin", "VddMax", "VddDef"}}};
  driver.accept = Ascending({{"OTP_START", "OTP_END"}});

  driver.groups = {{kCommunication}};
  driver.controls = {
      {kCommunication, "protocol", "Communication protocol", OneOf({"UART"})},
      BitrateList({"57600", "38400", "28800", "19200", "9600"}, {}, "Bitrate (bps)")};

  const CommandMemory otp{"otp", Between("OTP_START", "OTP_END")}, checksum{"otp", OneRange(0, 2)};
  // clang-format off
  driver.commands = {
      PowerOnRow("otp", true),
      ConnectRow("otp"),
      Row("BLANKCHECK_OTP", {{"// Blank Check OTP configurations"}, "blankcheck", NoSource}, otp, "Blank Check OTP parameters", true),
      Row("PROGRAM_OTP", {{"// Program OTP configurations"}, "program"}, otp, "Program OTP parameters", true),
      Row("VERIFY_R_OTP", {{"// Verify OTP configurations (readout method)"}, "verify -v read"}, otp, "Verify OTP parameters (readout method)", true),
      Row("VERIFY_CRC_OTP", {{"// Verify OTP configurations (CRC method)"}, "verify -v crc"}, otp, "Verify OTP parameters (CRC method)", true),
      Row("READ_OTP", {{"// Read OTP configurations"}, "read", ZeroSource}, otp, "Read OTP parameters"),
      Row("READ_OTP_CRC", {{kVolatileComment, kVolatileOut, "// Reads back CRC and patchable free registers"}, "read -v crc"}, checksum, "Read CRC and patchable free registers"),
  };
  // clang-format on

  driver.settings = {{"dev0", {Hex8({"FamilyCode", "OTP_START", "OTP_END"})}}};
  driver.answers = {.groups = {GroupInImage(otp, "One Time Programmable Memory (OTP)", "16")},
                    .runEnd = ";",
                    .anyNameHasBitSize = true};
  driver.requirements.build = [](const Device&) {
    return "\n** Input file **\r\n"
           "For OTP configuration programming, an .ahex file is needed.\r\n"
           "The configuration can be saved as a paramter file in .ahex format\r\n"
           "with .dp Vision using the menu option “File->Save ahex”.\r\n"
           "This is an example of a parameter file in .ahex format:\r\n"
           "  008106:4F97\r\n"
           "  008107:0A8A\r\n"
           "  ...\r\n"
           "  00815E:0000\r\n"
           "  00815F:C780\r\n"
           "\r\n";
  };
  return driver;
}

}  // namespace qz::driver
