/*
 * Gets and sets single parameters by command; a failed read gives nothing, which differs from an
 * empty value.
 */
#include "app/core/programmer/network_settings.h"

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

}  // namespace qz
