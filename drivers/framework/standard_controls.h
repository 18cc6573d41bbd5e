// The controls that nearly every driver offers: the target's supply, its reset and clock lines and
// the communication. A driver states how it differs from the usual form.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/controls.h"

namespace qz::driver {

inline constexpr char kTargetIo[] = "Target I/O";
inline constexpr char kPowerSupply[] = "Target Power Supply";
inline constexpr char kCommunication[] = "Communication";

extern const Choices kClockTwo;   // "tristate", "output"
extern const Choices kClockFour;  // "hiz", "clock", "low", "high"
extern const Choices kClockSix;   // all of them
extern const char kEntryNotes[];  // the usual notes of "entry_mode"

struct StandardControls {
  // Keys or numbers of the supply range in millivolts.
  Value vddMin = "VddMin", vddMax = "VddMax", vddDef = "VddDef";
  bool vddio = true;

  bool resetTimes = true;  // "rstup_time" and "rstdw_time"
  Text resetUpTime = "100", resetDownTime = "100";
  bool resetDrive = true;  // "rstio_drive"
  Choices resetDrives = {"pushpull", "opendrain"};
  Text resetDriveDefault = "pushpull";

  Choices clockDrive = kClockFour;  // the first one is the default
  const char* clockDriveCaption = "Clock I/O drive mode";
  const char* clockFrequencyCaption = "Clock I/O frequency (Hz)";
  std::uint32_t clockMin = 1000000;
  Text clockDefault = "16000000";

  Value ppsMin = 0, ppsMax = 12000;
  Text ppsDefault = {};  // not given: vddDef
  Text ppsUpTime = "100", ppsDownTime = "100";

  // Lists. The defaults are their first entries where not given; not given lists: no such control.
  Choices protocols = {};
  Text protocolDefault = {};
  Choices entryModes = {};
  Text entryDefault = {};
  Text entryNotes = {};
  bool emptySelectsFirst = false;  // setting "protocol" or "entry_mode" to ""; else it is refused
};

// Captions of the drivers that name the clock after its connector line.
inline constexpr char kSxL04Drive[] = "SxL04 drive mode";
inline constexpr char kSxL04Frequency[] = "SxL04 clock frequency (Hz)";

// The controls in their usual order: vddio, rstup_time, rstdw_time, rstio_drive, clkio_drive,
// clkio_freq, pps_voltage, pps_uptime, pps_dwtime, protocol, entry_mode.
std::vector<Control> MakeStandardControls(const StandardControls& options);

// "bitrate" as an edit field with the caption "Communication frequency (Hz)".
Control BitrateRange(Value minimum, Value maximum, Text initial,
                     Text caption = "Communication frequency (Hz)");
// "bitrate" as a list. An empty value is refused ...
Control BitrateList(Choices rates, Text initial = {},
                    Text caption = "Communication frequency (Hz)");
// ... or as the rule says.
Control BitrateBy(ValueRule rule, Text initial = {}, Text caption = "Communication frequency (Hz)");
// "skip_erase_if_blank" with "enable" and "disable".
Control SkipEraseIfBlank(const char* group, ValueRule rule = OneOf({"enable", "disable"}));

// I2C: the usual rates up to `maximum`, and "sda_pullup" and "sck_pullup".
Choices I2cRates(Value maximum);
std::vector<Control> I2cPullUps();
// All controls of a device on I2C that the programmer does not reset.
std::vector<Control> MakeI2cControls(StandardControls options, Choices rates, Text rate = {});

}  // namespace qz::driver
