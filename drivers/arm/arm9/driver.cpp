// ARM9 controllers on JTAG. The programmer works with them through the boot loader of the second
// programming kernel.
#include "common/number_text.h"
#include "drivers/arm/arm7_arm9.h"
#include "drivers/framework/pll_search.h"

namespace qz::driver {
namespace {

// A frequency without a clock setting is refused without a message of its own.
bool CheckOscillator(const Device& device, const std::string& value, std::string& error) {
  // A text that is not a number skips the search for dividers and is left to CheckRange.
  if (const auto oscillator = ParseNumberText(value)) {
    for (const std::uint32_t target : {1000000u, 16000000u, 25000000u, 40000000u, 50000000u}) {
      // 16 MHz is needed in every case, the other targets only if they exceed half the oscillator
      // frequency. At 16000000 the half is 8000000, so 1000000 is skipped and the other four are
      // tested.
      const bool needed = target > *oscillator / 2 || target == 16000000;
      if (needed && FindPllDividers(*oscillator, target).multiplied < 32000000) return false;
    }
  }
  return CheckRange(device, value, 2000000, 50000000, error);
}

// The file name "-" stands for no kernel. The lambda keeps only the pointer, so the key has to be
// a string literal or live as long as the condition.
Condition HasKernel(const char* fileNameKey) {
  return [=](const Device& device) { return device.Text(fileNameKey) != "-"; };
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  // The keys of a kernel are asked for only if its file name is not "-", a test that needs the
  // file names from the row before them.
  driver.keys = {{'L', {"ID", "Mod_CPU_ID", "JTAG_ID", "JTAG_ID_Mask"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'K', {"PKC_Filename", "PKC2_Filename"}},
                 {'L', KernelKeys("PKC"), HasKernel("PKC_Filename")},
                 {'L', KernelKeys("PKC2"), HasKernel("PKC2_Filename")},
                 {'W', {"VddMin", "VddMax", "VddDef", "CpuFreqMax"}}};
  driver.memories = {.slots = MemoryKeys::EverySlotBelow, .unused = "NONE"};

  driver.controls =
      Join(KernelPairControls(), {BitrateRange(100000, 25000000, "4000000", "Bitrate (Hz)"),
                                  {kCommunication, "osc_freq", "Oscillator Frequency (Hz)",
                                   Checked(CheckOscillator), "16000000"}});

  driver.commands = {PowerOnRow("flash", true), ConnectRow("flash")};

  driver.settings = Join({{"ver", {Hex({0x00010000})}},
                          {"mod0", {Hex({"Mod_CPU_ID"})}},
                          {"reg0", {Hex({"JTAG_ID", "JTAG_ID_Mask"})}}},
                         KernelPairSettings());
  // The lines come from the shared list without a condition, so it is added here by name, matching
  // the one on the keys.
  Find(driver.settings, "pkc1").when = HasKernel("PKC_Filename");
  Find(driver.settings, "pkc2").when = HasKernel("PKC2_Filename");
  return driver;
}

}  // namespace qz::driver
