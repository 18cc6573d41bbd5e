#include "drivers/framework/controls.h"

#include <algorithm>

#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz::driver {

const std::vector<ControlGroup> kStandardGroups = {
    {"Target I/O"}, {"Target Power Supply"}, {"Communication"}};

bool CheckRange(const Device& device, const std::string& value, std::uint32_t minimum,
                std::uint32_t maximum, std::string& error) {
  const auto number = ParseNumberText(value);
  if (!number) {
    error = "Invalid characters";
    return false;
  }
  if (*number >= minimum && *number <= maximum) return true;
  const char* range = "%u - %u";
  if (ToLower(value).starts_with('h')) {
    range = device.Profile().rangeText == LowerRange ? "H%x - H%x" : "H%X - H%X";
  }
  error = "Out of range. Valid range is " + Format(range, minimum, maximum);
  return false;
}

bool CheckChoice(const std::vector<std::string>& choices, const std::string& value,
                 std::string& error) {
  const bool found = std::any_of(choices.begin(), choices.end(), [&](const std::string& choice) {
    return EqualsIgnoreCase(choice, value);
  });
  if (!found) error = value + " value: Out of range.";
  return found;
}

void KeepOrSelect(Device& device, std::string_view control, const std::vector<std::string>& choices,
                  std::size_t entry) {
  std::string ignored;
  if (CheckChoice(choices, device.Conf(control), ignored)) return;
  device.SetConf(control, entry < choices.size() ? choices[entry] : std::string());
}

ValueRule Range(Value minimum, Value maximum) {
  return Checked([=](const Device& device, const std::string& value, std::string& error) {
    return CheckRange(device, value, minimum(device), maximum(device), error);
  });
}

ValueRule OneOf(Choices choices) {
  ValueRule rule{.kind = ValueRule::List, .choices = choices};
  rule.check = [choices](const Device& device, const std::string& value, std::string& error) {
    return CheckChoice(choices(device), value, error);
  };
  return rule;
}

ValueRule OneOfOrFirst(Choices choices) {
  ValueRule rule = OneOf(std::move(choices));
  rule.emptyIsFirst = true;
  return rule;
}

ValueRule OneOfElse(Choices choices, std::size_t entry) {
  ValueRule rule = OneOf(std::move(choices));
  rule.otherwise = entry;
  return rule;
}

ValueRule Bracketed(std::string error, std::size_t shortest) {
  return Checked([=](const Device&, const std::string& value, std::string& message) {
    const bool good = value.size() >= std::max<std::size_t>(shortest, 2) && value.front() == '[' &&
                      value.back() == ']' && value.find_first_of("[]", 1) == value.size() - 1;
    if (!good) message = error;
    return good;
  });
}

ValueRule Shown(Text text) {
  const Choices one = [text](const Device& device) {
    return std::vector<std::string>{text(device)};
  };
  return {.kind = ValueRule::List, .choices = one, .shown = std::move(text)};
}

ValueRule Checked(ValueCheck check) {
  return {.check = std::move(check)};
}

}  // namespace qz::driver
