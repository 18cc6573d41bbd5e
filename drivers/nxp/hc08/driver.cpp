// HC08 controllers in their monitor mode.
#include <algorithm>
#include <iterator>

#include "common/format.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

constexpr std::uint32_t kAreas = 10;
enum AreaKind { kFlash = 'F', kEeprom = 'E', kProtection = 'P' };

std::string AreaKey(char field, std::uint32_t area) {
  return Format("Mem_%c%u", field, area);
}

// One memory area when it is of this kind.
RangeList Area(std::uint32_t area, AreaKind kind) {
  return [=](const Device& device) -> std::vector<SectorRange> {
    if (device[AreaKey('T', area)] != static_cast<std::uint32_t>(kind)) return {};
    const std::uint32_t start = device[AreaKey('S', area)];
    return {{start, start, device[AreaKey('E', area)]}};
  };
}
Condition IsOfKind(std::uint32_t area, AreaKind kind) {
  return [=](const Device& device) { return !Area(area, kind)(device).empty(); };
}

RangeList Areas(AreaKind kind) {
  return [=](const Device& device) {
    std::vector<SectorRange> ranges;
    for (std::uint32_t area = 0; area < kAreas; ++area) {
      for (const SectorRange& range : Area(area, kind)(device)) ranges.push_back(range);
    }
    return ranges;
  };
}
const Condition kHasEeprom = [](const Device& device) { return !Areas(kEeprom)(device).empty(); };

const Condition kHasTrimming = Not(KeyIs("Trimm_Type", {0}));

std::uint32_t DefaultOscillator(const Device& device) {
  return std::min(2 * device["CpuFreqMax"], 16000000u);
}

// What the programmer can make from its 64 MHz, as far as the decimal number is a round one.
std::vector<std::string> ClockFrequencies(const Device& device) {
  std::vector<std::string> frequencies;
  for (std::uint32_t divider = 1; 64000000 / divider >= 2000000; ++divider) {
    const std::uint32_t frequency = 64000000 / divider;
    if (frequency <= 2 * device["CpuFreqMax"] && frequency % 10 == 0) {
      frequencies.push_back(std::to_string(frequency));
    }
  }
  return frequencies;
}

std::vector<std::string> OscillatorDividers(const Device& device) {
  const std::uint32_t divider = device["DIV_K"];
  std::vector<std::string> dividers = {std::to_string(divider)};
  if (device["Val_SxL07"] == 'D') dividers.insert(dividers.begin(), std::to_string(divider / 2));
  return dividers;
}

std::string Baudrate(const Device& device) {
  const double bus =
      static_cast<double>(device.ConfNumber("osc_freq")) / device.ConfNumber("osc_div");
  return Format("%.0f", bus * 1000 / device["fCPU2Baud"]);
}

std::string TestVoltage(const Device& device) {
  const std::uint32_t supply = device.ConfNumber("vddio");
  return std::to_string(device[supply < 3000 ? "Vpp2V7" : supply < 4000 ? "Vpp3V3" : "Vpp5V0"]);
}

std::vector<std::string> TrimFrequencies(const Device& device) {
  switch (device["Trimm_Type"]) {
    case 1: {
      std::vector<std::string> steps;
      for (int step = 127; step > 0; --step) steps.push_back(std::to_string(step * 76800));
      return steps;
    }
    case 2:
      return {"1000000"};
    case 3:
      return {"3200000"};
    case 4:
      return {"3200000", "2000000", "1000000"};
    case 5:
      return {"4000000"};
    case 6:
      return {"6400000", "3200000", "2000000", "1000000"};
    case 7:
      return {"6400000", "3200000"};
    default:
      return {};
  }
}

bool Accept(const Device& device) {
  for (std::uint32_t area = 0; area < device["Mem_N"]; ++area) {
    if (device[AreaKey('S', area)] > device[AreaKey('E', area)]) return false;
  }
  return device["DIV_K"] >= 2 && device["fCPU2Baud"] > 0 && !ClockFrequencies(device).empty() &&
         (!kHasTrimming(device) || !TrimFrequencies(device).empty());
}

// The value stays also when the bus would be too slow or too fast with it: oscillator and divider
// are set one after the other.
bool CheckBus(const Device& device, const std::string&, std::string& error) {
  const std::uint32_t bus = device.ConfNumber("osc_freq") / device.ConfNumber("osc_div");
  if (bus >= 900000 && bus <= 8500000) return true;
  error = "Bus Frequency (OSC/fDIV) value: Out of range.";
  return false;
}

std::vector<Control> Controls() {
  std::vector<Control> controls = MakeStandardControls({.resetUpTime = "10000",
                                                        .resetDownTime = "10000",
                                                        .clockDefault = {},
                                                        .ppsDownTime = "1000",
                                                        .protocols = {"mon08"}});
  Find(controls, "clkio_freq").rule = OneOf(ClockFrequencies);
  const auto timesTwo = [](const char* key) {
    return Value([key](const Device& device) { return 2 * device[key]; });
  };
  Control oscillator{kCommunication, "osc_freq", "External oscillator frequency (Hz)",
                     Range(timesTwo("CpuFreqMin"), timesTwo("CpuFreqMax")),
                     Decimal(DefaultOscillator)};
  Control divider{kCommunication, "osc_div", "Oscillator divisor", OneOf(OscillatorDividers)};
  oscillator.rule.checkAfter = divider.rule.checkAfter = CheckBus;
  controls =
      Join(controls, {oscillator,
                      divider,
                      BitrateBy(ShownOnly(Baudrate), {}, "Baudrate (bps)"),
                      {kCommunication, "bit_speed", "Bit speed", OneOf({"default"})},
                      {kCommunication, "vtst", "IRQ VTST voltage (mV)", ShownOnly(TestVoltage)}});

  const char* password = "Password";
  controls.push_back(
      {password,
       "password_src",
       "Password verification from",
       OneOf({"file", "constant"}),
       {},
       "Select the source of the passwords needed to bypass the security feature of the device "
       "(blank devices have all passwords set to HFF).\n"});
  for (int byte = 0; byte < 8; ++byte) {
    controls.push_back({password, Format("password_value%d", byte),
                        Format("Password value [%x]", 0xFFF6 + byte), Range(0, 255), "hFF"});
  }

  // Devices without trimming have these controls too, but no page shows them.
  const char* trimming = "Trimming";
  const Choices modes = [](const Device& device) {
    if (!kHasTrimming(device)) return std::vector<std::string>();
    return std::vector<std::string>{"enable", "disable"};
  };
  const Text precision = [](const Device& device) { return kHasTrimming(device) ? "2" : ""; };
  const Text address = [](const Device& device) {
    return kHasTrimming(device) ? Format("h%04X", device["Trimm_Addr"]) : std::string();
  };
  return Join(
      controls,
      {{trimming, "trim_mode", "Enable trimming programming", OneOf(modes)},
       {trimming, "trim_value", "Internal reference oscillator (Hz)", OneOf(TrimFrequencies)},
       {trimming, "trim_precision", "Trimming precision (%)", Range(1, 10), precision},
       {trimming, "trim_addr", "Address", Range(0, 0xFFFF), address}});
}

// The flash block protect register is programmed like flash memory, after it.
CommandRow FlashRow(const char* name, const MemoryStep& step, const char* caption,
                    bool checked = false) {
  CommandRow row = Row(name, step, {"flash", Areas(kFlash)}, caption, checked);
  for (std::uint32_t area = 0; area < kAreas; ++area) {
    row.lines.push_back(
        When(IsOfKind(area, kProtection),
             {"// FLASH block protect location (FLBPR register)",
              Ranges(step.keyword, "flash", Area(area, kProtection), step.source)}));
  }
  return row;
}

CommandRow EepromRow(const char* name, const MemoryStep& step, const char* caption,
                     bool checked = false) {
  return Row(name, step, {"ee", Areas(kEeprom)}, caption, checked, kHasEeprom);
}

std::vector<CommandRow> Commands() {
  CommandRow eraseAll =
      EraseAllRow("flash", "Erases all memory", true, "// Erases all memory (Flash and EEPROM)");
  eraseAll.operations = kEveryGroup;
  // clang-format off
  return {
      ConnectRow("flash"),
      eraseAll,
      FlashRow("BLANKCHECK_FLASH", {{"// Blank Check Flash memory"}, "blankcheck", NoSource}, "Blank Check Flash memory"),
      FlashRow("PROGRAM_FLASH", {{"// Programs Flash memory"}, "program"}, "Program Flash memory", true),
      FlashRow("VERIFY_FLASH_READ", {{"// Verifies Flash memory (readout method)"}, "verify -v read"}, "Verify Flash (readout method)", true),
      FlashRow("VERIFY_FLASH_CHKS", {{"// Verifies Flash memory (checksum method)"}, "verify -v chks"}, "Verify Program memory (checksum method)"),
      EepromRow("BLANKCHECK_EEPROM", {{"// Blank Check EEPROM memory"}, "blankcheck", NoSource}, "Blank Check EEPROM memory"),
      EepromRow("PROGRAM_EEPROM", {{"// Programs EEPROM memory"}, "program"}, "Program EEPROM memory", true),
      EepromRow("VERIFY_EEPROM_READ", {{"// Verifies EEPROM memory (readout method)"}, "verify -v read"}, "Verify EEPROM (readout method)", true),
      EepromRow("VERIFY_EEPROM_CHKS", {{"// Verifies EEPROM memory (checksum method)"}, "verify -v chks"}, "Verify EEPROM memory (checksum method)"),
      FlashRow("READ_FLASH", {{"// Reads Flash memory"}, "read"}, "Read Flash memory"),
      EepromRow("READ_EEPROM", {{"// Reads EEPROM memory"}, "read"}, "Read EEPROM memory"),
  };
  // clang-format on
}

// Some devices need a way of their own.
std::uint32_t IsSpecial(const Device& device) {
  constexpr const char* kSpecial[] = {"MC68HLC908QT1", "MC68HLC908QT2", "MC68HLC908QT4",
                                      "MC68HLC908QY1", "MC68HLC908QY2", "MC68HLC908QY4",
                                      "MC68HC908QF4"};
  const std::string& code = device.Text("DeviceCode");
  return std::ranges::find(kSpecial, code) != std::end(kSpecial);
}

void AddMap(const Device& device, SettingValues& out) {
  out.Bytes(device["Mem_N"], 4);
  for (std::uint32_t area = 0; area < kAreas; ++area) {
    for (const char field : {'S', 'E', 'T'}) out.Bytes(device[AreaKey(field, area)], 2);
  }
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"VddMin", "VddMax", "VddDef", "Vpp2V7", "Vpp3V3", "Vpp5V0"}},
                 {'L', {"CpuFreqMin", "CpuFreqMax"}},
                 {'B', {"RowSize", "Internal_OSC"}},
                 {'C', {"RST_VTST"}},
                 {'B', {"DIV_K"}},
                 {'C', {"Val_SxL03", "Val_SxL06", "Val_SxL07"}},
                 {'B', {"Trimm_Type"}},
                 {'W', {"Trimm_Addr", "Prot_Addr"}},
                 {'L', {"fCPU2Baud"}},
                 {'W', {"Mem_N"}},
                 {.type = 'W', .names = {"Mem_S%d", "Mem_E%d"}, .count = "Mem_N", .room = kAreas},
                 {.type = 'C', .names = {"Mem_T%d"}, .count = "Mem_N", .room = kAreas},
                 {'W', {"PKC_Ultra"}},
                 {'C', {"PKC_Type"}},
                 {'W', {"PKC_BootAddr", "PKC_AppAddr", "PKC_VarAddr"}},
                 {'S', {"PKC_Filename"}}};
  driver.accept = Accept;

  driver.groups = Join(kStandardGroups, {{"Password"}, {"Trimming", {}, kHasTrimming}});
  driver.controls = Controls();
  driver.commands = Commands();
  // The supply is switched off at the end, though no command switches it on.
  driver.powerIsOn = true;

  driver.settings = {
      {"map", {AddMap}},
      {"cpu",
       {Bytes(1, {IsSpecial, "RowSize", "Internal_OSC", "RST_VTST", "DIV_K", "Val_SxL03",
                  "Val_SxL06", "Val_SxL07", "Trimm_Type"}),
        Bytes(2, {"Trimm_Addr", "Prot_Addr"}), Bytes(4, {"fCPU2Baud"})}},
      {"pkca",
       {Bytes(2, {"PKC_Ultra", "PKC_Type", "PKC_BootAddr", "PKC_AppAddr", "PKC_VarAddr", 0})}},
      {"pkc1", {Chars("PKC_Filename", 9)}}};
  return driver;
}

}  // namespace qz::driver
