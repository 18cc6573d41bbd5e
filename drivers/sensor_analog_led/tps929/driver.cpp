// TPS929xx LED drivers and their relatives behind an adapter for their differential bus.
#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

bool HasRegisters(const Device& device) {
  return device["FamilyID"] == 0;
}

std::vector<std::string> Protocols(const Device& device) {
  const bool flexWire = HasRegisters(device) && EqualsIgnoreCase(device.Text("Manufacturer"), "TI");
  return {flexWire ? "FlexWire" : "DifferentialBus"};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef", "FamilyID"}},
                 {'W', {"EE_StartAddr", "EE_EndAddr", "REG_StartAddr", "REG_EndAddr", "ICID"}}};
  driver.accept = Ascending({{"EE_StartAddr", "EE_EndAddr"}, {"REG_StartAddr", "REG_EndAddr"}});

  driver.groups = {{kTargetIo}, {kCommunication}};
  driver.controls = {
      {kTargetIo, "clkio_drive", kSxL04Drive, OneOf(kClockFour)},
      {kTargetIo, "clkio_freq", kSxL04Frequency, Range(100000, 16000000), "16000000"},
      {kCommunication, "protocol", "Communication protocol", OneOfOrFirst(Protocols)},
      BitrateBy(
          OneOfOrFirst(Either(HasRegisters,
                              Choices{"1000000", "750000", "500000", "250000", "100000", "10000"},
                              Choices{"1000000", "500000"})),
          {}, "Baudrate (bps)"),
      {kCommunication, "device_sel", "Device Selection",
       OneOfOrFirst(Either(HasRegisters, Choices{"ADDR_PINS", "REF_PIN"}, Choices{"ADDR_PINS"})),
       Either(HasRegisters, "REF_PIN", "ADDR_PINS")},
      {kCommunication, "device_addr", "Device Address", Range(0, 15), "0"}};

  const RangeList eepromRange = OneRange(0, "EE_StartAddr", Length("EE_StartAddr", "EE_EndAddr"));
  const CommandMemory eeprom{"eeprom", eepromRange},
      registers{"reg", OneRange(0, "REG_StartAddr", Length("REG_StartAddr", "REG_EndAddr"))};
  CommandMemory mtp{"mtp", eepromRange};
  mtp.name = eeprom.name;  // not checked on a programmer: the host's own lines say "mtp"

  const MemoryStep program{{"// Programs EEPROM memory"}, "program"},
      verify{{"// Verifies EEPROM memory (readout method)"}, "verify -v read"},
      read{{"// Reads back EEPROM memory"}, "read"};
  // clang-format off
  driver.commands = Join(OnlyFor<CommandRow>(HasRegisters, {
      ConnectRow("eeprom"),
      Row("PROGRAM_EE", program, eeprom, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", verify, eeprom, "Verify EEPROM memory (readout method)", true),
      Row("READ_EE", read, eeprom, "Read EEPROM memory"),
      Row("READ_REG", {{"// Reads back registers"}, "read"}, registers, "Read volatile registers"),
      {"TEST", 1, "test", "-", kEveryGroup, "eeprom", false, "Test LEDs", {"// Test LEDs (Safe condition)", Command("test")}},
  }), OnlyFor<CommandRow>(Not(HasRegisters), {
      ConnectRow("mtp"),
      Row("PROGRAM_EE", program, mtp, "Program MTP memory", true),
      Row("VERIFY_EE_READ", verify, mtp, "Verify MTP memory (readout method)", true),
      Row("READ_EE", read, mtp, "Read MTP memory"),
  }));
  // clang-format on

  driver.settings = {{"map",
                      {Bytes(2, {"FamilyID", "EE_StartAddr", "EE_EndAddr", "REG_StartAddr",
                                 "REG_EndAddr", "ICID"})}}};
  driver.answers = {
      .groups = Join(OnlyFor<MemoryGroup>(HasRegisters,
                                          {GroupOf(eeprom, "EEPROM memory", "8"),
                                           GroupOf(registers, "Register (volatile memory)", "8")}),
                     OnlyFor<MemoryGroup>(Not(HasRegisters), {GroupOf(mtp, "MTP memory", "8")})),
      .runEnd = ";",
      .anyNameHasBitSize = true};
  driver.signals.startsEmpty = true;
  return driver;
}

}  // namespace qz::driver
