#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace qz {

using IpAddress = std::array<std::uint8_t, 4>;

// Of "192.168.1.10". The numbers are decimal, also with zeros before them. Parts that are missing
// or empty are taken from `missing`; without it such a text is no address, as is one with anything
// else, such as a number above 255.
std::optional<IpAddress> ParseIpAddress(std::string_view text,
                                        const std::optional<IpAddress>& missing = {});
std::string IpAddressText(const IpAddress& address);

}  // namespace qz
