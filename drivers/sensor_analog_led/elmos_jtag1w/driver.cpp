// E521 controllers on one-wire JTAG: the E521.36 with one-time programmable program memory, the
// E521.39 with flash memory.
#include "drivers/framework/driver_definition.h"
#include "drivers/sensor_analog_led/elmos_e521_39.h"
#include "drivers/sensor_analog_led/elmos_signature.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  const std::vector<Value> signature{"Signature0", "Signature1", "Signature2", "Signature3"};
  const std::vector<Value> coreSignature{"CoreSignature0", "CoreSignature1", "CoreSignature2",
                                         "CoreSignature3"};
  const Condition hasOtp = KeyIs("iFamily", {0}), hasFlash = KeyIs("iFamily", {1});

  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'B', {"iFamily"}},
                 {'L', {"Mem0Start", "Mem0End", "Mem1Start", "Mem1End"}},
                 {'L', {"RamStart", "RamEnd", "RamBufferAddr"}},
                 {'W', {"Signature%d", "CoreSignature%d"}, {}, 4},
                 {'L', {"Frequency"}}};
  driver.accept = Both(KeyIs("iFamily", {0, 1}),
                       Ascending({{"Mem0Start", "Mem0End"}, {"Mem1Start", "Mem1End"}}));

  driver.groups = Join(kStandardGroups, {{"Security"}});
  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .clockMin = 100000,
                                               .ppsDefault = "12000",
                                               .ppsUpTime = "10",
                                               .protocols = {"jtag_1wire"}}),
                         {BitrateRange(100000, "Frequency", Decimal("Frequency"))},
                         SignatureControls("signature", "Signature", signature),
                         SignatureControls("core_signature", "Core_Signature", coreSignature));

  const CommandMemory otp{"otp", Between("Mem0Start", "Mem0End")},
      ee{"ee", Between("Mem1Start", "Mem1End")};
  // The checksum leaves out the memory's first bytes.
  const CommandMemory otpChecksum{"otp", OneRange(0, 0x8180, Length(0x8180, "Mem0End"))};
  const E52139Memories e52139;
  // clang-format off
  const std::vector<CommandRow> otpRows{
      PowerOnRow("otp", true),
      ConnectRow("otp"),
      Row("PROGRAM_OTP", {{}, "program"}, otp, "Program OTP memory", true),
      Row("VERIFY_OTP_READ", {{"// Verifiy OTP memory (readout method)"}, "verify -v read"}, otp, "Verify OTP memory (Readout method)", true),
      Row("READ_OTP", {{"// Read back OTP memory (readout method)"}, "read"}, otp, "Read OTP memory"),
      Row("PROGRAM_EE", {{}, "program"}, ee, "Program EEPROM memory"),
      Row("VERIFY_INFO_EE", {{"// Verify EEPROM memory (readout method)"}, "verify -v read"}, ee, "Verify EEPROM memory (Readout method)"),
      Row("READ_EE", {{"// Read back EEPROM memory"}, "read"}, ee, "Read EEPROM memory"),
      Row("READ_OTP_CHKS", {{kVolatileComment, kVolatileOut, "// Read back OTP memory (Checksum method)"}, "read -v chks"}, otpChecksum, "Read OTP memory (Checksum method)"),
  };
  const std::vector<CommandRow> flashRows =
      Join({PowerOnRow("flash", true), ConnectRow("flash")},
           E52139FlashRows(e52139.flash, "// Read back FLASH memory (readout method)"),
           E52139Rows(e52139.nvm, "Read back", false),
           E52139Rows(e52139.ldt0, "Read back"), E52139Rows(e52139.ldt1, "Read back"),
           {Row("READ_FLASH_CHKS", {{kVolatileComment, kVolatileOut, "// Read back FLASH memory (Checksum method)"}, "read -v chks", ZeroSource}, e52139.flash, "Read FLASH memory (Checksum method)")});
  // clang-format on
  driver.commands = Join(OnlyFor(hasOtp, otpRows), OnlyFor(hasFlash, flashRows));
  // A host would read the whole memory.
  Find(driver.commands, "READ_OTP_CHKS").hostWrites = 0;

  driver.settings = {{"signature", {Bytes(2, signature), Bytes(2, coreSignature)}},
                     {"map",
                      {Bytes(4, {"Mem0Start", "Mem0End", "Mem1Start", "Mem1End", "RamStart",
                                 "RamEnd", "RamBufferAddr"})}},
                     {"cpu0", {Bytes(1, {"iFamily"})}}};
  driver.answers = {
      .groups = Join(OnlyFor<MemoryGroup>(hasOtp, {GroupOf(otp, "OTP memory", "8"),
                                                   GroupOf(ee, "EEPROM memory", "8")}),
                     OnlyFor(hasFlash, E52139Groups(e52139))),
      .runEnd = ";"};
  driver.requirements.lines =
      Join(OnlyFor<RequirementsLine>(hasOtp,
                                     {{"Device OTP:         %08X-%08X", {"Mem0Start", "Mem0End"}},
                                      {"Device EEPROM:      %08X-%08X", {"Mem1Start", "Mem1End"}}}),
           OnlyFor(hasFlash, kE52139Requirements));
  return driver;
}

}  // namespace qz::driver
