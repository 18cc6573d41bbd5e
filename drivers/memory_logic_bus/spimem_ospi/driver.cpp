// Serial flash memories on octal SPI.
#include "drivers/memory_logic_bus/spi_memory.h"

namespace qz::driver {
namespace {

bool Offers(const Device& device, const char* protocol) {
  return device.Text("Protocol2_Name") == protocol || device.Text("Protocol3_Name") == protocol;
}

std::vector<std::string> Protocols(const Device& device) {
  std::vector<std::string> names = {"SPI"};
  if (Offers(device, "QSPI")) names.push_back("QUAD-SPI");
  if (Offers(device, "OSPI")) names.push_back("OCTAL-SPI");
  return names;
}

const Value kRegisters = ListByte("StatusRegisterCmd", 1);

bool HasRegisterArea(const Device& device) {
  return kRegisters(device) >= 2;
}
// The devices of the first family work out checksums themselves, each die for itself.
const Condition kHasChecksums = KeyIs("iFamily", {0});

// The checksums of the dies follow each other in the volatile memory, 4 bytes each.
std::vector<SectorRange> Dies(const Device& device) {
  if (device["DieNumber"] < 2) return OneRange(0, "MemorySize")(device);
  std::vector<SectorRange> dies;
  for (std::uint32_t die = 0; die < device["DieNumber"]; ++die) {
    const std::uint32_t start = die * device["DieSize"];
    dies.push_back({4 * die, start, start + device["DieSize"] - 1});
  }
  return dies;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join(kSpiMemoryKeys, {{'B', {"iFamily", "DieNumber", "MemoryType"}},
                                      {'L', {"DieSize"}},
                                      {'A', {"CRCCmd", "OSPICmd"}},
                                      {'S', {"Protocol3_Name"}}});
  driver.accept = [](const Device& device) {
    return device["MemoryType"] == 0 && IdHasRoom(device, "ReadDeviceIdCmd", 4);
  };

  driver.groups = Join(kStandardGroups, {{"Advanced Options"}});
  driver.controls = Join(
      OctalControls(Protocols),
      {VppProgrammingMode(), SkipEraseIfBlank("Advanced Options", OneOf({"disable", "enable"}))});

  CommandMemory flash{"flash", OneRange(0, "MemorySize")}, dies{"flash", Dies};
  flash.name = "FLASH";
  const CommandMemory registers{"sr", OneRange("MemorySize", 0, kRegisters)};
  const Condition hasRegisters = Both(kHasChecksums, HasRegisterArea);
  // clang-format off
  driver.commands = Join(FlashRows(OctalFlashSteps(), flash), {
      Row("PROGRAM_SR", {{"// Program Status and Configuration Registers"}, "program"}, registers, "Program SR/CR registers", false, hasRegisters),
      Row("VERIFY_SR_READ", {{"// Verify  Status and Configuration Registers"}, "verify -v read"}, registers, "Verify SR/CR registers", false, hasRegisters),
      Row("READ_SR", {{"// Read Status and Configuration Registers"}, "read"}, registers, "Read SR/CR registers", false, hasRegisters),
      Row("VERIFY_FLASH_CHKS", {{"// Set volatile memory as source data", "#data -o set -c in -t volatile", "// Verify FLASH memory (crc method)"}, "verify -v crc"}, dies, "Verify FLASH memory (crc method)", false, kHasChecksums),
      Row("READ_FLASH_CHKS", {{kVolatileComment, kVolatileOut, "// Read FLASH memory (crc method)"}, "read -v crc"}, dies, "Read FLASH memory (crc method)", false, kHasChecksums),
  });
  // clang-format on
  for (const char* name : {"VERIFY_FLASH_CHKS", "READ_FLASH_CHKS"}) {
    Find(driver.commands, name).hostWrites = 0;
  }
  InsertAfter(driver.commands, "CONNECT", UnprotectRow("flash"));

  driver.settings = SpiMemorySettings(
      {Bytes(1, {"iFamily", "DieNumber"}), Bytes(4, {"DieSize"}), Bytes(1, {"MemoryType"}),
       Bytes(4, {"MemorySize"}), Bytes(1, {"AddressWidth"})},
      {ListBytes("StatusRegisterCmd", 1, 6), Bytes(4, {5000})},
      {Bytes(1, {"WriteEnableInstruction", "WriteDisableInstruction"}), Bytes(2, {"W_VPP"})});
  InsertAfter(driver.settings, "srm",
              {"crc", {ListBytes("CRCCmd", 1, 2), Bytes(4, {ListByte("CRCCmd", 3), 5000})}});
  driver.settings.push_back({"ospi", {ListBytes("OSPICmd", 1, 4)}, IsSet(ListByte("OSPICmd", 1))});

  driver.answers = {.groups = {GroupOf(flash, "Flash memory"),
                               {.name = "sr",
                                .runs = OneRun("MemorySize", kRegisters),
                                .description = "Status and Configuration Registers",
                                .when = HasRegisterArea},
                               SecureRegion()},
                    .runEnd = ";"};
  driver.requirements.lines = {
      {"Device Memory (8-bit addr):             %08X-%08X", FirstAndLast(0, "MemorySize")},
      {"Buffer SR/CR (8-bit addr):              %08X-%08X", FirstAndLast("MemorySize", kRegisters),
       HasRegisterArea}};
  AddOctalAdapter(driver, {"CS#;Chip Select", "DQ0;Data0", "DQ3;Data3", "VDD;Target VDD",
                           "RESET#;Reset", "DQ4;Data4", "DQ7;Data7", ""});
  return driver;
}

}  // namespace qz::driver
