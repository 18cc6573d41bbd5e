// Register numbers of the E522 LED drivers by the names that configuration files use.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

namespace qz {

// Devices of one family differ in their registers. The files don't name the device: some names
// that only the extended map has tell it.
enum class E522Map { Basic, Extended };
bool SelectsExtendedE522Map(std::string_view name);

std::optional<std::uint16_t> FindE522Register(E522Map map, std::string_view name);

// Names of the form "OTP_PAGE0_LPFB_PULSE_0".
std::optional<std::uint16_t> FindE522OtpRegister(std::string_view name);

}  // namespace qz
