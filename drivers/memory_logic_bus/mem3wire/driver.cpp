// Serial EEPROMs of the 93 family on the 3-wire (Microwire) bus.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

std::vector<std::string> Bitrates(const Device& device) {
  constexpr std::uint32_t kStep = 500000;
  std::vector<std::string> rates;
  for (std::uint32_t rate = device["MaxBitrate"]; rate >= kStep; rate -= kStep) {
    rates.push_back(std::to_string(rate));
  }
  return rates;
}

std::vector<std::string> Organizations(const Device& device) {
  std::vector<std::string> names;
  if (device["NAddr_8Bits"] != 0) names.push_back("byte");
  if (device["NAddr_16Bits"] != 0) names.push_back("word");
  return names;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"MemorySize"}},
                 {'B', {"NAddr_8Bits", "NAddr_16Bits"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}},
                 {'B', {"WriteCycle"}}};
  driver.accept = [](const Device& device) {
    return !Bitrates(device).empty() && !Organizations(device).empty();
  };

  driver.controls =
      Join(MakeStandardControls({.resetTimes = false,
                                 .resetDrive = false,
                                 .clockDriveCaption = kSxL04Drive,
                                 .clockFrequencyCaption = kSxL04Frequency,
                                 .clockMin = 100000,
                                 .clockDefault = "100000",
                                 .ppsUpTime = "10",
                                 .ppsDownTime = "10",
                                 .protocols = {"uwire"},
                                 .emptySelectsFirst = true}),
           {BitrateBy(OneOfOrFirst(Bitrates), {}, "Baudrate (bps)"),
            {kCommunication, "mem_org", "Memory Organization(ORG)", OneOfOrFirst(Organizations)}});

  const CommandMemory ee{"ee", OneRange(0, "MemorySize")};
  driver.commands = {
      PowerOnRow("ee"),
      ConnectRow("ee"),
      EraseAllRow("ee", "Erase EEPROM memory", false, "// Erase memory (optional)"),
      Row("BLANKCHECK_EE", kPlainBlankCheck, ee, "Blank Check EEPROM memory"),
      Row("PROGRAM_EE", kPlainProgram, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", kPlainVerify, ee, "Verify EEPROM memory (readout method)", true),
      Row("READ_EE", kPlainRead, ee, "Read EEPROM memory"),
  };
  Find(driver.commands, "CONNECT").checked = false;  // there is nothing to identify

  driver.settings = {
      {"map", {Bytes(4, {"MemorySize"}), Bytes(1, {"NAddr_8Bits", "NAddr_16Bits"})}}};
  driver.answers = {.groups = {GroupInImage(ee)}, .runEnd = ";"};
  return driver;
}

}  // namespace qz::driver
