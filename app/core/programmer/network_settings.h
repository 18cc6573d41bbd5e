// The programmer's own network parameters; they hold after its next start.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace qz {

class Comm;

using IpAddress = std::array<std::uint8_t, 4>;

// Names of the parameters.
inline constexpr char kIpAddress[] = "ip", kGateway[] = "gw", kSubnetMask[] = "nm",
                      kCommandPort[] = "clip", kBaudRate[] = "br";

std::optional<std::string> ReadNetworkParameter(Comm& comm, std::string_view name);
bool WriteNetworkParameter(Comm& comm, std::string_view name, std::string_view value);

// Parts that the text lacks stay as they are.
void ParseIpAddress(std::string_view text, IpAddress& address);
std::string IpAddressText(const IpAddress& address);

}  // namespace qz
