#include "common/ip_address.h"

#include <charconv>

#include "common/format.h"
#include "common/text.h"

namespace qz {

std::optional<IpAddress> ParseIpAddress(std::string_view text,
                                        const std::optional<IpAddress>& missing) {
  IpAddress address = missing.value_or(IpAddress());
  const auto parts = Split(text, '.');
  if (parts.size() > address.size() || (parts.size() < address.size() && !missing)) {
    return std::nullopt;
  }
  for (std::size_t i = 0; i < parts.size(); ++i) {
    const std::string_view part = Trim(parts[i]);
    const char* const end = part.data() + part.size();
    if (part.empty() && missing) continue;
    const auto [rest, error] = std::from_chars(part.data(), end, address[i]);
    if (error != std::errc() || rest != end) return std::nullopt;
  }
  return address;
}

std::string IpAddressText(const IpAddress& address) {
  return Format("%d.%d.%d.%d", address[0], address[1], address[2], address[3]);
}

}  // namespace qz
