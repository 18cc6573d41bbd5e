#include "app/core/programmer/network_settings.h"

#include <algorithm>
#include <charconv>

#include "app/core/programmer/comm.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {

std::optional<std::string> ReadNetworkParameter(Comm& comm, std::string_view name) {
  std::string answer;
  if (!comm.Execute("#sys -o get -p " + std::string(name), &answer)) return std::nullopt;
  return std::string(Trim(answer));
}

bool WriteNetworkParameter(Comm& comm, std::string_view name, std::string_view value) {
  return comm.Execute(Format("#sys -o set -p %s -v %s", name, value));
}

void ParseIpAddress(std::string_view text, IpAddress& address) {
  const auto parts = Split(text, '.');
  for (std::size_t i = 0; i < std::min(parts.size(), address.size()); ++i) {
    const std::string_view part = Trim(parts[i]);
    std::from_chars(part.data(), part.data() + part.size(), address[i]);
  }
}

std::string IpAddressText(const IpAddress& address) {
  return Format("%d.%d.%d.%d", address[0], address[1], address[2], address[3]);
}

}  // namespace qz
