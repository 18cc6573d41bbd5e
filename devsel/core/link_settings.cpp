#include "devsel/core/link_settings.h"

#include <cstdlib>

#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

// Hands out the runs between delimiters. The read after the last run gives an empty text, and no
// further read gives anything.
class TokenReader {
 public:
  TokenReader(std::string_view text, std::string_view delimiters)
      : tokens_(Tokens(text, delimiters)) {}

  bool Next(std::string& token) {
    if (next_ > tokens_.size()) return false;
    token = next_ < tokens_.size() ? std::string(Trim(tokens_[next_])) : std::string();
    ++next_;
    return true;
  }

 private:
  std::vector<std::string_view> tokens_;
  std::size_t next_ = 0;
};

}  // namespace

SerialSettings ParseSerialSettings(std::string_view settings) {
  // Only a comma separates: a port's name may hold points, colons and blanks.
  TokenReader reader(settings, ",");
  SerialSettings parsed;
  reader.Next(parsed.port);
  reader.Next(parsed.baudRate);
  return parsed;
}

std::string SerialSettingsText(std::string_view port, std::string_view baudRate) {
  return Format("%s,%s", Trim(port), baudRate);
}

LanSettings ParseLanSettings(std::string_view settings, LanSettings initial) {
  TokenReader reader(settings, " ,.:");
  for (std::uint8_t& byte : initial.address) {
    std::string token;
    if (reader.Next(token))
      byte = static_cast<std::uint8_t>(std::strtoul(token.c_str(), nullptr, 10));
  }
  reader.Next(initial.port);
  return initial;
}

std::string LanSettingsText(const LanSettings& settings) {
  return Format("%s:%s", IpAddressText(settings.address), Trim(settings.port));
}

}  // namespace qz
