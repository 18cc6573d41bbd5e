// TLD7xxx LED drivers behind an adapter for their differential bus.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'B', {"OTP_StartAddr", "OTP_Size"}}};

  driver.groups = {{kCommunication}};
  driver.controls = {{kCommunication, "protocol", "Communication protocol", OneOfOrFirst({"HSLI"})},
                     BitrateBy(OneOfOrFirst({"500000", "230400"}), "230400", "Baudrate (bps)"),
                     {kCommunication, "device_addr", "Device Address", Range(1, 31), "1"}};

  const CommandMemory otp{"otp", OneRange(0, "OTP_StartAddr", "OTP_Size")};
  // clang-format off
  driver.commands = {
      {"EMULATE_OTP", 0, "emulate", "-", kProgramGroup, "otp", false, "Emulate OTP memory", On({{"// Emulates OTP memory"}, "emulate"}, otp)},
      Row("PROGRAM_OTP", {{"// Programs OTP memory"}, "program"}, otp, "Program OTP memory", true),
      Row("VERIFY_OTP_READ", {{"// Verifies OTP memory (readout method)"}, "verify -v read"}, otp, "Verify OTP memory (readout method)", true),
      Row("READ_OTP", {{"// Reads back OTP memory"}, "read"}, otp, "Read OTP memory"),
      {"TEST", 0, "test", "-", kEveryGroup, "otp", false, "Test OTP", {"// Test", Command("test")}},
  };
  // clang-format on

  driver.settings = {{"map", {Bytes(1, {"OTP_StartAddr", "OTP_Size"})}}};
  driver.answers = {.groups = {GroupInImage(otp, {}, "16")}, .runEnd = ";", .anyNameHasRuns = true};
  driver.signals.startsEmpty = true;
  return driver;
}

}  // namespace qz::driver
