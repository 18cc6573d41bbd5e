// Serial flash, EEPROM and FRAM memories on SPI and quad SPI.
#include "drivers/memory_logic_bus/spi_memory.h"

namespace qz::driver {
namespace {

enum CommandSet { kDataFlash = 1, kBlockProtection = 2, kPasswords = 3, kTwoDies = 0x32 };

// Item of the list with the registers' instructions. 1 is how many bytes of registers there are, 5
// the instruction that writes them.
Value StatusRegister(std::size_t item) {
  return ListByte("StatusRegisterCmd", item);
}

const Condition kIsFlash = KeyIs("MemoryType", {0}), kIsEeprom = KeyIs("MemoryType", {1});

bool IsFram(const Device& device) {
  return !kIsFlash(device) && !kIsEeprom(device);
}
// More registers than the one that every device has: the image holds them behind the memory.
bool HasRegisterArea(const Device& device) {
  return kIsFlash(device) && (StatusRegister(1)(device) > 1 || StatusRegister(3)(device) != 0);
}
bool HasPasswords(const Device& device) {
  return kIsFlash(device) && device["Cmds_Set"] == kPasswords;
}
bool HasRegisterRows(const Device& device) {
  return HasRegisterArea(device) || HasPasswords(device);
}
bool HasProtection(const Device& device) {
  return StatusRegister(5)(device) != 0 || device["Cmds_Set"] != 0;
}
// The simplest flash memories have neither UNPROTECT nor a checksum to verify.
bool IsManaged(const Device& device) {
  return HasRegisterArea(device) || StatusRegister(5)(device) != 0 ||
         KeyIs("Cmds_Set", {kDataFlash, kBlockProtection, kPasswords})(device);
}
bool HasTwoDies(const Device& device) {
  return device["Cmds_Set"] == kTwoDies;
}
bool HasQuadMode(const Device& device) {
  return device.Text("Protocol2_Name") == "QSPI";
}

Lines SelectDie(int die) {
  return {"// Select DIE", Command("protocol -p spi_write -v [hC2 " + std::to_string(die) + "]")};
}

// The same step on a device with two dies: each of them has half the memory, from address 0 on.
Lines OnEachDie(Lines lines, const MemoryStep& step) {
  const CommandLines whole = lines.back();
  lines.back() = When(Not(HasTwoDies), {whole});
  for (const int die : {0, 1}) {
    const Value size = [](const Device& device) { return device["MemorySize"] / 2; };
    // Checksums of four bytes lie in the programmer's volatile memory, all else in the image.
    const Value second = step.keyword.ends_with("crc") ? Value(4) : size;
    const Value source = [=](const Device& device) { return die == 0 ? 0 : second(device); };
    lines.push_back(When(
        HasTwoDies, Join(SelectDie(die),
                         {Ranges(step.keyword, "flash", OneRange(source, 0, size), step.source)})));
  }
  return lines;
}

std::vector<CommandRow> FlashCommands() {
  const CommandMemory flash{"flash", OneRange(0, "MemorySize")},
      password{"passw", OneRange(0x20000000, 0, 8)};
  CommandMemory registers{"sr", OneRange("MemorySize", 0, StatusRegister(1))};
  registers.when = HasRegisterArea;
  const FlashSteps steps = {{{"// Erases memory"}, "erase", NoSource},
                            kPlainBlankCheck,
                            kPlainProgram,
                            kPlainVerify,
                            kPlainRead};
  const MemoryStep verifyChecksum{
      {"// Verifies  memory (checksum method)", "// Set volatile memory as source data",
       "#data -o set -c in -t volatile"},
      "verify -v crc"},
      readChecksum{{kVolatileComment, kVolatileOut, "// Reads back checksum memory"},
                   "read -v crc"};
  // clang-format off
  std::vector<CommandRow> rows = Join(FlashRows(steps, flash), {
      Row("PROGRAM_SR", {{"// Programs Status and Configuration Registers"}, "program"}, registers, "Program SR/CR registers", false, HasRegisterRows),
      Row("VERIFY_SR_READ", {{"// Verifies  Status and Configuration Registers"}, "verify -v read"}, registers, "Verify SR/CR registers", false, HasRegisterRows),
      Row("READ_SR", {{"// Reads back  Status and Configuration Registers"}, "read"}, registers, "Read SR/CR registers", false, HasRegisterRows),
      Row("PROGRAM_PASSW", {{"// Programs Password Registers"}, "program"}, password, "Program Password registers", false, HasPasswords),
      Row("VERIFY_FLASH_CHKS", verifyChecksum, flash, "Verify FLASH memory (crc method)", false, IsManaged),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (crc method)"),
  });
  // clang-format on
  Find(rows, "VERIFY_FLASH_CHKS").hostWrites = 0;
  // All but the erase, which is one line for both dies.
  for (const auto& [name, step] : {std::pair{"BLANKCHECK_FLASH", steps.blankCheck},
                                   {"PROGRAM_FLASH", steps.program},
                                   {"VERIFY_FLASH_READ", steps.verify},
                                   {"READ_FLASH", steps.read},
                                   {"VERIFY_FLASH_CHKS", verifyChecksum},
                                   {"READ_FLASH_CHKS", readChecksum}}) {
    CommandRow& row = Find(rows, name);
    row.lines = OnEachDie(row.lines, step);
  }
  Lines& read = Find(rows, "READ_FLASH").lines;
  read = Join({When(HasTwoDies, ReadIntoFile("dump_flash.bin"))}, read);
  CommandRow unprotect = UnprotectRow("flash");
  unprotect.when = Both(IsManaged, HasProtection);
  unprotect.lines = Join({When(HasTwoDies, SelectDie(0))}, unprotect.lines,
                         {When(HasTwoDies, Join(SelectDie(1), {Command("unprotect")}))});
  InsertAfter(rows, "CONNECT", unprotect);
  return OnlyFor(kIsFlash, rows);
}

// EEPROM and FRAM.
std::vector<CommandRow> ByteMemoryCommands(const char* area, const std::string& suffix,
                                           const std::string& name) {
  const CommandMemory memory{area, OneRange(0, "MemorySize")};
  CommandRow unprotect = UnprotectRow(area);
  unprotect.when = HasProtection;
  // clang-format off
  return {
      PowerOnRow(area, true),
      ConnectRow(area),
      unprotect,
      Row("ERASE_" + suffix, {{"// Erases " + name + " memory (optional)"}, "erase", NoSource}, memory, "Erase " + name + " memory (optional)"),
      Row("BLANKCHECK_" + suffix, {{"// Blank Check " + name + " memory"}, "blankcheck", NoSource}, memory, "Blank Check " + name + " memory (optional)"),
      Row("PROGRAM_" + suffix, {{"// Programs " + name + " memory"}, "program"}, memory, "Program " + name + " memory", true),
      Row("VERIFY_" + suffix + "_READ", {{"// Verifies " + name + " memory (readout method)"}, "verify -v read"}, memory, "Verify " + name + " memory (readout method)", true),
      Row("READ_" + suffix, {{"// Reads back " + name + " memory"}, "read"}, memory, "Read " + name + " memory"),
      Row("READ_" + suffix + "_CHKS", {{kVolatileComment, kVolatileOut, "// Reads back checksum memory"}, "read -v chks"}, memory, "Read " + name + " memory (checksum method)"),
  };
  // clang-format on
}

std::vector<Control> Controls() {
  const Choices protocols = [](const Device& device) {
    std::vector<std::string> names = {"SPI"};
    if (HasQuadMode(device)) names.push_back("QUAD-SPI");
    return names;
  };
  // The verify options have no page: only projects that were written with them set them.
  const char *verify = "Verify Options", *advanced = "Advanced Options";
  return Join(
      MakeStandardControls({.resetTimes = false, .resetDrive = false, .protocols = protocols}),
      {SpiBitrate(10000000),
       VppProgrammingMode(),
       {verify, "checksum_mode", "Checksum verify mode", OneOf({"disable", "enable"})},
       {verify, "checksum_type", "Checksum type", OneOf({"byte-sum"})},
       {verify, "checksum_range", "Checksum range", OneOf({"device", "file"})},
       {verify, "checksum_value", "Checksum value", Range(0, 0xFFFFFFFF), "h0"},
       SkipEraseIfBlank(advanced, OneOf({"disable", "enable"})),
       {advanced, "isp_connections_mapping", "ISP Connections mapping",
        OneOf({"SCK_on_SxL02", "SCK_on_SxL03"})}});
}

std::string WiredAs(const Device& device, const std::string& line) {
  if (EqualsIgnoreCase(device.Conf("isp_connections_mapping"), "SCK_on_SxL03")) {
    if (EqualsIgnoreCase(line, "SxL02")) return "SxL03";
    if (EqualsIgnoreCase(line, "SxL03")) return "SxL02";
  }
  return line;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join(kSpiMemoryKeys, {{'L', {"MemoryType"}}, {'B', {"Cmds_Set"}}});
  driver.accept = [](const Device& device) { return IdHasRoom(device, "ReadDeviceIdCmd", 4); };

  driver.groups = Join(kStandardGroups, {{"Advanced Options", {}, Not(KeyIs("MemoryType", {2}))}});
  driver.controls = Controls();
  driver.commands =
      Join(FlashCommands(), OnlyFor(kIsEeprom, ByteMemoryCommands("ee", "EE", "EEPROM")),
           OnlyFor<CommandRow>(IsFram, ByteMemoryCommands("fram", "FR", "FRAM")));
  // A host writes the lines for one die; those for two are the driver's.
  for (CommandRow& row : driver.commands) {
    row.hostWrites = [hostWrites = row.hostWrites](const Device& device) {
      return HasTwoDies(device) ? 0 : hostWrites(device);
    };
  }

  // The programmer wants the registers' instructions in this order.
  driver.settings = SpiMemorySettings(
      {Bytes(1, {"MemoryType"}), Bytes(4, {"MemorySize"}), Bytes(1, {"AddressWidth"})},
      {ListBytes("StatusRegisterCmd", 1, 6), Bytes(4, {5000}),
       Bytes(1, {StatusRegister(9), StatusRegister(7), StatusRegister(11), StatusRegister(10),
                 StatusRegister(8)})},
      {Bytes(1, {"WriteEnableInstruction", "WriteDisableInstruction", "Cmds_Set"}),
       Bytes(2, {"W_VPP"})});
  Find(driver.settings, "erabm").items = {ListBytes("EraseInstructionCmd", 1, 3),
                                          Bytes(4, {"EraseTimeout"}), Bytes(1, {0}),
                                          Bytes(4, {"EraseSize"})};

  const RunList memory = OneRun(0, "MemorySize");
  driver.answers = {
      .groups = {{.name = "flash", .runs = memory, .when = kIsFlash},
                 {.name = "ee", .runs = memory, .when = kIsEeprom},
                 {.name = "fram", .runs = memory, .when = IsFram},
                 {.name = "sr",
                  .runs = OneRun("MemorySize", StatusRegister(1)),
                  .when = HasRegisterArea},
                 {.name = "passw", .runs = OneRun(0x20000000, 8), .when = HasPasswords}},
      .runEnd = ";"};
  driver.requirements.lines = {
      {"Device Memory (8-bit addr):             %08X-%08X", FirstAndLast(0, "MemorySize")},
      {"Buffer Memory (8-bit addr):             %08X-%08X", FirstAndLast(0, "MemorySize")},
      {"Buffer SR/CR (8-bit addr):              %08X-%08X",
       FirstAndLast("MemorySize", StatusRegister(1)), HasRegisterArea}};
  driver.signals = {.keyPrefix = SpiSignalPrefix, .wiredAs = WiredAs};
  return driver;
}

}  // namespace qz::driver
