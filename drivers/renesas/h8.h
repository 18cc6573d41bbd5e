// What the drivers for H8 controllers share beside the boot mode: keys, setting lines, the user and
// the boot flash, and the clock controls from which the possible bit rates follow.
#pragma once

#include <string>
#include <vector>

#include "common/number_text.h"
#include "drivers/renesas/boot_mode.h"

namespace qz::driver {

inline std::vector<Keys> H8Keys(const BootMode& mode) {
  return Join(BootKeys(mode), {{'S', {"DeviceCode4", "CLOCK_MODE", "CKM", "CKP", "AuxPins"}},
                               {'L',
                                {"ExtClockMin", "ExtClockMax", "BusClockMin", "BusClockMax",
                                 "Offset_UserBoot_Map", "CheckSum_RangeAddr", "PAGE_SIZE"}},
                               {'B', {"IdFamily"}}});
}

// The bit rates for a peripheral clock in Hz.
using H8Bitrates = std::vector<std::string> (*)(std::uint32_t clock);

inline std::uint32_t SlowestOscillator(const Device& device) {
  return device["ExtClockMin"] != 0 ? device["ExtClockMin"] : 1000000;
}

// The driver knows the device's memory areas, and there is a value for each clock control.
inline std::function<bool(Device&)> AcceptH8(const BootMode& mode, H8Bitrates bitrates) {
  return [accept = AcceptBootAreas(mode), bitrates](Device& device) {
    const auto multipliers = Pieces("CKP")(device);
    return accept(device) && !Pieces("CLOCK_MODE")(device).empty() &&
           !Pieces("CKM")(device).empty() && !multipliers.empty() &&
           !bitrates(SlowestOscillator(device) * ParseNumberText(multipliers.front()).value_or(0))
                .empty();
  };
}

inline std::vector<SettingBlock> H8Settings(const BootMode& mode) {
  return Join(
      BootSettings(mode),
      {{"cmd", {Chars("DeviceCode4", 4), BootAbilities(), Bytes(4, {"CheckSum_RangeAddr"})}},
       {"par0", {Bytes(1, {"IdFamily", 0, 0, 0}), Bytes(4, {"PAGE_SIZE", 0, 0, 0})}}});
}

// The image holds the boot flash apart from the user flash; data that is read comes without a gap
// when `readsFromStart` holds.
inline std::vector<CommandRow> H8FlashRows(const Condition& readsFromStart) {
  const RangeList user = BootRanges("UA0"), boot = BootRanges("UB0");
  return Join(BootRows({.suffix = "UA",
                        .word = "flash",
                        .title = "User Flash",
                        .areas = user,
                        .readAreas = FromStartWhen(readsFromStart, user),
                        .erasable = KeyIs("Block Erase Supported", {1})}),
              BootRows({.suffix = "UB",
                        .word = "boot_flash",
                        .title = "User Boot Flash",
                        .areas = BootRanges("UB0", "Offset_UserBoot_Map"),
                        .readAreas = FromStartWhen(readsFromStart, boot)}));
}

// osc_freq, clock_mode, ckm, ckp and bitrate. When the rates change and the chosen one is no longer
// among them, `entry` of the list takes its place.
inline std::vector<Control> H8ClockControls(H8Bitrates bitrates, std::size_t entry) {
  const auto rates = [bitrates](const Device& device) {
    return bitrates(device.ConfNumber("osc_freq") * device.ConfNumber("ckp"));
  };
  const auto fastest = [](const Device& device) {
    return device["ExtClockMax"] != 0 ? device["ExtClockMax"] : 50000000;
  };
  std::vector<Control> controls{
      {kCommunication, "osc_freq", "External oscillator frequency (Hz)",
       Range(SlowestOscillator, fastest), Decimal(SlowestOscillator)},
      {kCommunication, "clock_mode", "Clock mode", OneOfOrFirst(Pieces("CLOCK_MODE"))},
      {kCommunication, "ckm", "Main clock frequency multiplier", OneOfOrFirst(Pieces("CKM"))},
      {kCommunication, "ckp", "Peripheral clock frequency multiplier",
       OneOfOrFirst(Pieces("CKP"))}};
  for (Control& control : controls) {
    control.afterSet = [=](Device& device) {
      KeepOrSelect(device, "bitrate", rates(device), entry);
    };
  }
  controls.push_back(BitrateBy(OneOfElse(rates, 0), {}, "Baudrate (bps)"));
  return controls;
}

}  // namespace qz::driver
