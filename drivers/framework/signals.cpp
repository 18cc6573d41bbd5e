#include "drivers/framework/signals.h"

#include "common/text.h"
#include "drivers/framework/driver_session.h"

namespace qz::driver {

void SplitSignal(const std::string& entry, std::string& name, std::string& description) {
  const std::size_t start = entry.find_first_not_of(';');
  if (start == std::string::npos) return;
  const std::size_t end = entry.find(';', start);
  name = entry.substr(start, end - start);
  if (end != std::string::npos) description = entry.substr(end + 1);
}

bool DescribePin(const std::vector<Pin>& pins, const std::string& line, std::string& name,
                 std::string& description) {
  for (const Pin& pin : pins) {
    if (!EqualsIgnoreCase(pin.line, line)) continue;
    name = pin.name;
    description = pin.description;
    return true;
  }
  return false;
}

Text PinsOfProtocol(std::vector<std::string> nameKeys) {
  return [nameKeys = std::move(nameKeys)](const Device& device) {
    for (const std::string& key : nameKeys) {
      if (EqualsIgnoreCase(device.Text(key), device.Conf("protocol"))) {
        return key.substr(0, key.find('_') + 1);
      }
    }
    return std::string();
  };
}

bool DriverSession::DescribeSignal(const std::string& line, std::string& name,
                                   std::string& description, std::string& error) const {
  const SignalRule& rule = definition_->signals;
  name = rule.startsEmpty ? "" : "NC";
  description.clear();
  if (EqualsIgnoreCase(line, "SxGND")) {
    name = description = "GND";
    return true;
  }
  if (EqualsIgnoreCase(line, "SxRLY")) {
    name = "RLY";
    description = "Relay output";
    return true;
  }
  if (rule.describe && rule.describe(device_, line, name, description)) return true;

  const std::string prefix =
      rule.keyPrefix.IsGiven() ? rule.keyPrefix(device_) : std::string(device_.Profile().signalKey);
  const std::string entry = device_.Database().Read(
      device_.Section(), prefix + (rule.wiredAs ? rule.wiredAs(device_, line) : line));
  if (entry.empty()) {
    error = device_.Section() + ": Load default parameters";
    return false;
  }
  SplitSignal(entry, name, description);
  return true;
}

}  // namespace qz::driver
