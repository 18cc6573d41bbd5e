// E521 and E523 controllers on two-wire JTAG.
#include "drivers/framework/driver_definition.h"
#include "drivers/sensor_analog_led/elmos_signature.h"

namespace qz::driver {
namespace {

constexpr std::uint32_t kInfoEnd = 0xFDFF;  // the information memory can be read beyond it

Condition Differ(const char* first, const char* last) {
  return [=](const Device& device) { return device[first] != device[last]; };
}

}  // namespace

DriverDefinition DefineDriver() {
  const std::vector<Value> signature{"Signature0", "Signature1", "Signature2", "Signature3"};
  const Condition hasEeprom = KeyIs("iFamily", {2});

  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'B', {"iFamily"}},
                 {'L', {"FlashStart", "FlashEnd", "FlashPageSize"}},
                 {'L', {"InfoStart", "InfoEnd", "InfoPageSize"}},
                 {'L', {"RamStart", "RamEnd"}},
                 {'L', {"EeStart", "EeEnd", "EePageSize"}},
                 {'W', {"Signature%d"}, {}, 4},
                 {'L', {"Frequency"}},
                 {'S', {"Protocol_Name"}}};
  driver.accept =
      Both(Ascending({{"FlashStart", "FlashEnd"}, {"InfoStart", "InfoEnd"}, {"EeStart", "EeEnd"}}),
           [](const Device& device) { return device["InfoStart"] <= kInfoEnd; });

  driver.groups = Join(kStandardGroups, {{"Security"}});
  driver.controls = Join(MakeStandardControls({.resetDriveDefault = "opendrain",
                                               .clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = "SxL04 frequency (Hz)",
                                               .clockMin = 100000,
                                               .protocols = {"jtag_2wire"}}),
                         {BitrateRange(1000000, "Frequency", Decimal("Frequency"))},
                         SignatureControls("signature", "Test Signature", signature));
  MoveAfter(driver.controls, "rstio_drive", "vddio");

  const CommandMemory flash{"flash", Between("FlashStart", "FlashEnd")},
      info{"info", Between("InfoStart", kInfoEnd)},
      wholeInfo{"info", Between("InfoStart", "InfoEnd")}, ee{"ee", Between("EeStart", "EeEnd")},
      eeChecksum{"ee", OneRange(4, "EeStart", Length("EeStart", "EeEnd"))};
  // clang-format off
  driver.commands = Join({
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_FLASH", {{"// Erases FLASH memory"}, "erase", NoSource}, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", {{}, "blankcheck", NoSource}, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", {{"// Programs FLASH memory"}, "program"}, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", {{"// Verifies FLASH memory (readout method)"}, "verify -v read"}, flash, "Verify FLASH memory (Readout method)", true),
      Row("READ_FLASH", {{"// Reads back FLASH memory (readout method)"}, "read"}, flash, "Read FLASH memory"),
  }, OnlyFor<CommandRow>(Not(hasEeprom), {
      Row("ERASE_INFO", {{"// Erases info memory"}, "erase", NoSource}, info, "Erase Info memory"),
      Row("BLANKCHECK_INFO", {{"// Blank Check info memory"}, "blankcheck", NoSource}, info, "Blank Check Info memory"),
      Row("PROGRAM_INFO", {{"// Programs info memory"}, "program"}, info, "Program Info memory"),
      Row("VERIFY_INFO_READ", {{"// Verifies info memory (readout method)"}, "verify -v read"}, info, "Verify Info memory (Readout method)"),
      Row("READ_INFO", {{"// Reads back info memory"}, "read"}, wholeInfo, "Read Info memory"),
  }), OnlyFor<CommandRow>(hasEeprom, {
      Row("ERASE_EE", {{}, "erase", NoSource}, ee, "Erase EEPROM memory"),
      Row("BLANKCHECK_EE", {{}, "blankcheck", NoSource}, ee, "Blank Check EEPROM memory"),
      Row("PROGRAM_EE", {{}, "program"}, ee, "Program EEPROM memory"),
      Row("VERIFY_EE_READ", {{"// Verify EEPROM memory (readout method)"}, "verify -v read"}, ee, "Verify EEPROM memory (Readout method)"),
      Row("READ_EE", {{"// Read EEPROM memory (readout method)"}, "read"}, ee, "Read EEPROM memory"),
  }), {
      Row("READ_FLASH_CHKS", {{kVolatileComment, kVolatileOut, "// Reads back Flash memory (checksum method)"}, "read -v chks", ZeroSource}, flash, "Read FLASH memory (checksum method)"),
      Row("READ_EE_CHKS", {{kVolatileComment, kVolatileOut, "// Read EEPROM memory (checksum method)"}, "read -v chks"}, eeChecksum, "Read EEPROM memory (checksum method)", false, hasEeprom),
  });
  // clang-format on

  driver.settings = {
      {"signature", {Bytes(2, signature)}},
      {"map",
       {Bytes(4, {"FlashStart", "FlashEnd", "FlashPageSize", "InfoStart", "InfoEnd", "InfoPageSize",
                  "RamStart", "RamEnd", "EeStart", "EeEnd", "EePageSize"})}},
      {"cpu0", {Bytes(1, {"iFamily", 0, 0, 0})}}};
  // Listed for every device that has them, with commands or without.
  driver.answers = {
      .groups = Join(
          {GroupOf(flash, "Flash Main memory", "8")},
          OnlyFor<MemoryGroup>(Differ("InfoStart", "InfoEnd"), {GroupOf(info, "Info memory", "8")}),
          OnlyFor<MemoryGroup>(Differ("EeStart", "EeEnd"), {GroupOf(ee, "Flash EE memory", "8")})),
      .runEnd = ";"};
  driver.requirements.lines = {
      {"Device FLASH:\t%08X-%08X", {"FlashStart", "FlashEnd"}},
      {"Device EEPROM:\t%08X-%08X", {"EeStart", "EeEnd"}, hasEeprom},
      {"Device INFO:\t%08X-%08X", {"InfoStart", "InfoEnd"}, Not(hasEeprom)}};
  return driver;
}

}  // namespace qz::driver
