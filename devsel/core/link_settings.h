// The texts that describe the link to the programmer: a channel "COM", "LAN" or "USB" and its
// settings, such as "COM3,115200", "192.168.1.10:2101" and "COM5".
#pragma once

#include <string>
#include <string_view>

#include "common/ip_address.h"

namespace qz {

struct SerialSettings {
  std::string port, baudRate;  // empty when the text lacks them
};
SerialSettings ParseSerialSettings(std::string_view settings);
std::string SerialSettingsText(std::string_view port, std::string_view baudRate);

struct LanSettings {
  IpAddress address{};
  std::string port;
};
// A part that the text lacks keeps its value: the port stays when the address isn't complete.
LanSettings ParseLanSettings(std::string_view settings, LanSettings initial);
std::string LanSettingsText(const LanSettings& settings);

}  // namespace qz
