// The controls for the run-mode clock word of some Cortex-M controllers: oscillator and PLL are
// chosen, bus frequency and word follow.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/controls.h"

namespace qz::driver {

inline constexpr char kClockSettings[] = "Clock Settings";

inline const std::vector<std::string> kCrystals = {
    "1000000",  "1843200",  "2000000",  "2457600",  "3579545",  "3686400",  "4000000", "4096000",
    "4915200",  "5000000",  "5120000",  "6000000",  "6144000",  "7372800",  "8000000", "8192000",
    "10000000", "12000000", "12288000", "13560000", "14318180", "16000000", "16384000"};

inline bool PllIsOff(const Device& device) {
  return EqualsIgnoreCase(device.Conf("pll_mode"), "disable");
}
inline bool OscillatorIsExternal(const Device& device) {
  return EqualsIgnoreCase(device.Conf("osc_source"), "external");
}

// The PLL's 200 MHz are divided by the first number that the controller can bear; 17 if none does.
inline std::uint32_t ClockDivider(const Device& device) {
  std::uint32_t divider = 1;
  while (divider <= 16 && 200000000 / divider > device["DevPAR_CPU_FREQ_MAX"]) ++divider;
  return divider;
}

inline std::vector<std::string> BusFrequencies(const Device& device) {
  if (PllIsOff(device)) {
    return {
        std::to_string(device.ConfNumber(OscillatorIsExternal(device) ? "ext_osc" : "int_osc"))};
  }
  const std::uint32_t divider = ClockDivider(device);
  if (divider > 16) return {};
  return {std::to_string(200000000 / divider)};
}

inline std::string ClockWord(const Device& device) {
  constexpr std::uint32_t kUseDivider = 1u << 22, kPllOff = 7u << 11, kInternal = 1u << 4;
  const std::string external = std::to_string(device.ConfNumber("ext_osc"));
  const auto crystal =
      std::min<std::ptrdiff_t>(std::ranges::find(kCrystals, external) - kCrystals.begin(), 22);
  std::uint32_t word = static_cast<std::uint32_t>(crystal) << 6;
  word |= PllIsOff(device) ? 1u << 23 | kPllOff : (ClockDivider(device) - 1) << 23 | kUseDivider;
  if (!OscillatorIsExternal(device)) word |= kInternal;
  return Format("h%X", word);
}

// Six controls. Without `internal` oscillators (and their `sources`) all of them refuse every
// value: devices that need no clock word have them all the same.
inline std::vector<Control> ClockControls(Choices internal = {},
                                          Choices sources = {"external", "internal"}) {
  const bool used = internal.AreGiven();
  const auto whenUsed = [used](Choices choices) { return used ? choices : Choices(); };
  const Choices word = [](const Device& device) { return std::vector{ClockWord(device)}; };
  const auto update = [sources, word](Device& device) {
    KeepOrSelect(device, "osc_source", sources(device));
    const auto frequencies = BusFrequencies(device);
    if (!frequencies.empty()) device.SetConf("bus_freq", frequencies.front());
    device.SetConf("rcc", word(device).front());
  };
  const auto control = [&](const char* name, const char* caption, Choices choices) {
    return Control{kClockSettings, name, caption, OneOfOrFirst(whenUsed(std::move(choices)))};
  };
  std::vector<Control> controls{control("pll_mode", "PLL mode", {"enable", "disable"}),
                                control("osc_source", "Oscillator source", sources),
                                control("ext_osc", "External oscillator frequency (Hz)", kCrystals),
                                control("int_osc", "Internal oscillator frequency (Hz)", internal),
                                control("bus_freq", "Bus frequency", BusFrequencies),
                                control("rcc", "Run Mode Clock Configuration (CCR)", word)};
  if (used) {
    controls[0].initial = "disable";
    for (std::size_t i = 0; i < 4; ++i) controls[i].afterSet = update;
  }
  return controls;
}

}  // namespace qz::driver
