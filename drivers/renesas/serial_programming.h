// What the drivers for Renesas' serial programming interface have in common: block and protocol
// rows of the device section, parameter texts that only the programmer understands, the
// communication controls and the connector lines.
#pragma once

#include <algorithm>
#include <array>
#include <string>
#include <vector>

#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// Runs of equal blocks, code flash first.
inline std::vector<Keys> BlockKeys(std::uint32_t room) {
  return {{'L', {"BLK_TOT"}},
          {.type = 'L',
           .names = {"BLK%d_START", "BLK%d_SIZE", "BLK%d_NUM"},
           .count = "BLK_TOT",
           .room = room}};
}

inline std::vector<SectorRange> BlockRows(const Device& device) {
  std::vector<SectorRange> rows(device["BLK_TOT"]);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    const std::string block = Format("BLK%u_", i);
    const std::uint32_t start = device[block + "START"];
    rows[i] = {start, start, start + device[block + "NUM"] * device[block + "SIZE"] - 1};
  }
  return rows;
}

// Protocol1 to Protocol<count>; the number of entry pulses selects a protocol.
inline std::vector<Keys> ProtocolKeys(std::uint32_t count) {
  return {{.type = 'S', .names = {"Protocol%d_Name"}, .count = count, .first = 1},
          {.type = 'B', .names = {"Protocol%d_Npulses"}, .count = count, .first = 1},
          {.type = 'W', .names = {"Protocol%d_IntMult"}, .count = count, .first = 1}};
}

inline std::vector<std::string> ProtocolNames(const Device& device, std::uint32_t count) {
  std::vector<std::string> names;
  for (std::uint32_t i = 1; i <= count; ++i) {
    const std::string& name = device.Text(Format("Protocol%u_Name", i));
    if (!name.starts_with('-')) names.push_back(name);
  }
  return names;
}

inline Choices EntryPulses(std::uint32_t protocols) {
  return [protocols](const Device& device) -> std::vector<std::string> {
    for (std::uint32_t i = 1; i <= protocols; ++i) {
      if (EqualsIgnoreCase(device.Text(Format("Protocol%u_Name", i)), device.Conf("protocol"))) {
        return {std::to_string(device[Format("Protocol%u_Npulses", i)])};
      }
    }
    return {};
  };
}

inline bool IsUart(const std::string& protocol) {
  return FindIgnoreCase(protocol, "UART") != std::string::npos;
}

// The standard controls, "protocol" (at first the last one), "entry_pulse_num" and "bitrate".
inline std::vector<Control> SerialControls(Choices protocols, Choices pulses, Choices bitrates) {
  std::vector<Control> controls = MakeStandardControls(
      {.clockMin = 100000,
       .protocols = protocols,
       .protocolDefault = [=](const Device& device) { return protocols(device).back(); },
       .emptySelectsFirst = true});
  Find(controls, "protocol").afterSet = [=](Device& device) {
    KeepOrSelect(device, "bitrate", bitrates(device));
    KeepOrSelect(device, "entry_pulse_num", pulses(device));
  };
  const auto caption = [](const Device& device) {
    return IsUart(device.Conf("protocol")) ? "Baudrate (bps)" : "Communication frequency (Hz)";
  };
  controls.push_back(
      {kCommunication, "entry_pulse_num", "Programming entry pulse number", OneOfOrFirst(pulses)});
  controls.push_back(BitrateBy(OneOfElse(bitrates, 0), {}, caption));
  return controls;
}

inline ValueRule IdCode(const char* example) {
  return Bracketed(std::string("Wrong ID Code string: the right syntax is ") + example, 30,
                   AllowInnerBrackets);
}

// The line of a parameter text; "-" stands for none.
inline SettingBlock ParameterSetting(const std::string& key) {
  return {key, {Stored(key)}, [key](const Device& device) {
            return !device.Text(key).empty() && !device.Text(key).starts_with('-');
          }};
}

// The device pins on the connector lines in one programming mode.
struct ConnectorMode {
  const char* protocol;  // part of the protocol's name
  Condition when;
  // SxL01, SxL02, SxL03, SxL05, SxL06, SxL07: "name;description", or one text for both.
  std::array<const char*, 6> pins;
};

// The first mode that fits tells the pins.
inline SignalRule SignalsByMode(std::vector<ConnectorMode> modes) {
  const auto describe = [modes = std::move(modes)](const Device& device, const std::string& line,
                                                   std::string& name, std::string& description) {
    DescribePin({{"SxPPS", "VDD",
                  "Target VDD (Programmer can provide a power supply for the target system)"},
                 {"SxL04", "CLKOUT", ""}},
                line, name, description);
    const auto mode = std::ranges::find_if(modes, [&](const ConnectorMode& candidate) {
      return FindIgnoreCase(device.Conf("protocol"), candidate.protocol) != std::string::npos &&
             Holds(candidate.when, device);
    });
    if (mode == modes.end()) return false;
    constexpr std::array kLines = {"SxL01", "SxL02", "SxL03", "SxL05", "SxL06", "SxL07"};
    for (std::size_t i = 0; i < kLines.size(); ++i) {
      if (!EqualsIgnoreCase(line, kLines[i])) continue;
      const std::vector<std::string_view> texts = Split(mode->pins[i], ';');
      name = texts.front();
      description = name == "NC" ? "" : texts.back();
    }
    return true;
  };
  return {.startsEmpty = true, .describe = describe};
}

}  // namespace qz::driver
