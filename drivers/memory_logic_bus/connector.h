// The lines of the adapters with two connectors, "A:A01" to "B:C16".
#pragma once

#include <optional>
#include <regex>
#include <string>

namespace qz::driver {

struct ConnectorPosition {
  std::string name;
  char connector = 0, row = 0;
  int number = 0;
};

// The position that a line's name contains; nothing for the lines of the standard connector.
inline std::optional<ConnectorPosition> FindPosition(const std::string& line) {
  static const std::regex kPosition("([AB]):([ABC])(0[1-9]|1[0-6])");
  std::smatch match;
  if (!std::regex_search(line, match, kPosition)) return std::nullopt;
  return ConnectorPosition{match.str(), match.str(1)[0], match.str(2)[0], std::stoi(match.str(3))};
}

}  // namespace qz::driver
