// Clock settings of S12 controllers: the user chooses oscillator and bus frequency; the dividers of
// the clock and reset generator follow.
#pragma once

#include <algorithm>
#include <optional>
#include <string>
#include <vector>

#include "common/number_text.h"
#include "drivers/framework/controls.h"
#include "drivers/framework/pll_search.h"

namespace qz::driver {

enum ClockGenerator { kThreeDividers = 4, kTwoDividers = 7 };
inline const Condition kHasPll = KeyIs("Mod_CRG_ID", {kThreeDividers, kTwoDividers});

// The bus clock without the PLL.
inline std::uint32_t LowestBusFrequency(const Device& device, std::uint32_t oscillator) {
  return device["Mod_CRG_ID"] == kThreeDividers ? oscillator / 2 : oscillator;
}

// The highest one, then the lowest one doubled as often as possible, the lowest last.
inline std::vector<std::string> BusFrequencies(const Device& device, std::uint32_t oscillator) {
  const std::uint32_t highest = device["CpuFreqMax"];
  const std::uint32_t lowest = LowestBusFrequency(device, oscillator);
  if (!kHasPll(device) || lowest == 0 || lowest > highest) return {};
  std::vector<std::string> frequencies;
  for (std::uint64_t frequency = lowest; frequency < highest; frequency *= 2) {
    frequencies.push_back(std::to_string(frequency));
  }
  frequencies.push_back(std::to_string(highest));
  std::ranges::reverse(frequencies);
  return frequencies;
}

struct DividerRegisters {
  int synr = 0, refdiv = 0, postdiv = 0;
};

// The frequency range bits of a register: those of the first range that reaches up to the clock.
struct ClockRange {
  double highest;
  int bits;
};
inline int RangeBits(double clock, const std::vector<ClockRange>& ranges) {
  return std::ranges::find_if(ranges,
                              [clock](const ClockRange& range) { return clock <= range.highest; })
      ->bits;
}

// Nothing when the PLL's own clock would be out of its range.
inline std::optional<DividerRegisters> FindDividers(const Device& device, std::uint32_t oscillator,
                                                    std::uint32_t bus) {
  if (bus <= LowestBusFrequency(device, oscillator)) return DividerRegisters();
  if (device["Mod_CRG_ID"] == kTwoDividers) {
    const PllDividers pll = FindPllDividers(oscillator, bus, 1);
    return DividerRegisters{pll.multiplier, pll.input};
  }
  constexpr double kLowestClock = 32000000;
  const PllDividers pll = FindPllDividers(oscillator, bus, 31, kLowestClock);
  if (pll.multiplied < kLowestClock) return std::nullopt;
  const int synr = RangeBits(pll.multiplied, {{48e6, 0x00}, {80e6, 0x40}, {120e6, 0xC0}});
  const int refdiv =
      RangeBits(pll.reference, {{2e6, 0x00}, {6e6, 0x40}, {12e6, 0x80}, {120e6, 0xC0}});
  return DividerRegisters{pll.multiplier | synr, pll.input | refdiv, pll.output};
}

// Adjusts bus frequency and dividers to the chosen oscillator; false when there is no way.
inline bool UpdateClock(Device& device) {
  const std::uint32_t oscillator = device.ConfNumber("osc_freq");
  const std::vector<std::string> frequencies = BusFrequencies(device, oscillator);
  if (frequencies.empty()) return false;
  KeepOrSelect(device, "bus_freq", frequencies);
  const auto dividers = FindDividers(device, oscillator, device.ConfNumber("bus_freq"));
  if (!dividers) return false;
  device.SetConf("synr", std::to_string(dividers->synr));
  device.SetConf("refdiv", std::to_string(dividers->refdiv));
  if (device["Mod_CRG_ID"] == kThreeDividers) {
    device.SetConf("postdiv", std::to_string(dividers->postdiv));
  }
  return true;
}

// Whether the clock would work with this value of a control.
inline bool CheckClock(Device device, const char* control, const std::string& value,
                       std::string& error) {
  device.SetConf(control, value);
  return UpdateClock(device) || CheckChoice({}, value, error);
}

// Devices without a PLL may have the controls all the same, without values.
inline bool IsUnused(const Device& device, const std::string& value) {
  return !kHasPll(device) && value.empty();
}

inline ValueRule OscillatorRule() {
  return Checked([](const Device& device, const std::string& value, std::string& error) {
    return IsUnused(device, value) ||
           (CheckRange(device, value, 2000000, 2 * device["CpuFreqMax"], error) &&
            CheckClock(device, "osc_freq", value, error));
  });
}

inline ValueRule BusFrequencyRule() {
  ValueRule rule = OneOfOrReset(
      [](const Device& device) { return BusFrequencies(device, device.ConfNumber("osc_freq")); });
  rule.check = [select = rule.check](const Device& device, std::string& value, std::string& error) {
    if (IsUnused(device, value)) return true;
    const std::uint32_t highest = device["CpuFreqMax"];
    if (ParseNumberText(value).value_or(0) > highest) {
      return CheckRange(device, value, 0, highest, error);
    }
    return select(device, value, error) && CheckClock(device, "bus_freq", value, error);
  };
  return rule;
}

// Shows a divider. Projects may hold other values than those that are worked out now.
inline ValueRule DividerRule(const char* control) {
  return {.kind = ValueRule::List,
          .choices = [control](const Device& device) { return std::vector{device.Conf(control)}; },
          .check = Range(0, 255).check};
}

}  // namespace qz::driver
