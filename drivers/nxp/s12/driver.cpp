// S12 and S12X controllers. Their flash memory is paged, and image files may hold it in several
// ways; the user says in which one.
#include "common/format.h"
#include "common/text.h"
#include "drivers/nxp/bdm.h"
#include "drivers/nxp/s12/clock.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kEeprom, kEmulatedEeprom = 3 };

const Condition kHasEeprom = Not(KeyIs("Mem_N", {2})), kHasEmulatedEeprom = KeyIs("Mem_N", {5});

// The user divides the data flash in units of 256 bytes.
constexpr std::uint32_t kPartitionUnit = 256, kWholeDataFlash = 128;

// What the controls of this name were set to when the device was accepted.
Text Preset(const char* control) {
  return [control](const Device& device) { return device.Conf(control); };
}

// Each source block has to hold the data of the target block with the same number.
bool SourcesFit(const Memory& memory) {
  const std::size_t blocks = Blocks(memory.Target()).size();
  return std::ranges::all_of(memory.sources, [blocks](const MemoryArea& source) {
    const std::size_t count = Blocks(source).size();
    return count == 0 || count == blocks;
  });
}

bool Accept(Device& device) {
  for (const char* control : {"osc_freq", "bus_freq", "synr", "refdiv", "postdiv"}) {
    device.SetConf(control, "");
  }
  device.SetConf("erpart", "0");
  device.SetConf("dfpart", std::to_string(kWholeDataFlash));
  if (!std::ranges::all_of(device.Memories(), SourcesFit)) return false;
  if (!kHasPll(device)) return true;
  device.SetConf("osc_freq", "16000000");
  return UpdateClock(device);
}

// An emulated EEPROM takes at least eight units of the data flash for each of its own.
std::uint32_t MostDataFlash(const Device& device) {
  return kWholeDataFlash - 8 * device.ConfNumber("erpart");
}

void AdjustDataFlash(Device& device) {
  const std::uint32_t emulated = device.ConfNumber("erpart");
  std::uint32_t dataFlash = std::min(device.ConfNumber("dfpart"), MostDataFlash(device));
  if (emulated == 0) dataFlash = kWholeDataFlash;
  if (emulated == 1) dataFlash = std::min(dataFlash, 116u);
  device.SetConf("dfpart", std::to_string(dataFlash));
}

std::vector<std::string> BufferMappings(const Device& device) {
  const Memory& flash = device.Slot(kFlash);
  std::vector<std::string> names = {ToLower(flash.Target().name)};
  for (const MemoryArea& source : flash.sources) names.push_back(ToLower(source.name));
  return names;
}

std::vector<Control> Controls() {
  std::vector<Control> standard = MakeStandardControls(
      {.clockDrive = kClockTwo, .protocols = {"BDM"}, .entryModes = {"reset", "por"}});
  MoveAfter(standard, "pps_uptime", "pps_dwtime");
  const char* special = "Special Options";
  const Condition hasClock = Not(KeyIs("Mod_CPU_ID", {2, 5, 6})),
                  hasEverything = Both(hasClock, Not(KeyIs("Mod_CPU_ID", {7})));
  // clang-format off
  return Join(standard, {
      {kCommunication, "bkgd_pullup", "BKGD pullup", OneOf({"enable", "disable"})},
      {kCommunication, "com_delay", "Communication delay (us)", Range(0, 10000000), "0"},
      {kCommunication, "osc_freq", "Oscillator Frequency (Hz)", OscillatorRule(), Preset("osc_freq"), {}, UpdateClock, hasClock},
      {kCommunication, "bus_freq", "Bus frequency", BusFrequencyRule(), Preset("bus_freq"), {}, UpdateClock, hasClock},
      {kCommunication, "synr", "SYNR", DividerRule("synr"), Preset("synr"), {}, {}, hasClock},
      {kCommunication, "refdiv", "REFDIV", DividerRule("refdiv"), Preset("refdiv"), {}, {}, hasClock},
      {kCommunication, "postdiv", "POSTDIV", DividerRule("postdiv"), Preset("postdiv"), {}, {}, hasEverything},
      {special, "data_source_layout", "Buffer Mapping", OneOfOrFirst(BufferMappings)},
      {special, "margin_verify", "Margin verify", OneOf({"disable", "enable"}), "enable", {}, {}, Not(KeyIs("Mod_CPU_ID", {2, 7}))},
      {special, "erpart", "Emulated EEPROM partition", Range(0, 16), Preset("erpart"), {}, AdjustDataFlash, hasEverything},
      {special, "dfpart", "Data Flash (D-Flash) partition", Range(0, MostDataFlash), Preset("dfpart"), {}, {}, hasEverything},
  });
  // clang-format on
}

// The blocks of a memory with their places in the image.
std::vector<SectorRange> MappedBlocks(const Device& device, Slot slot) {
  const Memory& memory = device.Slot(slot);
  const std::string& mapping = device.Conf("data_source_layout");
  std::vector<SectorRange> blocks =
      BuildSectorMap(memory, mapping).value_or(Blocks(memory.Target()));
  if (EqualsIgnoreCase(mapping, "dir_paged")) {
    // Two pages can be addressed without paging too.
    for (SectorRange& block : blocks) {
      if (block.source == 0xFD8000) block.source = 0x4000;
      if (block.source == 0xFF8000) block.source = 0xC000;
    }
  }
  return blocks;
}

// What lies within `size` bytes from an address on.
std::vector<SectorRange> Clipped(std::vector<SectorRange> blocks, std::uint32_t start,
                                 std::uint32_t size) {
  std::erase_if(blocks, [=](const SectorRange& block) {
    return size == 0 || block.end < start || block.start > start + size - 1;
  });
  for (SectorRange& block : blocks) {
    const std::uint32_t before = std::max(block.start, start) - block.start;
    block.source += before;
    block.start += before;
    block.end = std::min(block.end, start + size - 1);
  }
  return blocks;
}

// Without the part that the emulated EEPROM uses.
std::vector<SectorRange> DataFlash(const Device& device) {
  std::vector<SectorRange> blocks = MappedBlocks(device, kEeprom);
  const std::uint32_t units = device.ConfNumber("dfpart");
  if (units == kWholeDataFlash || !kHasEmulatedEeprom(device)) return blocks;
  return Clipped(std::move(blocks), device.Slot(kEeprom).Target().startAddress,
                 units * kPartitionUnit);
}

// The used part, which is at the end.
std::vector<SectorRange> EmulatedEeprom(const Device& device) {
  const MemoryArea& area = device.Slot(kEmulatedEeprom).Target();
  const std::uint32_t size = device.ConfNumber("erpart") * kPartitionUnit;
  return Clipped(MappedBlocks(device, kEmulatedEeprom), area.startAddress + area.memSize - size,
                 size);
}

CommandMemory MemoryOf(const char* word, Slot slot, RangeList ranges) {
  CommandMemory memory(word, slot);
  memory.ranges = std::move(ranges);
  return memory;
}

std::vector<CommandRow> Commands() {
  const CommandMemory flash = MemoryOf(
                          "flash", kFlash,
                          [](const Device&device) { return MappedBlocks(device, kFlash); }),
                      eeprom = MemoryOf("ee", kEeprom, DataFlash),
                      emulated = MemoryOf("ee", kEmulatedEeprom, EmulatedEeprom);
  const MemoryStep readChecksum{{"// Set volatile memory as source of the checksum start value",
                                 "#data -o set -c in -t volatile", kVolatileComment, kVolatileOut},
                                "read -v chks",
                                ZeroSource};
  constexpr unsigned kNoGroup = 0x40;  // listed with all commands only
  // clang-format off
  return {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseEverythingRow(),
      {"PARTION_MEMORY", 1, "partition", "eee", kNoGroup, "part", false, "Program Partiton memory",
       {"// Partition EEE/DFLASH memory", Command("partition -m eee")}, kHasEmulatedEeprom},
      Row("ERASE_FLASH", {{"// Erases memory"}, "erase", NoSource}, flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", kPlainBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (readout method)", true),
      DumpRow("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
      Row("ERASE_EE", {{"// Erases EEPROM memory"}, "erase", NoSource}, eeprom, "Erase EEPROM memory", false, kHasEeprom),
      Row("BLANKCHECK_EE", {{"// Blank Check EEPROM memory"}, "blankcheck", NoSource}, eeprom, "Blank Check EEPROM memory", true, kHasEeprom),
      Row("PROGRAM_EE", {{"// Programs EEPROM memory"}, "program"}, eeprom, "Program EEPROM memory", true, kHasEeprom),
      Row("VERIFY_EE_READ", {{"// Verifies EEPROM memory (readout method)"}, "verify -v read"}, eeprom, "Verify EEPROM memory (readout method)", true, kHasEeprom),
      DumpRow("READ_EE", {{"// Reads back EEPROM memory"}, "read"}, eeprom, "Read EEPROM memory", kHasEeprom),
      Row("PROGRAM_EEE", {{"// Programs Emulated EEPROM memory"}, "program"}, emulated, "Program Emulated EEPROM memory", true, kHasEmulatedEeprom),
      Row("VERIFY_EEE_READ", {{"// Verifies Emulated EEPROM memory (readout method)"}, "verify -v read"}, emulated, "Verify Emulated EEPROM memory (readout method)", true, kHasEmulatedEeprom),
      DumpRow("READ_EEE", {{"// Reads back Emulated EEPROM memory"}, "read"}, emulated, "Read Emulated EEPROM memory", kHasEmulatedEeprom),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (checksum method)"),
  };
  // clang-format on
}

// A line for each block of a memory: its addresses in the device and in each of the source areas.
std::string AddressTable(const Memory& memory, std::size_t sources) {
  const std::vector<SectorRange> target = Blocks(memory.Target());
  std::vector<std::vector<SectorRange>> columns = {target};
  for (std::size_t i = 0; i < sources; ++i) {
    const bool known = i < memory.sources.size();
    columns.push_back(known ? Blocks(memory.sources[i]) : std::vector<SectorRange>());
    if (columns.back().empty()) columns.back() = target;
  }
  std::string text;
  for (std::size_t block = 0; block < target.size(); ++block) {
    text += Format("%10s:", ToUpper(memory.name));
    for (const std::vector<SectorRange>& column : columns) {
      text += Format("    h%06X-h%06X", column[block].start, column[block].end);
    }
    text += "\r\n";
  }
  return text;
}

std::string Requirements(const Device& device) {
  const Memory& flash = device.Slot(kFlash);
  const auto column = [&flash](std::size_t source) {
    return source < flash.sources.size() ? ToUpper(flash.sources[source].name) : std::string();
  };
  const std::string rule = Repeat("\u00AF", 79) + "\r\n";
  return Format("Quazel! Image File Requirements for %s Device\r\n", device.Text("DeviceCode")) +
         rule +
         "The buffer mapping depends on the input file format.\r\n"
         "Please set the \"Buffer mapping\" option in \"Special options\" tab\r\n" +
         rule +
         Format("%10s     %s              %s              %s\r\n", "Memory",
                ToUpper(flash.Target().name), column(0), column(1)) +
         rule + AddressTable(flash, column(1).empty() ? 1 : 2) + "\r\n" +
         AddressTable(device.Slot(kEeprom), 1) + rule;
}

}  // namespace

DriverDefinition DefineDriver() {
  const std::vector<std::string> modules = {"Mod_MCU_ID", "Mod_CPU_ID", "Mod_BDM_ID", "Mod_CRG_ID",
                                            "Mod_FM_ID"};
  const std::vector<std::string> registers = {
      "Reg_Ppage_Addr", "Reg_Epage_Addr", "Reg_Gpage_Addr", "Reg_Rpage_Addr", "Reg_ID_Addr",
      "Reg_ID_Data",    "Reg_ID_Mask",    "Reg_COP_Addr",   "Reg_COP_Data",   "Reg_COP_Mask"};
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', registers},
                 {'L', modules},
                 {'S', {"PKC_Filename"}},
                 {'L', KernelKeys("PKC")},
                 {'L', {"VddMin", "VddMax", "VddDef", "CpuFreqMax", "ErpartMax", "DfpartMax"}}};
  driver.memories = {.slots = MemoryKeys::EverySlotBelow,
                     .unused = "NONE",
                     .startAddress = true,
                     .slotCapacity = 5};
  driver.accept = Accept;

  driver.groups = Join(kStandardGroups, {{"Special Options"}});
  driver.controls = Controls();
  driver.commands = Commands();
  driver.settings = Join({{"ver", {Hex({0x00010000})}},
                          {"mod0", {Hex({modules.begin(), modules.end()})}},
                          {"reg0", {Hex({registers.begin(), registers.end()})}},
                          {"mem0tch", {Technology(kFlash)}},
                          {"mem1tch", {Technology(kEeprom)}},
                          {"mem3tch", {Technology(kEmulatedEeprom)}},
                          {"mem0log", {LogicalArea(kFlash)}},
                          {"mem0tgt", {TargetArea(kFlash)}},
                          {"mem1tgt", {TargetArea(kEeprom)}},
                          {"mem3tgt", {TargetArea(kEmulatedEeprom)}}},
                         KernelSettings());
  driver.settingDigits = 8;
  driver.requirements.build = Requirements;
  return driver;
}

}  // namespace qz::driver
