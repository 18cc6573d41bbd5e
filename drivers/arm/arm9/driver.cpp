// ARM9 controllers on JTAG. The programmer works with them through the boot loader of the second
// programming kernel.
#include <cmath>

#include "common/number_text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

// Whether the device's clock generator comes near `target` from an oscillator. Input divider,
// multiplier and output divider are tried for the smallest error; the frequency between multiplier
// and output divider must then be high enough.
bool FindClock(double oscillator, double target) {
  double bestError = 100, bestMultiplied = 0;
  for (int inputDivider = 1; inputDivider <= 63; ++inputDivider) {
    for (int multiplier = 1; multiplier <= 63; ++multiplier) {
      const double multiplied = multiplier * 2 * (oscillator / inputDivider);
      if (multiplied > 100000000) break;
      for (int index = 0; index <= 30; ++index) {
        const double clock = multiplied / (2 * (index == 0 ? 1 : 2 * index));
        const double error = std::abs(clock - target) / target * 100;
        if (error >= bestError) continue;
        bestError = error;
        bestMultiplied = multiplied;
        if (error == 0) return bestMultiplied >= 32000000;
      }
    }
  }
  return bestMultiplied >= 32000000;
}

// A frequency without a clock setting is refused without a message of its own.
bool CheckOscillator(const Device& device, const std::string& value, std::string& error) {
  if (const auto oscillator = ParseNumberText(value)) {
    for (const std::uint32_t target : {1000000u, 16000000u, 25000000u, 40000000u, 50000000u}) {
      const bool needed = target > *oscillator / 2 || target == 16000000;
      if (needed && !FindClock(*oscillator, target)) return false;
    }
  }
  return CheckRange(device, value, 2000000, 50000000, error);
}

// Keys of a programming kernel, in the order of its setting line.
std::vector<std::string> KernelKeys(const std::string& kernel) {
  std::vector<std::string> keys;
  for (const char* key : {"_SP_Addr", "_Start_Addr", "_OPS_Regs_Base_Addr", "_OPS_Data0_Addr",
                          "_OPS_Data1_Addr", "_OPS_Data_MaxSize"}) {
    keys.push_back(kernel + key);
  }
  return keys;
}

Condition HasKernel(const char* fileNameKey) {
  return [=](const Device& device) { return device.Text(fileNameKey) != "-"; };
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID", "Mod_CPU_ID", "JTAG_ID", "JTAG_ID_Mask"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'S', {"PKC_Filename", "PKC2_Filename"}},
                 {'L', KernelKeys("PKC"), HasKernel("PKC_Filename")},
                 {'L', KernelKeys("PKC2"), HasKernel("PKC2_Filename")},
                 {'W', {"VddMin", "VddMax", "VddDef", "CpuFreqMax"}}};
  driver.memories = {.slots = MemoryKeys::EverySlotBelow, .unused = "NONE"};

  driver.controls =
      Join(MakeStandardControls(
               {.clockDrive = kClockTwo, .protocols = {"JTAG"}, .entryModes = {"reset"}}),
           {{kCommunication, "com_delay", "Communication delay (us)", Range(0, 10000000), "1000"},
            BitrateRange(100000, 25000000, "4000000", "Bitrate (Hz)"),
            {kCommunication, "osc_freq", "Oscillator Frequency (Hz)", Checked(CheckOscillator),
             "16000000"}});

  driver.commands = {PowerOnRow("flash", true), ConnectRow("flash")};

  const auto kernelAddresses = [](const char* kernel) {
    const std::vector<std::string> keys = KernelKeys(kernel);
    return Hex({keys.begin(), keys.end()});
  };
  driver.settings = {{"ver", {Hex({0x00010000})}},
                     {"mod0", {Hex({"Mod_CPU_ID"})}},
                     {"reg0", {Hex({"JTAG_ID", "JTAG_ID_Mask"})}},
                     {"mem0tch", {Technology(0)}},
                     {"mem1tch", {Technology(1)}},
                     {"mem1log", {LogicalArea(0)}},  // of slot 0, whatever the name says
                     {"mem0tgt", {TargetArea(0)}},
                     {"mem1tgt", {TargetArea(1)}},
                     {"pkca", {kernelAddresses("PKC")}},
                     {"pkc2a", {kernelAddresses("PKC2")}},
                     {"pkc1", {Chars("PKC_Filename", 9)}, HasKernel("PKC_Filename")},
                     {"pkc2", {Chars("PKC2_Filename", 9)}, HasKernel("PKC2_Filename")}};
  return driver;
}

}  // namespace qz::driver
