// The loaded device: the values that its database section holds, its memories, and what the user
// has set. Everything in a driver's definition that differs from device to device is a function of
// it: a Value, a Text, a Choices or a Condition.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include "drivers/framework/device_database.h"
#include "drivers/framework/driver_profile.h"

namespace qz::driver {

// A run of equal blocks. Block j starts at start + j * (dataSize + spareSize).
struct MemorySector {
  std::uint32_t start = 0, blocks = 0, dataSize = 0, spareSize = 0;
  std::optional<std::uint32_t> mode = {};  // only where MemoryKeys asks for it
};

struct MemoryArea {
  std::string name;
  std::uint32_t wordSize = 0, startAddress = 0, memSize = 0;
  std::vector<MemorySector> sectors;
};

// One memory of a device with structured memory keys ("Mem0_Mtech_Name" and so on).
struct Memory {
  std::string name;  // as the database spells it; "-" (or "NONE") for an unused slot
  std::uint32_t id = 0, wordSize = 0, writeSize = 0, eraseSize = 0, eraseValue = 0, ebp = 0;
  std::uint32_t eraseTimeout = 0;
  std::vector<MemoryArea> targets, sources, logicals;

  const MemoryArea& Target() const;   // the first one, or an empty area
  const MemoryArea& Logical() const;  // the first one, or an empty area
};

template <typename Number>
concept SlotNumber = std::integral<Number> || std::is_enum_v<Number>;

// Which memory is meant: a slot number or, where it depends on the device, the memory's name.
class SlotId {
 public:
  template <SlotNumber Number>
  SlotId(Number number) : number_(static_cast<std::size_t>(number)) {}
  SlotId(const char* name) : name_(name) {}

  const Memory& In(const std::vector<Memory>& memories) const;  // an empty one if it isn't there

 private:
  std::size_t number_ = 0;
  std::string name_;
};

class Device {
 public:
  Device(const DriverProfile& profile, std::shared_ptr<const DeviceDatabase> database,
         std::string section);

  // A number or text of the device section, by a key that the driver's definition lists. Keys that
  // the device need not have are 0 and "". A key that is not listed is a mistake in the driver and
  // throws std::logic_error, which fails the export that ran into it.
  std::uint32_t operator[](std::string_view key) const;
  const std::string& Text(std::string_view key) const;

  // The memory of a slot; an empty one for a slot that the device does not have.
  const Memory& Slot(const SlotId& slot) const { return slot.In(memories_); }
  const std::vector<Memory>& Memories() const { return memories_; }

  // The current value of a configuration control.
  const std::string& Conf(std::string_view control) const;
  std::uint32_t ConfNumber(std::string_view control) const;  // 0 when it is no number

  const DriverProfile& Profile() const { return *profile_; }
  const DeviceDatabase& Database() const { return *database_; }
  const std::string& Section() const { return section_; }

  // For loading, and for hooks that derive values of their own.
  void Set(std::string_view key, std::uint32_t number);
  void Set(std::string_view key, std::string text);
  void SetConf(std::string_view control, std::string value);
  void SetMemories(std::vector<Memory> memories) { memories_ = std::move(memories); }

 private:
  struct Entry {
    std::string text;
    std::uint32_t number = 0;
  };
  const Entry& Find(std::string_view key) const;

  const DriverProfile* profile_;
  std::shared_ptr<const DeviceDatabase> database_;
  std::string section_;
  std::map<std::string, Entry, std::less<>> entries_;
  std::map<std::string, std::string, std::less<>> conf_;
  std::vector<Memory> memories_;
};

// Whether a row, control, block ... belongs to the loaded device. Empty: always.
using Condition = std::function<bool(const Device&)>;
inline bool Holds(const Condition& condition, const Device& device) {
  return !condition || condition(device);
}

// The device has a memory of this name.
Condition HasMemory(const char* name);
// The memory of a slot has this name, in these letters.
Condition SlotIs(SlotId slot, std::string name);
// A number of the device section is one of these: KeyIs("DrvOP_ID", {0x100, 0x200}).
Condition KeyIs(const char* key, std::vector<std::uint32_t> numbers);
// No memory ends before it starts, by the keys of its first and its last address. For
// DriverDefinition::accept: such a memory would have a length of nearly 4 GB.
Condition Ascending(std::vector<std::pair<std::string, std::string>> memories);
Condition Not(Condition condition);
Condition Both(Condition first, Condition second);

// A number: a constant, a key of the device section (plus a constant), or a function.
class Value {
 public:
  template <std::integral Number>
  Value(Number constant) : plus_(static_cast<std::uint32_t>(constant)) {}
  Value(const char* key, std::uint32_t plus = 0) : key_(key), plus_(plus) {}
  Value(std::string key) : key_(std::move(key)) {}
  template <std::invocable<const Device&> Function>
  Value(Function function) : function_(std::move(function)) {}

  std::uint32_t operator()(const Device& device) const;

 private:
  std::string key_;
  std::uint32_t plus_ = 0;
  std::function<std::uint32_t(const Device&)> function_;
};

// The length of a range that the device section gives by its first and its last address.
Value Length(Value first, Value last);

Value AtMost(Value value, std::uint32_t limit);

// A byte of a list key ("QSPICmd=1,2,h6B"), counted from 1; 0 past the list's end.
Value ListByte(const char* key, std::size_t item);

// A text: a constant or a function.
class Text {
 public:
  Text() = default;
  Text(const char* constant) : constant_(constant) {}
  Text(std::string constant) : constant_(std::move(constant)) {}
  template <std::invocable<const Device&> Function>
  Text(Function function) : function_(std::move(function)) {}

  bool IsGiven() const { return function_ || !constant_.empty(); }
  bool operator==(std::string_view constant) const { return !function_ && constant_ == constant; }
  std::string operator()(const Device& device) const;

 private:
  std::string constant_;
  std::function<std::string(const Device&)> function_;
};

// A number as decimal text: Decimal("VddDef"), Decimal(100).
Text Decimal(Value value);

// A list of texts: constants or a function.
class Choices {
 public:
  Choices() = default;
  Choices(std::initializer_list<const char*> constants)
      : constants_(constants.begin(), constants.end()) {}
  Choices(std::vector<std::string> constants) : constants_(std::move(constants)) {}
  template <std::invocable<const Device&> Function>
  Choices(Function function) : function_(std::move(function)) {}

  bool AreGiven() const { return function_ || !constants_.empty(); }
  std::vector<std::string> operator()(const Device& device) const;

 private:
  std::vector<std::string> constants_;
  std::function<std::vector<std::string>(const Device&)> function_;
};

// One of two texts or lists, by a property of the device.
Text Either(Condition when, Text first, Text otherwise);
Choices Either(Condition when, Choices first, Choices otherwise);

}  // namespace qz::driver
