// ARM7 controllers on JTAG. Some of them can have an external memory, which the programmer then
// programs through them.
#include <algorithm>
#include <bit>

#include "common/number_text.h"
#include "drivers/arm/arm7_arm9.h"

namespace qz::driver {
namespace {

// The flash memory is slot 1 because slot 0 is the RAM; the commands, the answers and the first
// slot of the requirements all rely on this.
enum Slot { kRam, kFlash };
// These are compared with DescManufacturer, so the numbers must match the device data. kNxp
// follows as 2 and kStMicroelectronics as 3; 4 and 5 have no name here.
enum Maker { kAtmel = 1, kNxp, kStMicroelectronics, kAnalogDevices = 6 };
enum Family { kStr7 = 7, kAduc70 = 8 };

// The order matters: kHasExternalMemory is made from kHasNoExternalMemory, which has to be
// initialised before it.
const Condition kIsAnalogDevices = KeyIs("DescManufacturer", {kAnalogDevices}),
                kHasNoExternalMemory = KeyIs("N_EXTMEM", {0}),
                kHasExternalMemory = Not(kHasNoExternalMemory),
                kHasPll = KeyIs("Mod_CLOCK_ID", {2});

struct Pll {
  std::uint32_t multiplier = 0, clock = 0, divider = 0;
};

// The highest core clock that the oscillator allows, and the divider that keeps the PLL's own
// oscillator below its limit. All 0 when no clock is possible.
Pll SelectPll(const Device& device) {
  const std::uint32_t oscillator = device.ConfNumber("osc_freq");
  // The division rounds down, so the clock never exceeds the bus limit: a limit of 60000000 and an
  // oscillator of 14745600 give a multiplier of 4 and a clock of 58982400. An oscillator of 0 is
  // caught before it can divide.
  const std::uint32_t multiplier = oscillator == 0 ? 0 : device["BUS_FreqMax"] / oscillator;
  // An oscillator above the bus limit also gives a multiplier of 0; leaving here keeps the clock
  // from being 0 in the division below.
  if (multiplier == 0) return {};
  const float clock = static_cast<float>(multiplier * oscillator);
  // With a clock of 58982400 and a PLL_VCCO_FreqMax of 320000000 this is 320000000 / 117964800,
  // cut from 2.7 to 2.
  const auto ratio =
      static_cast<std::uint32_t>(static_cast<float>(device["PLL_VCCO_FreqMax"]) / (2 * clock));
  // bit_floor takes the next lower power of two, so a ratio of 5 gives 4, and 8 is the upper
  // bound. A ratio of 0 stays 0, which means that even twice the clock is above the limit.
  return {multiplier, static_cast<std::uint32_t>(clock), std::min(std::bit_floor(ratio), 8u)};
}

// The member pointer picks the field of Pll to show, so one function serves all three controls.
// The text comes from a new SelectPll call each time the rule runs, and so follows the oscillator
// frequency the user has entered.
Control PllControl(const char* name, const char* caption, std::uint32_t Pll::*value) {
  return {.group = "Clock Settings",
          .name = name,
          .caption = caption,
          .rule = ShownOnly(
              [value](const Device& device) { return std::to_string(SelectPll(device).*value); }),
          .when = kHasPll};
}

Control Bitrate() {
  // The upper limit depends on the family: 1 MHz for kStr7, 10 MHz for kAduc70 and 25 MHz for the
  // others.
  const Value maximum = [](const Device& device) -> std::uint32_t {
    switch (device["DescFamily"]) {
      case kStr7:
        return 1000000;
      case kAduc70:
        return 10000000;
      default:
        return 25000000;
    }
  };
  // The usual 4000000 would lie above the limit of kStr7, so that family starts at 1000000, which
  // is its maximum. kAduc70 starts there too, although it may go up to 10000000.
  return BitrateRange(100000, maximum, [](const Device& device) {
    return KeyIs("DescFamily", {kStr7, kAduc70})(device) ? "1000000" : "4000000";
  });
}

// The first value of a control of the external memory, for the makers whose boards are known.
Text ByMaker(const char* atmel, const char* stMicroelectronics, const char* others = "") {
  // The lambda copies the three pointers and not the characters, so the arguments must outlive it,
  // as string literals do.
  return [=](const Device& device) {
    switch (device["DescManufacturer"]) {
      case kAtmel:
        return atmel;
      case kStMicroelectronics:
        return stMicroelectronics;
      default:
        return others;
    }
  };
}

std::vector<Control> Controls() {
  std::vector<Control> controls = KernelPairControls();
  // This changes the shared control in place, so it has to be done before the controls are joined
  // into the result. Analog Devices parts start at 12000 and the others at their own VddDef.
  Find(controls, "pps_voltage").initial = [](const Device& device) {
    return kIsAnalogDevices(device) ? "12000" : std::to_string(device["VddDef"]);
  };
  // Analog Devices parts start with an empty oscillator field, the others with the lowest
  // frequency their range allows.
  const Text oscillator = [](const Device& device) {
    return kIsAnalogDevices(device) ? "" : std::to_string(device["EOSC_FreqMin"]);
  };
  const char *protection = "Protection", *external = "External Memory";
  const std::vector<Control> own = {
      Bitrate(),
      {"Clock Settings", "osc_freq", "External oscillator frequency (Hz)",
       Range("EOSC_FreqMin", "EOSC_FreqMax"), oscillator},
      {"Operation Options", "skip_erase_if_blank", "Blank check before erase",
       OneOf({"enable", "disable"})},
      {protection, "fee0pro", "FEE0PRO value", Range(0, 0xFFFFFFFF)},
      {protection, "fee0adr", "FEE0ADR value", Range(0, 0xFFFF)},
      {protection, "fee0dat", "FEE0DAT value", Range(0, 0xFFFF)}};
  // These names are read back elsewhere: ExternalRange looks up extmem1_addr and extmem1_size, so
  // a name changed here has to change there as well.
  const std::vector<Control> externalMemory = {
      {external, "extmem1_addr", "Start address", Range(0, 0xFFFFFFFF),
       ByMaker("h60000000", "h60000000"),
       "Write the buffer address where you have store the programming data"},
      {external, "extmem1_size", "Size", Range(0, 0xFFFFFFFF), ByMaker("h00004000", "h00100000"),
       "Write the external memory size according with the device specification"},
      {external,
       "extmem1_kernel",
       "Programming kernel name",
       {},
       ByMaker("\\drivers\\at25128_01.bin", "\\drivers\\s29al008j_01.bin", "\\drivers\\"),
       "Insert here the programming kernel's pathname.\r\n"
       "NOTE: Upload in the programmer the kernel"}};
  return Join(
      controls, own, OnlyFor(kHasExternalMemory, externalMemory),
      {PllControl("bus_freq", "CCLK Frequency", &Pll::clock),
       PllControl("msel", "MSEL", &Pll::multiplier), PllControl("psel", "PSEL", &Pll::divider)});
}

// Where the user says that it is, also with a size of 0.
std::vector<SectorRange> ExternalRange(const Device& device) {
  // 0u - 1 wraps around to 0xFFFFFFFF, so a device without external memory gets the whole 32-bit
  // address range.
  if (kHasNoExternalMemory(device)) return {{0, 0, 0u - 1}};
  const std::uint32_t start = device.ConfNumber("extmem1_addr");
  // The end is inclusive: a start of h60000000 and a size of h00004000 end at 0x60003FFF. A size
  // of 0 puts the end one below the start.
  return {{start, start, start + device.ConfNumber("extmem1_size") - 1}};
}

std::vector<CommandRow> Commands() {
  // The flash is found by its slot, but the external memory has no slot in the device data, so its
  // range comes from a function that reads the user's entries.
  const CommandMemory flash{"flash", kFlash}, external{"extmem1", ExternalRange};
  const MemoryStep readChecksum{
      {kVolatileComment, kVolatileOut, "// Reads back memory (checksum method)"},
      "read -v chks",
      ZeroSource};
  // clang-format off
  const std::vector<CommandRow> common = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      EraseAllRow("flash", "Unprotect and Erase FLASH memory", false, "// Unprotect and Erase all memories"),
      Row("ERASE_FLASH", {{"// Erases memory"}, "erase", NoSource}, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kPlainBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (readout method)", true),
      Row("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
  };
  const std::vector<CommandRow> externalMemory = {
      Row("ERASE_EXT1", {{"// Erases external memory"}, "erase", NoSource}, external, "Erase External memory"),
      Row("BLANKCHECK_EXT1", {{"// Blank Check external memory"}, "blankcheck", NoSource}, external, "Blank Check External memory"),
      Row("PROGRAM_EXT1", {{"// Programs external memory"}, "program"}, external, "Program External memory"),
      Row("VERIFY_EXT1_READ", {{"// Verifies external memory (readout method)"}, "verify -v read"}, external, "Verify External memory (readout method)"),
      Row("READ_EXT1", {{"// Reads back external memory"}, "read", ZeroSource}, external, "Read External memory"),
  };
  // These rows need an Analog Devices part that has no external memory, which is the same
  // condition that ERASE_ALL gets below.
  const std::vector<CommandRow> analogDevices = {
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (checksum method)"),
      {"PROTECT", 1, "protect", "-", kEveryGroup, "flash", false, "Set Protection", {"// Set protection", Command("protect")}},
  };
  // clang-format on
  const Condition onlyAnalogDevices = Both(kHasNoExternalMemory, kIsAnalogDevices);
  std::vector<CommandRow> rows = Join(common, OnlyFor(kHasExternalMemory, externalMemory),
                                      OnlyFor(onlyAnalogDevices, analogDevices));
  // ERASE_ALL stands among the common rows to keep its place near the top of the list, so its
  // condition is set afterwards, on the joined copy; common itself is const.
  Find(rows, "ERASE_ALL").when = onlyAnalogDevices;
  return rows;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  // The conditions, SelectPll and the controls above look up values by these names, such as
  // N_EXTMEM, Mod_CLOCK_ID and BUS_FreqMax, so a key renamed here has to be renamed there too.
  driver.keys = {{'L', {"ID", "DescManufacturer", "DescFamily", "RegJTAG_ID", "RegJTAG_ID_MASK"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"Mod_CPU_ID", "Mod_CLOCK_ID"}},
                 {'K', {"PKC_Filename", "PKC2_Filename"}},
                 {'L', KernelKeys("PKC")},
                 {'L', KernelKeys("PKC2")},
                 {'L', {"VddMin", "VddMax", "VddDef", "CpuFreqMax", "N_EXTMEM"}},
                 {'L', {"IOSC_FreqMin", "EOSC_FreqMin", "EOSC_FreqMax"}},
                 {'L', {"PLL_VCCO_FreqMin", "PLL_VCCO_FreqMax", "BUS_FreqMin", "BUS_FreqMax"}}};
  driver.memories = {.slots = MemoryKeys::EverySlotBelow, .unused = "NONE", .startAddress = true};

  // The names must equal the group names in Controls(). The conditions act on whole groups, which
  // is why fee0pro, fee0adr and fee0dat carry none of their own.
  driver.groups =
      Join(kStandardGroups, {{"Operation Options"},
                             {"Protection", {}, kIsAnalogDevices},
                             {"Clock Settings", "Target Clock Settings", Not(kIsAnalogDevices)},
                             {"External Memory", {}, kHasExternalMemory}});
  driver.controls = Controls();
  driver.commands = Commands();
  // The lines that identify the device go in front of the shared ones for memories and kernels.
  driver.settings = Join({{"ver", {Hex({0x01010100})}},
                          {"mod0", {Hex({"Mod_CPU_ID", "Mod_CLOCK_ID"})}},
                          {"reg0", {Hex({"RegJTAG_ID", "RegJTAG_ID_MASK"})}},
                          {"desc", {Hex({"DescManufacturer", "DescFamily"})}}},
                         KernelPairSettings());

  const Text bits = "8";
  driver.answers = {.groups = {{.name = "flash",
                                .runs = SlotRuns(kFlash),
                                .description = "Flash memory",
                                .bitSize = bits},
                               {.name = "extmem1",
                                .runs = RunsOf(ExternalRange),
                                .description = "External Memory",
                                .bitSize = bits,
                                .when = kHasExternalMemory},
                               {.name = "fee0pro",
                                .runs = OneRun(0xFFFF0E1C, 4),
                                .description = "Protection register",
                                .bitSize = bits,
                                .when = [](const Device&) { return false; }}},
                    .anyNameHasRuns = true,
                    .anyNameHasBitSize = true};
  driver.requirements = {.ruleLength = 73, .ruleCharacter = "_", .slots = 4, .firstSlot = 1};
  return driver;
}

}  // namespace qz::driver
