// SMA73x acceleration sensors behind an adapter for their PSI5 bus. The customer programs a part of
// their one-time programmable memory.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"OTP_Start", "OTP_End", "Customer_OTP_Start", "Customer_OTP_End"}},
                 {'B', {"Dev_Id"}}};
  driver.accept = Ascending({{"OTP_Start", "OTP_End"}, {"Customer_OTP_Start", "Customer_OTP_End"}});

  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .clockMin = 100000,
                                               .ppsDefault = "12000",
                                               .protocols = {"psi5"}}),
                         {BitrateList({"189000"})});

  const CommandMemory otp{"otp", Between("OTP_Start", "OTP_End")},
      customer{"otp", Between("Customer_OTP_Start", "Customer_OTP_End")};
  // clang-format off
  driver.commands = {
      PowerOnRow("otp", true),
      ConnectRow("otp"),
      Row("BLANKCHECK_OTP", {{}, "blankcheck", NoSource}, customer, "Blank Check OTP memory", true),
      Row("PROGRAM_OTP", {{"// Programs OTP memory"}, "program"}, customer, "Program OTP memory", true),
      Row("VERIFY_OTP_READ", {{"// Verifies OTP memory (readout method)"}, "verify -v read"}, customer, "Verify OTP memory (readout method)", true),
      Row("READ_OTP", {{"// Reads back FLASH memory (readout method)"}, "read"}, otp, "Read OTP memory (readout method)"),
      Row("READ_OTP_CHKS", {{kVolatileComment, kVolatileOut, "// Reads back FLASH memory (checksum method)"}, "read -v chks"}, customer, "Read OTP memory (checksum method)"),
  };
  // clang-format on

  driver.settings = {{"mem0",
                      {Bytes(4, {"OTP_Start", "OTP_End", "Customer_OTP_Start", "Customer_OTP_End"}),
                       Bytes(1, {"Dev_Id"})}}};
  driver.answers = {.groups = {GroupOf(customer)}, .runEnd = ";", .commandLines = false};
  driver.requirements.lines = {{"Device OTP Customer Area(8-bit addr):              %08X-%08X",
                                {"Customer_OTP_Start", "Customer_OTP_End"}}};
  return driver;
}

}  // namespace qz::driver
