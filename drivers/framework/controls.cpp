#include "drivers/framework/controls.h"

#include <algorithm>
#include <charconv>

#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz::driver {

const std::vector<ControlGroup> kStandardGroups = {
    {"Target I/O"}, {"Target Power Supply"}, {"Communication"}};

namespace {

std::string RangeError(const Device& device, const std::string& value, std::uint32_t minimum,
                       std::uint32_t maximum) {
  const char* range = "%u - %u";
  if (ToLower(value).starts_with('h')) {
    range = device.Profile().rangeText == LowerRange ? "H%x - H%x" : "H%X - H%X";
  }
  return "Out of range. Valid range is " + Format(range, minimum, maximum);
}

}  // namespace

bool CheckRange(const Device& device, const std::string& value, std::uint32_t minimum,
                std::uint32_t maximum, std::string& error) {
  const auto number = ParseNumberText(value);
  if (!number) {
    error = "Invalid characters";
    return false;
  }
  if (*number >= minimum && *number <= maximum) return true;
  error = RangeError(device, value, minimum, maximum);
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

ValueRule Password() {
  return Checked([](const Device& device, const std::string& value, std::string& error) {
    constexpr std::uint32_t kMaximum = 0xFFFFFFFF;
    if (!CheckRange(device, value, 0, kMaximum, error)) return false;
    const std::size_t digits = std::min(value.find_first_not_of("hH$"), value.size());
    std::uint32_t password = 0;
    const auto read = std::from_chars(value.data() + digits, value.data() + value.size(), password,
                                      digits == 0 ? 10 : 16);
    if (read.ec != std::errc::result_out_of_range) return true;
    error = RangeError(device, value, 0, kMaximum);
    return false;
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
  ValueRule rule = OneOf(choices);
  rule.check = [choices](const Device& device, std::string& value, std::string& error) {
    const std::vector<std::string> entries = choices(device);
    if (value.empty() && !entries.empty()) value = entries.front();
    return CheckChoice(entries, value, error);
  };
  return rule;
}

ValueRule OneOfElse(Choices choices, std::size_t entry) {
  ValueRule rule = OneOf(choices);
  rule.check = [=](const Device& device, std::string& value, std::string& error) {
    const std::vector<std::string> entries = choices(device);
    if (CheckChoice(entries, value, error)) return true;
    if (entry >= entries.size()) return false;
    value = entries[entry];
    return true;
  };
  return rule;
}

ValueRule OneOfOrReset(Choices choices) {
  ValueRule rule = OneOfElse(choices, 0);
  rule.checkAfter = [choices](const Device& device, std::string& value, std::string& error) {
    return value.empty() || CheckChoice(choices(device), value, error);
  };
  return rule;
}

ValueRule Bracketed(std::string error, std::size_t shortest, InnerBrackets inner) {
  return Checked([=](const Device&, const std::string& value, std::string& message) {
    const bool good =
        value.size() >= std::max<std::size_t>(shortest, 2) && value.front() == '[' &&
        value.back() == ']' &&
        (inner == AllowInnerBrackets || value.find_first_of("[]", 1) == value.size() - 1);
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

ValueRule ShownOnly(Text text) {
  ValueRule rule = Shown(std::move(text));
  rule.check = OneOf(rule.choices).check;
  return rule;
}

ValueRule Checked(ValueCheck check) {
  return {.check = std::move(check)};
}

Choices UsedNames(std::vector<std::string> keys) {
  return [keys = std::move(keys)](const Device& device) {
    std::vector<std::string> names;
    for (const std::string& key : keys) {
      const std::string& name = device.Text(key);
      if (!name.empty() && name != "-") names.push_back(name);
    }
    return names;
  };
}

Choices Pieces(const char* key) {
  return [key = std::string(key)](const Device& device) {
    const auto pieces = Tokens(device.Text(key), "|");
    return std::vector<std::string>(pieces.begin(), pieces.end());
  };
}

Choices Rates(std::vector<std::uint32_t> rates, Value minimum, Value maximum) {
  return [=](const Device& device) {
    std::vector<std::string> possible;
    for (const std::uint32_t rate : rates) {
      if (rate >= minimum(device) && rate <= maximum(device)) {
        possible.push_back(std::to_string(rate));
      }
    }
    return possible;
  };
}

}  // namespace qz::driver
