// NCF controllers: code in an EROM, and an ultra-low-power EEPROM in two ranges.
#include "drivers/memory_logic_bus/mdi.h"

namespace qz::driver {
namespace {

// Where an image file holds the address 0 of the ULP EEPROM.
std::uint32_t UlpSource(const Device& device) {
  return device["FamilyType"] <= 1 ? 0x10000 : 0x100000;
}

Value InImage(const char* address) {
  return [=](const Device& device) { return UlpSource(device) + device[address]; };
}

std::vector<SectorRange> UlpRanges(const Device& device) {
  std::vector<SectorRange> ranges;
  for (const std::string range : {"ULP_EEPROM1", "ULP_EEPROM2"}) {
    const std::uint32_t start = device[range + "_Start"];
    ranges.push_back({UlpSource(device) + start, start, device[range + "_End"]});
  }
  return ranges;
}

Control PullUp(const char* name, const char* caption) {
  return {kCommunication, name, caption, OneOf({"enable", "disable"}), "disable"};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {
      {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
      {'W', {"VddMin", "VddMax", "VddDef"}},
      {'L',
       {"EROM_Start", "EROM_End", "ULP_EEPROM1_Start", "ULP_EEPROM1_End", "ULP_EEPROM2_Start",
        "ULP_EEPROM2_End", "EROM_Page", "ULP_EEPROM_Page", "FamilyType"}}};
  driver.accept = Ascending({{"EROM_Start", "EROM_End"},
                             {"ULP_EEPROM1_Start", "ULP_EEPROM1_End"},
                             {"ULP_EEPROM2_Start", "ULP_EEPROM2_End"}});

  const char* entryNotes =
      "The MONITOR mode can be invoked in three ways: \r\n"
      "- 'init' if device is yet in init mode and executing an user application program; \r\n"
      "- 'supply' on applying supply voltage (available only if powered from Quazel! programmer); "
      "\r\n"
      "- 'wakeup' for awakening the device from power-off mode using a wakeup sensitive port pin.";
  driver.controls =
      Join(MdiControls({"125000", "250000", "500000", "1000000"}, "1000000", "100",
                       {{kCommunication, "entry_mode", "Programming entry mode",
                         OneOf({"init", "supply", "wakeup"}), "init", entryNotes}}),
           {PullUp("mscl_pullup", "MSCL pull-up"), PullUp("wakeup_pullup", "WAKEUP pull-up")});

  const CommandMemory ulp{"ulp_ee", UlpRanges},
      ulpBlankCheck{"ulp_ee", Between("ULP_EEPROM1_Start", "ULP_EEPROM1_End")};
  // clang-format off
  driver.commands = Join({
      PowerOnRow("erom"),
      ConnectRow("erom"),
      EraseAllRow("erom", "Erase chip", true, "// Erase chip"),
  }, MdiRows(kErom), {
      Row("BLANKCHECK_ULP_EE", {{}, "blankcheck", NoSource}, ulpBlankCheck, "Blank Check ULP EEPROM memory", true),
      Row("PROGRAM_ULP_EE", {{"// Program ULP EEPROM memory"}, "program"}, ulp, "Program ULP EEEPROM memory", true),
      Row("VERIFY_ULP_EE_READ", {{"// Verify ULP EEPROM memory (readout method)"}, "verify -v read"}, ulp, "Verify ULP EEEPROM memory (readout method)", true),
      Row("READ_ULP_EE", {{"// Read ULP EEPROM memory"}, "read"}, ulp, "Read ULP EEEPROM memory"),
      Row("READ_EROM_CHKS", {{"// Read EROM memory (checksum method)", kVolatileComment, kVolatileOut}, "read -v chks"}, kErom, "Read EROM memory (checksum method)"),
      {"PROTECT", 1, "protect", "-", kEveryGroup, "erom", false, "Set PROTECTED mode", {"// Set PROTECTED mode", Command("protect")}},
  });
  // clang-format on
  // A host would check both ranges.
  Find(driver.commands, "BLANKCHECK_ULP_EE").hostWrites = 0;

  driver.settings = {{"mem0",
                      {Bytes(4, {"EROM_Start", "EROM_End", "ULP_EEPROM1_Start", "ULP_EEPROM1_End",
                                 "ULP_EEPROM2_Start", "ULP_EEPROM2_End", "EROM_Page",
                                 "ULP_EEPROM_Page", "FamilyType"})}}};
  driver.answers = {.groups = {GroupInImage(kErom, "EROM memory"),
                               GroupInImage(ulp, "Ultra Low Power EEEPROM memory")},
                    .lastRunEnd = ";",
                    .otherChecksum = "0 0 hFF"};
  driver.answers.groups[0].checksum = "1 1 h00";
  driver.requirements = MdiRequirements(
      {{" Device EROM (8-bit addr):                      %08X-%08X", {"EROM_Start", "EROM_End"}},
       {" Device ULP EEPROM modules 0 to 7 (8-bit addr): %08X-%08X",
        {"ULP_EEPROM1_Start", "ULP_EEPROM1_End"}},
       {" Device ULP EEPROM module 15 (8-bit addr):      %08X-%08X",
        {"ULP_EEPROM2_Start", "ULP_EEPROM2_End"}},
       {" Buffer EROM (8-bit addr):                      %08X-%08X", {"EROM_Start", "EROM_End"}},
       {" Buffer ULP EEPROM modules 0 to 7 (8-bit addr): %08X-%08X",
        {InImage("ULP_EEPROM1_Start"), InImage("ULP_EEPROM1_End")}},
       {" Buffer ULP EEPROM module 15 (8-bit addr):      %08X-%08X",
        {InImage("ULP_EEPROM2_Start"), InImage("ULP_EEPROM2_End")}}});
  return driver;
}

}  // namespace qz::driver
