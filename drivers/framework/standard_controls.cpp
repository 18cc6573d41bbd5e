#include "drivers/framework/standard_controls.h"

namespace qz::driver {

const Choices kClockTwo = {"tristate", "output"};
const Choices kClockFour = {"hiz", "clock", "low", "high"};
const Choices kClockSix = {"tristate", "output", "hiz", "clock", "low", "high"};
const char kEntryNotes[] =
    "reset: use the RESET line\nhotplug: not use and not drive the RESET line\n"
    "por: drive the pps and reset line to perform a power on reset";

std::vector<Control> MakeStandardControls(const StandardControls& options) {
  const Text vddDefault = Decimal(options.vddDef);
  std::vector<Control> controls = {{kTargetIo, "vddio", "Device I/O voltage (mV)",
                                    Range(options.vddMin, options.vddMax), vddDefault}};
  const auto add = [&controls](Control control) { controls.push_back(std::move(control)); };
  if (options.resetTimes) {
    add({kTargetIo, "rstup_time", "Reset up time (us)", Range(1, 60000), options.resetTime});
    add({kTargetIo, "rstdw_time", "Reset down time (us)", Range(1, 60000), options.resetTime});
  }
  if (options.resetDrive) {
    add({kTargetIo, "rstio_drive", "Reset I/O drive mode", OneOf({"pushpull", "opendrain"}),
         options.resetDriveDefault});
  }
  add({kTargetIo, "clkio_drive", options.clockDriveCaption, OneOf(options.clockDrive)});
  add({kTargetIo, "clkio_freq", options.clockFrequencyCaption, Range(options.clockMin, 16000000),
       options.clockDefault});
  add({kPowerSupply, "pps_voltage", "Target power supply voltage (mV)",
       Range(options.ppsMin, options.ppsMax),
       options.ppsDefault.IsGiven() ? options.ppsDefault : vddDefault});
  add({kPowerSupply, "pps_uptime", "Power up time (ms)", Range(1, 60000), options.ppsUpTime});
  add({kPowerSupply, "pps_dwtime", "Power down time (ms)", Range(1, 60000), options.ppsDownTime});
  if (options.protocols.AreGiven()) {
    add({kCommunication, "protocol", "Communication protocol", OneOf(options.protocols)});
  }
  if (options.entryModes.AreGiven()) {
    add({kCommunication,
         "entry_mode",
         "Programming entry mode",
         OneOf(options.entryModes),
         {},
         options.entryNotes});
  }
  return controls;
}

Control BitrateRange(Value minimum, Value maximum, Text initial, const char* caption) {
  return {kCommunication, "bitrate", caption, Range(std::move(minimum), std::move(maximum)),
          std::move(initial)};
}

Control BitrateList(Choices rates, Text initial, const char* caption) {
  return {kCommunication, "bitrate", caption, OneOf(std::move(rates)), std::move(initial)};
}

Control SkipEraseIfBlank(const char* group, ValueRule rule) {
  return {group, "skip_erase_if_blank", "Skip erase if blank", std::move(rule)};
}

Choices I2cRates(Value maximum) {
  return [maximum](const Device& device) {
    std::vector<std::string> rates{"100000", "50000", "10000"};
    if (maximum(device) >= 400000) rates.insert(rates.begin(), "400000");
    if (maximum(device) >= 1000000) rates.insert(rates.begin(), "1000000");
    return rates;
  };
}

std::vector<Control> I2cPullUps() {
  return {{kCommunication, "sda_pullup", "SDA pull-up", OneOf({"enable", "disable"})},
          {kCommunication, "sck_pullup", "SCK pull-up", OneOf({"enable", "disable"})}};
}

}  // namespace qz::driver
