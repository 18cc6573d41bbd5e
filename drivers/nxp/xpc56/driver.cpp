// MPC56xx and SPC56x controllers on JTAG.
#include "drivers/nxp/e200.h"

namespace qz::driver {
namespace {

constexpr std::uint32_t kCodeBanks = 3;
const std::string kDataBank = "FLASH_DATA_BANK_0";
std::string CodeBank(std::uint32_t bank) {
  return Format("FLASH_CODE_BANK_%u", bank);
}

const Condition kHasData = Not(KeyIs("FLASH_DATA_BANKS_NUM", {0})),
                kHasShadow = Not(KeyIs("SHADOW_SUPPORTED", {0})),
                kHasInternalOscillator = KeyIs("FLL_TYPE", {3});

std::optional<E200Pll> FindPll(const Device& device) {
  const std::uint32_t type = device["FLL_TYPE"];
  if (type > 4) return std::nullopt;
  E200PllSearch search(device);
  if (type == 0 || type == 4) {
    TryEnhancedPll(search, [](std::uint32_t divider) { return divider == 0 || divider % 2 == 1; });
    return search.nearest;
  }
  const auto tryOne = [&search](const E200Pll& pll) {
    const std::uint64_t multiplied =
        (pll.multiplier * search.oscillator * 10 / (pll.preDivider + 1) + 5) / 10;
    if (multiplied < 256000000 || multiplied > 512000000) return;
    search.Try(pll, ((multiplied * 10 >> (pll.divider + 1)) + 5) / 10);
  };
  // Of equally good settings the first is taken, so the order of the loops matters.
  for (std::uint32_t preDivider = 0; preDivider <= 14; ++preDivider) {
    if (type == 1) {
      const std::uint64_t reference = 10 * search.oscillator / (preDivider + 1);
      if (reference < 39999995 || reference > 400000004) continue;
      for (std::uint32_t divider = 0; divider <= 3; ++divider) {
        for (std::uint32_t multiplier = 32; multiplier <= 96; ++multiplier) {
          tryOne({multiplier, preDivider, divider});
        }
      }
    } else {
      for (std::uint32_t multiplier = 32; multiplier <= 96; ++multiplier) {
        for (std::uint32_t divider = 0; divider <= 3; ++divider) {
          tryOne({multiplier, preDivider, divider});
        }
      }
    }
  }
  return search.nearest;
}

std::vector<std::string> PllFrequencies(const Device& device) {
  std::vector<std::string> frequencies = E200PllFrequencies(device, 20000000);
  frequencies.push_back("0");  // without the PLL
  return frequencies;
}

std::vector<std::string> Bitrates(const Device& device) {
  const std::uint32_t pll = device.ConfNumber("pll_freq");
  return JtagClocks(device["JTAG_FREQ_MAX"], pll != 0 ? pll : device.ConfNumber("osc_freq"));
}

std::string PasswordSourceNotes(const Device& device) {
  const bool two = device[CodeBank(0) + "_SHADOW_BLOCKS_NUM"] == 2;
  const std::uint32_t password =
      device[CodeBank(0) + (two ? "_SHADOW_BLOCK_1_START" : "_SHADOW_BLOCK_0_START")] + 0x3DD8;
  return Format(
      "constant: the password is loaded from the text box below.\n"
      "file: the password is loaded from the image file at address range h%04X-h%04X.",
      password, password + 7);
}

std::vector<Control> Controls() {
  std::vector<Control> clock =
      E200ClockControls({.source =
                             [](const Device& device) {
                               return kHasInternalOscillator(device) ? "internal" : "external";
                             },
                         .oscillatorCaption = "Oscillator Frequency (Hz)",
                         .pllFrequencies = PllFrequencies,
                         .bitrates = Bitrates,
                         .bitrateCaption = "Communication frequency (Hz)",
                         .findPll = FindPll});
  Control& oscillator = Find(clock, "osc_freq");
  oscillator.initial = [](const Device& device) {
    return kHasInternalOscillator(device) ? std::to_string(device["IOSC_FREQ_DEF"]) : "10000000";
  };
  oscillator.rule = Checked([external = oscillator.rule.check](
                                const Device& device, std::string& value, std::string& error) {
    if (!kHasInternalOscillator(device)) return external(device, value, error);
    value = device.Conf("osc_freq");  // it can't be changed
    return true;
  });
  const auto caption = [](const char* usual, const char* ofType2) {
    return [=](const Device& device) { return device["FLL_TYPE"] == 2 ? ofType2 : usual; };
  };
  Find(clock, "pll_mfd").caption = caption("PLL MFD (Multiplier)", "PLL NDIV (Multiplier)");
  Find(clock, "pll_prediv").caption = caption("PLL PREDIV (Divisor)", "PLL IDF (Divisor)");
  Find(clock, "pll_rfd").caption = caption("PLL RFD (Divisor)", "PLL ODF (Divisor)");

  const char *security = "Security", *advanced = "Advanced";
  const std::string passwordNotes =
      "This MCU function prevents the Flash memory from being read out by anyone other than the "
      "user.\t\t   \nThe provided security code must match the security code written to the flash "
      "memory of the MCU.\t\t   \nDepending on the values stored in the censorship word and serial "
      "boot control word in the shadow row of\t\t   \nthe internal Flash memory, accessing the "
      "internal memories can be enabled or disabled.\t\t   \n"
      "ChipErase level\t\t    Address range\t\t   " +
      std::string(58, '-');
  return Join(
      MakeStandardControls({.resetDrives = {"opendrain", "pushpull"},
                            .resetDriveDefault = "opendrain",
                            .clockDriveCaption = kSxL04Drive,
                            .clockFrequencyCaption = kSxL04Frequency,
                            .clockMin = 100000,
                            .protocols = {"jtag"},
                            .emptySelectsFirst = true}),
      clock,
      {{security,
        "password_mode",
        "Password mode",
        OneOfOrFirst({"disable", "enable"}),
        {},
        passwordNotes},
       {security,
        "password_src",
        "Password verification from",
        OneOfOrFirst({"constant", "file"}),
        {},
        PasswordSourceNotes},
       {security, "password_value", "Password value",
        Bracketed("Wrong ID Code string: the right syntax is [PDW1 PDW2 PDW3 PDW4 PDW5 PDW6 PDW7 "
                  "PDW8]",
                  2, AllowInnerBrackets),
        "[hFF hFF hFF hFF hFF hFF hFF hFF]"},
       {advanced,
        "code_erase_H",
        "Erase Code Memory (enhanced method)",
        OneOf({"disable", "enable"}),
        {},
        "If this option is enabled, an erase of the code memory will be performed during the "
        "programming entry."},
       SkipEraseIfBlank(advanced)});
}

// Each flash bank is a memory of its own for the programmer. Those that a device lacks have no
// ranges.
struct Bank {
  std::string name;
  RangeList ranges;
};
using Banks = std::vector<Bank>;

// The shadow blocks of a code bank.
RangeList ShadowBlocks(const std::string& bank) {
  return [bank](const Device& device) {
    std::vector<SectorRange> blocks;
    for (std::uint32_t i = 0; i < device[bank + "_SHADOW_BLOCKS_NUM"]; ++i) {
      const std::string block = Format("%s_SHADOW_BLOCK_%u_", bank, i);
      for (const SectorRange& range : OneRange(block + "START", block + "LEN")(device)) {
        blocks.push_back(range);
      }
    }
    return blocks;
  };
}

Lines On(const char* comment, const char* keyword, const Banks& banks, Source source = WithSource) {
  Lines lines = {comment};
  for (const Bank& bank : banks) lines.push_back(Ranges(keyword, bank.name, bank.ranges, source));
  return lines;
}

// All commands share the dump file, so each goes on behind the one before.
Lines ReadBack(const char* comment, const Banks& banks) {
  return {comment, SwitchOutput(false), CommandLines([banks](const CommandContext& context) {
            std::uint32_t& offset = context.state.resultOffset;
            for (const Bank& bank : banks) {
              for (SectorRange range : bank.ranges(context.device)) {
                range.source = offset;
                if (!EmitRange("read -v read", bank.name, range, context)) return false;
                offset += range.end - range.start + 1;
              }
            }
            return true;
          })};
}

Lines ReadBackChecksums(const char* comment, const Banks& banks) {
  Lines lines = {comment, SwitchOutput(true)};
  for (const Bank& bank : banks) lines.push_back(ReadChecksums(bank.name, bank.ranges));
  return lines;
}

std::vector<CommandRow> Commands() {
  const Banks data = {{"data_0", E200Bank(kDataBank)}};
  Banks code, shadow;
  for (std::uint32_t bank = 0; bank < kCodeBanks; ++bank) {
    code.push_back({Format("code_%u", bank), E200Bank(CodeBank(bank))});
    shadow.push_back({Format("code_%u_shadow", bank), ShadowBlocks(CodeBank(bank))});
  }
  // The host asks for the lines of every command, so it needs no keywords.
  const auto row = [](const char* name, Operation operation, Text caption, bool checked,
                      Lines lines, Condition when = {}) {
    return CommandRow{name,
                      0,
                      "-",
                      "-",
                      operation,
                      "flash",
                      checked,
                      std::move(caption),
                      std::move(lines),
                      std::move(when)};
  };
  const Condition onlyShadow = Both(kHasShadow, Not(kHasData));
  const Text eraseAll = [=](const Device& device) {
    if (!kHasShadow(device)) return "Chip Erase";
    return kHasData(device) ? "Chip Erase (Code and Data memory)" : "Chip Erase (Code memory)";
  };
  const Text verifyChecksum = [=](const Device& device) {
    return onlyShadow(device) ? "Verify Code memory (Checksum method)"
                              : "Verify Code memory (checksum method)";
  };
  const Lines eraseAllLines = EraseAllLines("// Chip Erase"),
              eraseCodeLines = On("// Erases Code memory", "erase", code, NoSource);
  // clang-format off
  return Join<CommandRow>({
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      row("ERASE_ALL", kEraseGroup, eraseAll, true, eraseAllLines, kHasData),
      row("ERASE_ALL", kEraseGroup, eraseAll, false, eraseAllLines, Not(kHasData)),
      row("ERASE_CODE", kEraseGroup, "Erase Code memory", false, eraseCodeLines, kHasData),
      row("ERASE_CODE", kEraseGroup, "Erase Code memory", true, eraseCodeLines, Not(kHasData)),
      row("BLANKCHECK_CODE", kBlankCheckGroup, "Blank Check Code memory", true, On("// Blank Checks Code memory", "blankcheck", code, NoSource)),
      row("PROGRAM_CODE", kProgramGroup, "Program Code memory", true, On("// Programs Code memory", "program", code)),
      row("VERIFY_CODE_READ", kVerifyGroup, "Verify Code memory (readout method)", true, On("// Verifies Code memory (readout method)", "verify -v read", code)),
      row("VERIFY_CODE_CHKS", kVerifyGroup, verifyChecksum, false, On("// Verifies Code memory (checksum method)", "verify -v chks", code)),
      row("READ_CODE", kReadGroup, "Read Code memory (readout method)", false, ReadBack("// Reads back Code memory (readout method)", code)),
  }, OnlyFor<CommandRow>(kHasData, {
      row("ERASE_DATA", kEraseGroup, "Erase Data memory", false, On("// Erases Data memory", "erase", data, NoSource)),
      row("BLANKCHECK_DATA", kBlankCheckGroup, "Blank Check Data memory", true, On("// Blank Checks Data memory", "blankcheck", data, NoSource)),
      row("PROGRAM_DATA", kProgramGroup, "Program Data memory", true, On("// Programs Data memory", "program", data)),
      row("VERIFY_DATA_READ", kVerifyGroup, "Verify Data memory (readout method)", true, On("// Verifies Data memory (readout method)", "verify -v read", data)),
      row("VERIFY_DATA_CHKS", kVerifyGroup, "Verify Data memory (checksum method)", false, On("// Verifies Data memory (checksum method)", "verify -v chks", data)),
      row("READ_DATA", kReadGroup, "Read Data memory (readout method)", false, ReadBack("// Reads back Data memory", data)),
  }), OnlyFor<CommandRow>(kHasShadow, {
      row("ERASE_SHADOW", kEraseGroup, "Erase Shadow memory", false, On("// Erases Shadow memory", "erase", shadow, NoSource)),
      row("BLANKCHECK_SHADOW", kBlankCheckGroup, "Blank Check Shadow memory", false, On("// Blank Checks Shadow memory", "blankcheck", shadow, NoSource)),
      row("PROGRAM_SHADOW", kProgramGroup, "Program Shadow memory", false, On("// Programs Shadow memory", "program", shadow)),
      row("VERIFY_SHADOW_READ", kVerifyGroup, "Verify Shadow memory (readout method)", false, On("// Verifies Shadow memory (readout method)", "verify -v read", shadow)),
      row("READ_SHADOW", kReadGroup, "Read Shadow memory (readout method)", false, ReadBack("// Reads back Shadow memory", shadow)),
  }), {
      row("READ_CODE_CHKS", kReadGroup, "Read Code memory (checksum method)", false, ReadBackChecksums("// Reads back Code memory (checksum method)", code)),
      row("READ_DATA_CHKS", kReadGroup, "Read Data memory (checksum method)", false, ReadBackChecksums("// Reads back Data memory (checksum method)", data), kHasData),
  });
  // clang-format on
}

std::vector<Keys> BankKeys(const std::string& bank, const Condition& when) {
  return Join(E200BankKeys(bank, 12, when),
              {{'B', {bank + "_SHADOW_BLOCKS_NUM", bank + "_TEST_BLOCKS_NUM"}, when},
               {'L',
                {bank + "_SHADOW_BLOCK_%d_START", bank + "_SHADOW_BLOCK_%d_LEN",
                 bank + "_SHADOW_BLOCK_%d_ERASE_FLAG"},
                when,
                bank + "_SHADOW_BLOCKS_NUM",
                2},
               {'L',
                {bank + "_TEST_BLOCK_%d_START", bank + "_TEST_BLOCK_%d_LEN"},
                when,
                bank + "_TEST_BLOCKS_NUM",
                1}});
}

std::vector<SettingBlock> BankSettings() {
  const auto info = [](const std::string& name, const std::string& bank) {
    return E200BankInfo(name + "_info", bank,
                        {bank + "_SHADOW_BLOCKS_NUM", bank + "_TEST_BLOCKS_NUM"});
  };
  const auto test = [](const std::string& bank) {
    return Bytes(4, {bank + "_TEST_BLOCK_0_START", bank + "_TEST_BLOCK_0_LEN"});
  };
  std::vector<SettingBlock> blocks;
  for (std::uint32_t i = 0; i < kCodeBanks; ++i) {
    const std::string name = Format("ds_code_%u", i), bank = CodeBank(i);
    blocks.push_back(info(name, bank));
    if (i == 0) {
      blocks.push_back(E200LowBlocks(name + "_l0", bank, 0, 6));
      blocks.push_back(E200LowBlocks(name + "_l1", bank, 6, 6));
    }
    std::vector<Value> shadow;
    for (const char* block : {"_SHADOW_BLOCK_0_", "_SHADOW_BLOCK_1_"}) {
      for (const char* key : {"START", "LEN", "ERASE_FLAG"}) shadow.push_back(bank + block + key);
    }
    blocks.push_back(
        {name + "_m_h_s_t", {E200MidAndHighBlocks(bank), Bytes(4, shadow), test(bank)}});
  }
  return Join(blocks, {info("ds_data_0", kDataBank),
                       E200LowBlocks("ds_data_0_l", kDataBank, 0, 6),
                       {"ds_data_0_t", {test(kDataBank)}}});
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join(E200Keys(), {{'L', {"IOSC_FREQ_DEF"}},
                                  {'B', {"SHADOW_SUPPORTED", "FLASH_CODE_BANKS_NUM"}},
                                  {'B', {"FLASH_DATA_BANKS_NUM"}},
                                  {'W', {"VddDef"}}});
  for (std::uint32_t bank = 0; bank < kCodeBanks; ++bank) {
    driver.keys = Join(driver.keys, BankKeys(CodeBank(bank), [bank](const Device& device) {
                         return bank < device["FLASH_CODE_BANKS_NUM"];
                       }));
  }
  driver.keys = Join(driver.keys, BankKeys(kDataBank, kHasData));
  driver.accept = [](const Device& device) {
    return device["FLASH_CODE_BANKS_NUM"] <= kCodeBanks && device["FLASH_DATA_BANKS_NUM"] <= 1;
  };

  driver.groups = Join(kStandardGroups, {{"Security", {}, kHasShadow}, {"Advanced"}});
  driver.controls = Controls();
  driver.commands = Commands();
  driver.settings = E200Settings(
      Join({{"shadow", {Bytes(1, {"SHADOW_SUPPORTED"})}},
            {"ds_banks_num", {Bytes(1, {"FLASH_CODE_BANKS_NUM", "FLASH_DATA_BANKS_NUM"})}}},
           BankSettings()));
  driver.answers.none = true;
  return driver;
}

}  // namespace qz::driver
