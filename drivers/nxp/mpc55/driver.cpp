// MPC55xx controllers on JTAG.
#include "drivers/nxp/e200.h"

namespace qz::driver {
namespace {

const std::string kBank = "FLASH_CODE";
enum PllType { kEnhancedPll, kPlainPll };

std::optional<E200Pll> FindPll(const Device& device) {
  E200PllSearch search(device);
  if (device["FLL_TYPE"] == kEnhancedPll) {
    TryEnhancedPll(search, [](std::uint32_t divider) {
      const auto missing = {2u, 4u, 6u, 60u, 62u};
      return std::ranges::find(missing, divider) == missing.end();
    });
    return search.nearest;
  }
  for (std::uint32_t preDivider = 0; preDivider <= 4; ++preDivider) {
    const std::uint64_t reference = (10 * search.oscillator / (preDivider + 1) + 5) / 10;
    if (reference < 4000000 || reference > 20000000) continue;
    for (std::uint32_t divider = 0; divider <= 7; ++divider) {
      for (std::uint32_t multiplier = 0; multiplier <= 31; ++multiplier) {
        const std::uint64_t multiplied = reference * (multiplier + 4);
        if (multiplied < 48000000 || multiplied > device["FCPU_MAX"]) continue;
        search.Try({multiplier, preDivider, divider}, ((multiplied * 10 >> divider) + 5) / 10);
      }
    }
  }
  return search.nearest;
}

std::vector<std::string> PllFrequencies(const Device& device) {
  return E200PllFrequencies(device, 10000000);
}

std::vector<std::string> Bitrates(const Device& device) {
  std::vector<std::string> rates = {"8000000", "5000000", "1000000"};
  if (device.ConfNumber("pll_freq") >= 10000000) rates.insert(rates.begin(), "10000000");
  return rates;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join({{'L', {"ID"}}}, E200Keys(), E200BankKeys(kBank, 10),
                     {{'L',
                       {kBank + "_SHADOW_BLOCK_START", kBank + "_SHADOW_BLOCK_LEN",
                        kBank + "_SHADOW_BLOCK_ERASE_FLAG"}}});
  driver.accept = [](const Device& device) {
    return device["FLL_TYPE"] <= kPlainPll && !PllFrequencies(device).empty();
  };

  const char* advanced = "Advanced Options";
  driver.groups = Join(kStandardGroups, {{advanced}});
  driver.controls =
      Join(MakeStandardControls(
               {.vddDef = [](const Device& device) { return std::min(device["VddMax"], 5000u); },
                .clockMin = 100000,
                .protocols = {"jtag"},
                .emptySelectsFirst = true}),
           E200ClockControls({.oscillatorCaption = "External Oscillator Frequency (Hz)",
                              .pllFrequencies = PllFrequencies,
                              .bitrates = Bitrates,
                              .bitrateCaption = "Bitrate (Hz)",
                              .findPll = FindPll}),
           {SkipEraseIfBlank(advanced, OneOf({"disable", "enable"}))});

  const CommandMemory code{"code", E200Bank(kBank)};
  // clang-format off
  driver.commands = {
      PowerOnRow("code", true),
      ConnectRow("code"),
      EraseAllRow("code", "Chip Erase", true, "// Chip Erase"),
      Row("ERASE_CODE", {{"// Erases Code memory"}, "erase", NoSource}, code, "Erase Code memory"),
      Row("BLANKCHECK_CODE", {{"// Blank Checks Code memory"}, "blankcheck", NoSource}, code, "Blank Check Code memory", true),
      Row("PROGRAM_CODE", {{"// Programs Code memory"}, "program"}, code, "Program Code memory", true),
      Row("VERIFY_CODE_READ", {{"// Verifies Code memory (readout method)"}, "verify -v read"}, code, "Verify Code memory (readout method)"),
      Row("VERIFY_CODE_CHKS", {{"// Verifies Code memory (Checksum method)"}, "verify -v chks"}, code, "Verify Code memory (Checksum method)", true),
      Row("READ_CODE", {{"// Reads back Code memory"}, "read", ZeroSource}, code, "Read Code memory"),
  };
  // clang-format on

  driver.settings =
      E200Settings({E200BankInfo("ds_code_info", kBank),
                    E200LowBlocks("ds_code_l0", kBank, 0, 5),
                    E200LowBlocks("ds_code_l1", kBank, 5, 5),
                    {"ds_code_m_h_s",
                     {E200MidAndHighBlocks(kBank),
                      Bytes(4, {kBank + "_SHADOW_BLOCK_START", kBank + "_SHADOW_BLOCK_LEN",
                                kBank + "_SHADOW_BLOCK_ERASE_FLAG"})}}});
  driver.answers = {.groups = {GroupOf(code, "FLASH memory")}, .runEnd = ";"};
  driver.requirements = {.lines = {{"Device Memory (8-bit addr):             %08X-%08X",
                                    FirstAndLast(kBank + "_START", kBank + "_SIZE")}}};
  return driver;
}

}  // namespace qz::driver
