// MPC55xx and MPC56xx controllers and their relatives, whose clock the programmer makes with the
// PLL: the user chooses its frequency, and the dividers follow.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "common/format.h"
#include "drivers/nxp/power_pc.h"

namespace qz::driver {

// Register values.
struct E200Pll {
  std::uint32_t multiplier = 0, preDivider = 0, divider = 0;
};

// Of all settings that were tried, the one that comes nearest to the chosen frequency.
class E200PllSearch {
 public:
  explicit E200PllSearch(const Device& device)
      : oscillator(device.ConfNumber("osc_freq")),
        wanted_(device.ConfNumber("pll_freq")),
        lowest_(device["FCPU_MIN"]),
        highest_(device["FCPU_MAX"]),
        distance_(wanted_) {}

  void Try(const E200Pll& pll, std::uint64_t frequency) {
    if (frequency < lowest_ || frequency > highest_) return;
    const std::uint64_t distance = frequency > wanted_ ? frequency - wanted_ : wanted_ - frequency;
    if (distance >= distance_) return;
    distance_ = distance;
    nearest = pll;
  }

  const std::uint64_t oscillator;
  E200Pll nearest;

 private:
  std::uint64_t wanted_, lowest_, highest_, distance_;
};

// The enhanced PLL, which lacks a few dividers.
inline void TryEnhancedPll(E200PllSearch& search, bool (*hasDivider)(std::uint32_t)) {
  for (const std::uint32_t preDivider : {0, 1, 2, 3, 4, 5, 7, 9}) {
    for (std::uint32_t multiplier = 32; multiplier <= 132; ++multiplier) {
      const std::uint64_t multiplied = search.oscillator * (multiplier + 16);
      const std::uint64_t clock = multiplied / (preDivider + 1);
      if (clock < 192000000 || clock > 500000000) continue;
      for (std::uint32_t divider = 0; divider <= 63; ++divider) {
        if (!hasDivider(divider)) continue;
        search.Try({multiplier, preDivider, divider},
                   multiplied / ((divider + 1) * (preDivider + 1)));
      }
    }
  }
}

// The highest core clock and its halves, quarters ... above both limits.
inline std::vector<std::string> E200PllFrequencies(const Device& device, std::uint32_t above) {
  std::vector<std::string> frequencies;
  const std::uint32_t highest = device["FCPU_MAX"];
  for (std::uint32_t divider = 1;; divider *= 2) {
    const std::uint32_t frequency = highest / divider;
    if (frequency <= device["FCPU_MIN"] || frequency <= above) return frequencies;
    frequencies.push_back(std::to_string(frequency));
  }
}

// Nothing for a PLL that the driver doesn't know.
using E200PllFinder = std::optional<E200Pll> (*)(const Device&);

// Shows a register value of the PLL.
inline Control E200PllControl(const char* name, Text caption, E200PllFinder find,
                              std::uint32_t E200Pll::*value) {
  const Choices values = [=](const Device& device) {
    const std::optional<E200Pll> pll = find(device);
    if (!pll) return std::vector<std::string>();
    return std::vector{std::to_string((*pll).*value)};
  };
  ValueRule rule = OneOfOrFirst(values);
  rule.shown = [values](const Device& device) {
    const std::vector<std::string> one = values(device);
    return one.empty() ? std::string() : one.front();
  };
  return {kCommunication, name, std::move(caption), std::move(rule)};
}

struct E200Clock {
  Text source = "external";  // the one that the device has
  const char* oscillatorCaption;
  Choices pllFrequencies, bitrates;
  const char* bitrateCaption;
  E200PllFinder findPll;
};

// "osc_source" to "bitrate".
inline std::vector<Control> E200ClockControls(const E200Clock& clock) {
  const Choices sources = [source = clock.source](const Device& device) {
    return std::vector{source(device)};
  };
  const auto updateBitrate = [rates = clock.bitrates](Device& device) {
    KeepOrSelect(device, "bitrate", rates(device));
  };
  return {{kCommunication, "osc_source", "Oscillator Source", OneOfOrFirst(sources)},
          {kCommunication,
           "osc_freq",
           clock.oscillatorCaption,
           Range(10000, 40000000),
           "10000000",
           {},
           updateBitrate},
          {kCommunication,
           "pll_freq",
           "PLL frequency (Hz)",
           OneOfOrFirst(clock.pllFrequencies),
           {},
           {},
           updateBitrate},
          E200PllControl("pll_mfd", "PLL MFD (Multiplier)", clock.findPll, &E200Pll::multiplier),
          E200PllControl("pll_prediv", "PLL PREDIV (Divisor)", clock.findPll, &E200Pll::preDivider),
          E200PllControl("pll_rfd", "PLL RFD (Divisor)", clock.findPll, &E200Pll::divider),
          BitrateBy(OneOfOrReset(clock.bitrates), {}, clock.bitrateCaption)};
}

// The keys that don't describe the flash memory.
inline std::vector<Keys> E200Keys() {
  const Condition hasJtag = Not(KeyIs("JTAG_SUPPORTED", {0})),
                  hasUart = Not(KeyIs("UART_SUPPORTED", {0}));
  return {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
          {'B', {"CORES_NUM"}},
          {.type = 'S',
           .names = {"CORE_%d_NAME", "CORE_%d_ARCHITECTURE_TYPE", "CORE_%d_NEXUS_VERSION"},
           .count = "CORES_NUM",
           .room = 2},
          {'B', {"MMU", "FLL_TYPE"}},
          {'L', {"FLL_REG_BASE_ADDRESS", "FCPU_MIN", "FCPU_MAX", "RAM_START", "RAM_LEN"}},
          {'L', {"JTAG_ID", "JTAG_ID_MASK", "MCU_ID_ADDRESS", "MCU_ID", "MCU_ID_MASK"}},
          {'L', {"JTAG_SUPPORTED", "UART_SUPPORTED"}},
          {'L', {"JTAG_PKC_StackPointer", "JTAG_PKC_StartAddr", "JTAG_FREQ_MAX"}, hasJtag},
          {'S', {"JTAG_PKC_Filename"}, hasJtag},
          {'L', {"UART_PKC_StackPointer", "UART_PKC_StartAddr", "UART_BAUDRATE_MAX"}, hasUart},
          {'S', {"UART_PKC_Filename"}, hasUart},
          {'W', {"VddMin", "VddMax"}}};
}

// The keys of a flash bank, without those of its shadow and test blocks.
inline std::vector<Keys> E200BankKeys(const std::string& bank, std::uint32_t lowBlocks,
                                      const Condition& when = {}) {
  return {{'S', {bank + "_TYPE"}, when},
          {'B', {bank + "_PAGE_SIZE"}, when},
          {'L', {bank + "_BLANK_VALUE", bank + "_START", bank + "_SIZE"}, when},
          {'B', {bank + "_LOW_BLOCKS_NUM"}, when},
          {'L',
           {bank + "_LOW_BLOCK_%d_START", bank + "_LOW_BLOCK_%d_LEN"},
           when,
           bank + "_LOW_BLOCKS_NUM",
           lowBlocks},
          {'B', {bank + "_MID_BLOCKS_NUM", bank + "_HIGH_BLOCKS_NUM"}, when},
          {'L', {bank + "_MID_BLOCKS_START", bank + "_MID_BLOCK_LEN"}, when},
          {'L', {bank + "_HIGH_BLOCKS_START", bank + "_HIGH_BLOCK_LEN"}, when},
          {'L', {bank + "_REG_BASE_ADDRESS"}, when}};
}

inline RangeList E200Bank(const std::string& bank) {
  return OneRange(bank + "_START", bank + "_SIZE");
}

inline SettingBlock E200BankInfo(const std::string& name, const std::string& bank,
                                 std::vector<Value> moreCounts = {}) {
  return {
      name,
      {Chars((bank + "_TYPE").c_str(), 7), Bytes(1, {bank + "_PAGE_SIZE"}),
       Bytes(4,
             {bank + "_BLANK_VALUE", bank + "_START", bank + "_SIZE", bank + "_REG_BASE_ADDRESS"}),
       Bytes(1, {bank + "_LOW_BLOCKS_NUM", bank + "_MID_BLOCKS_NUM", bank + "_HIGH_BLOCKS_NUM"}),
       Bytes(1, std::move(moreCounts))}};
}

inline SettingBlock E200LowBlocks(const std::string& name, const std::string& bank,
                                  std::uint32_t first, std::uint32_t count) {
  std::vector<Value> values;
  for (std::uint32_t i = first; i < first + count; ++i) {
    values.push_back(Format("%s_LOW_BLOCK_%u_START", bank, i));
    values.push_back(Format("%s_LOW_BLOCK_%u_LEN", bank, i));
  }
  return {name, {Bytes(4, std::move(values))}};
}

inline SettingItem E200MidAndHighBlocks(const std::string& bank) {
  return Bytes(4, {bank + "_MID_BLOCKS_START", bank + "_MID_BLOCK_LEN", bank + "_HIGH_BLOCKS_START",
                   bank + "_HIGH_BLOCK_LEN"});
}

// The lines before and behind those of the flash banks.
inline std::vector<SettingBlock> E200Settings(const std::vector<SettingBlock>& banks) {
  std::vector<SettingItem> mcu = {Bytes(1, {"CORES_NUM"})};
  for (const char* core : {"CORE_0_", "CORE_1_"}) {
    const std::string key = core;
    mcu.push_back(Chars((key + "NAME").c_str(), 9));
    mcu.push_back(Chars((key + "ARCHITECTURE_TYPE").c_str(), 7));
    mcu.push_back(Chars((key + "NEXUS_VERSION").c_str(), 2));
  }
  mcu = Join(mcu, {Bytes(1, {"MMU"}), Bytes(4, {"FLL_REG_BASE_ADDRESS"}), Bytes(1, {"FLL_TYPE"}),
                   Bytes(4, {"FCPU_MIN", "FCPU_MAX"})});
  return Join(
      {{"mcu", mcu}, {"ds_ram", {Bytes(4, {"RAM_START", "RAM_LEN"})}}}, banks,
      {{"id", {Bytes(4, {"JTAG_ID", "JTAG_ID_MASK", "MCU_ID_ADDRESS", "MCU_ID", "MCU_ID_MASK"})}},
       {"pkca", {Bytes(4, {"JTAG_SUPPORTED", "JTAG_PKC_StackPointer", "JTAG_PKC_StartAddr"})}},
       {"pkc1", {Chars("JTAG_PKC_Filename", 13)}}});
}

}  // namespace qz::driver
