// What sets the drivers apart in the code they share. profiles.cpp holds one row for every driver.
#pragma once

#include <span>
#include <string_view>

namespace qz::driver {

// At how many characters a line of the device database is cut.
enum Reader { NormalReader = 101, WideReader = 201 };
// Letter case of the hexadecimal range in "Out of range. Valid range is ...".
enum RangeText { UpperRange, LowerRange };
// Whether QZ_DRV_DEV_GetMemoryInfo is exported.
enum MemoryInfo { NoMemoryInfo, HasMemoryInfo };
// Whether QZ_DRV_PROG_CMD_GetDeviceInfo is exported.
enum DeviceInfo { NoDeviceInfo, HasDeviceInfo };
// Whether QZ_DRV_CNT_GetLayout and QZ_DRV_CNT_GetMaxSites are exported.
enum Layout { NoLayout, HasLayout };
// What comes before the first programming command of a project.
enum FirstLine { NoFirstLine, EmptyFirstLine };
// "// Target connection" or "// Target Connection".
enum ConnectText { SmallConnection, BigConnection };

struct DriverProfile {
  std::string_view driver;  // "tgt_cortexr4"
  int textSize;             // characters of a text handed out without a size, zero included
  Reader reader;
  RangeText rangeText;
  MemoryInfo memoryInfo;
  DeviceInfo deviceInfo;
  Layout layout;
  FirstLine firstLine;
  ConnectText connectText;
  // Start of the database key that describes a connector line: "Protocol1_" for "Protocol1_SxL01",
  // or "" when the line's name is the key. A driver's SignalRule may have another.
  std::string_view signalKey;
};

std::span<const DriverProfile> Profiles();
// The row of a driver; a null pointer when there is none.
const DriverProfile* FindProfile(std::string_view driver);

}  // namespace qz::driver
