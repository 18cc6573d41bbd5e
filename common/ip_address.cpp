#include "common/ip_address.h"

#include <charconv>

#include "common/format.h"
#include "common/text.h"

namespace qz {

std::optional<IpAddress> ParseIpAddress(std::string_view text, IpAddress initial) {
  const auto parts = Split(text, '.');
  if (parts.size() > initial.size()) return std::nullopt;
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const std::string_view part = Trim(parts[i]);
    const char* const end = part.data() + part.size();
    if (part.empty()) continue;
    const auto [rest, error] = std::from_chars(part.data(), end, initial[i]);
    if (error != std::errc() || rest != end) return std::nullopt;
  }
  return initial;
}

std::string IpAddressText(const IpAddress& address) {
  return Format("%d.%d.%d.%d", address[0], address[1], address[2], address[3]);
}

}  // namespace qz
