#include "drivers/framework/device.h"

#include <algorithm>
#include <stdexcept>

#include "common/number_text.h"
#include "common/text.h"

namespace qz::driver {

const MemoryArea& Memory::Target() const {
  static const MemoryArea kNone;
  return targets.empty() ? kNone : targets.front();
}

const MemoryArea& Memory::Logical() const {
  static const MemoryArea kNone;
  return logicals.empty() ? kNone : logicals.front();
}

const Memory& SlotId::In(const std::vector<Memory>& memories) const {
  static const Memory kNone;
  if (name_.empty()) return number_ < memories.size() ? memories[number_] : kNone;
  const auto found = std::find_if(memories.begin(), memories.end(), [this](const Memory& memory) {
    return EqualsIgnoreCase(memory.name, name_);
  });
  return found != memories.end() ? *found : kNone;
}

Condition HasMemory(const char* name) {
  return [slot = SlotId(name)](const Device& device) { return !device.Slot(slot).name.empty(); };
}

Condition SlotIs(SlotId slot, std::string name) {
  return [slot = std::move(slot), name = std::move(name)](const Device& device) {
    return device.Slot(slot).name == name;
  };
}

Condition KeyIs(const char* key, std::vector<std::uint32_t> numbers) {
  return [key = std::string(key), numbers = std::move(numbers)](const Device& device) {
    return std::find(numbers.begin(), numbers.end(), device[key]) != numbers.end();
  };
}

Condition Ascending(std::vector<std::pair<std::string, std::string>> memories) {
  return [memories = std::move(memories)](const Device& device) {
    return std::all_of(memories.begin(), memories.end(), [&device](const auto& memory) {
      return device[memory.first] <= device[memory.second];
    });
  };
}

Condition Not(Condition condition) {
  return [condition = std::move(condition)](const Device& device) { return !condition(device); };
}

Condition Both(Condition first, Condition second) {
  return [first = std::move(first), second = std::move(second)](const Device& device) {
    return first(device) && second(device);
  };
}

Device::Device(const DriverProfile& profile, std::shared_ptr<const DeviceDatabase> database,
               std::string section)
    : profile_(&profile), database_(std::move(database)), section_(std::move(section)) {}

const Device::Entry& Device::Find(std::string_view key) const {
  const auto found = entries_.find(key);
  if (found == entries_.end()) {
    throw std::logic_error(std::string(key) + ": not a key of this driver");
  }
  return found->second;
}

std::uint32_t Device::operator[](std::string_view key) const {
  return Find(key).number;
}

const std::string& Device::Text(std::string_view key) const {
  return Find(key).text;
}

std::uint32_t Device::ConfNumber(std::string_view control) const {
  return ParseNumberText(Conf(control)).value_or(0);
}

const std::string& Device::Conf(std::string_view control) const {
  const auto found = conf_.find(control);
  if (found == conf_.end()) {
    throw std::logic_error(std::string(control) + ": not a control of this driver");
  }
  return found->second;
}

void Device::Set(std::string_view key, std::uint32_t number) {
  entries_[std::string(key)] = {std::to_string(number), number};
}

void Device::Set(std::string_view key, std::string text) {
  entries_[std::string(key)] = {std::move(text), 0};
}

void Device::SetConf(std::string_view control, std::string value) {
  conf_[std::string(control)] = std::move(value);
}

std::uint32_t Value::operator()(const Device& device) const {
  if (function_) return function_(device);
  return key_.empty() ? plus_ : device[key_] + plus_;
}

Value Length(Value first, Value last) {
  return [=](const Device& device) { return last(device) - first(device) + 1; };
}

Value AtMost(Value value, std::uint32_t limit) {
  return [=](const Device& device) { return std::min(value(device), limit); };
}

Value ListByte(const char* key, std::size_t item) {
  return [key = std::string(key), item](const Device& device) -> std::uint32_t {
    const std::vector<std::uint8_t> bytes = DatabaseBytes(device.Text(key));
    return item <= bytes.size() ? bytes[item - 1] : 0;
  };
}

std::string Text::operator()(const Device& device) const {
  return function_ ? function_(device) : constant_;
}

Text Decimal(Value value) {
  return [value](const Device& device) { return std::to_string(value(device)); };
}

std::vector<std::string> Choices::operator()(const Device& device) const {
  return function_ ? function_(device) : constants_;
}

Text Either(Condition when, Text first, Text otherwise) {
  return [=](const Device& device) { return (when(device) ? first : otherwise)(device); };
}

Choices Either(Condition when, Choices first, Choices otherwise) {
  return [=](const Device& device) { return (when(device) ? first : otherwise)(device); };
}

}  // namespace qz::driver
