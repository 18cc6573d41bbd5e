#include "drivers/framework/standard_controls.h"

#include <utility>

#include "drivers/framework/rows.h"

namespace qz::driver {

const Choices kClockTwo = {"tristate", "output"};
const Choices kClockFour = {"hiz", "clock", "low", "high"};
const Choices kClockSix = {"tristate", "output", "hiz", "clock", "low", "high"};
const char kEntryNotes[] =
    "reset: use the RESET line\nhotplug: not use and not drive the RESET line\n"
    "por: drive the pps and reset line to perform a power on reset";

std::vector<Control> MakeStandardControls(const StandardControls& options) {
  const Text vddDefault = Decimal(options.vddDef);
  std::vector<Control> controls;
  const auto add = [&controls](Control control) { controls.push_back(std::move(control)); };
  const auto list = [&options](const Choices& choices) {
    return options.emptySelectsFirst ? OneOfOrFirst(choices) : OneOf(choices);
  };
  if (options.vddio) {
    add({kTargetIo, "vddio", "Device I/O voltage (mV)", Range(options.vddMin, options.vddMax),
         vddDefault});
  }
  if (options.resetTimes) {
    const ValueRule range = Range(1, 60000);
    add({kTargetIo, "rstup_time", "Reset up time (us)", range, options.resetUpTime});
    add({kTargetIo, "rstdw_time", "Reset down time (us)", range, options.resetDownTime});
  }
  if (options.resetDrive) {
    add({kTargetIo, "rstio_drive", "Reset I/O drive mode", OneOf(options.resetDrives),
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
    add({kCommunication, "protocol", "Communication protocol", list(options.protocols),
         options.protocolDefault});
  }
  if (options.entryModes.AreGiven()) {
    add({kCommunication, "entry_mode", "Programming entry mode", list(options.entryModes),
         options.entryDefault, options.entryNotes});
  }
  return controls;
}

Control BitrateRange(Value minimum, Value maximum, Text initial, Text caption) {
  return BitrateBy(Range(std::move(minimum), std::move(maximum)), std::move(initial),
                   std::move(caption));
}

Control BitrateList(Choices rates, Text initial, Text caption) {
  return BitrateBy(OneOf(std::move(rates)), std::move(initial), std::move(caption));
}

Control BitrateBy(ValueRule rule, Text initial, Text caption) {
  return {kCommunication, "bitrate", std::move(caption), std::move(rule), std::move(initial)};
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

std::vector<Control> MakeI2cControls(StandardControls options, Choices rates, Text rate) {
  options.resetTimes = options.resetDrive = false;
  options.clockMin = 100000;
  options.clockDefault = "100000";
  options.protocols = {"I2C"};
  return Join(MakeStandardControls(options),
              {BitrateList(std::move(rates), std::move(rate), "Bitrate (Hz)")}, I2cPullUps());
}

}  // namespace qz::driver
