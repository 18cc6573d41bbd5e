// The programmer's own network parameters; they hold after its next start.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace qz {

class Comm;

// Names of the parameters.
inline constexpr char kIpAddress[] = "ip", kGateway[] = "gw", kSubnetMask[] = "nm",
                      kCommandPort[] = "clip", kBaudRate[] = "br";

std::optional<std::string> ReadNetworkParameter(Comm& comm, std::string_view name);
bool WriteNetworkParameter(Comm& comm, std::string_view name, std::string_view value);

}  // namespace qz
