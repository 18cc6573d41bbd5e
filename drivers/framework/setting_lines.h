// The "#dev" lines that tell the programmer everything about the device.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "drivers/framework/device.h"

namespace qz::driver {

// Collects the numbers between the brackets of a setting line.
class SettingValues {
 public:
  // `digits`: the fewest that Hex writes.
  explicit SettingValues(int digits = 1) : digits_(digits) {}

  void Hex(std::uint32_t value);                         // h1f
  void Hex8(std::uint32_t value);                        // h0000001f
  void Bytes(std::uint32_t value, unsigned width);       // h1f h00 ...: low byte first
  void Chars(std::string_view text, std::size_t count);  // a byte each, zeros after its end
  void Add(std::string_view item);                       // as it stands

  const std::string& Joined() const { return text_; }

 private:
  int digits_;
  std::string text_;
};

// One or more numbers of a line.
using SettingItem = std::function<void(const Device&, SettingValues&)>;

// Each of the values as "h%x", as "h%08x", or as 1, 2 or 4 bytes.
SettingItem Hex(std::vector<Value> values);
SettingItem Hex8(std::vector<Value> values);
SettingItem Bytes(unsigned width, std::vector<Value> values);
// The first `count` characters of a text key.
SettingItem Chars(const char* key, std::size_t count);
// `count` bytes of a list key from the given one on, as ListByte counts them.
SettingItem ListBytes(const char* key, std::size_t first, std::size_t count);
// A text key as it stands, without the brackets that it may have: "[h10 h61 1000 ]".
SettingItem Stored(std::string key);
// ID, WordSize, WriteSize, EraseSize, EraseValue, EBP of a slot, and on request EraseTimeout.
SettingItem Technology(SlotId slot, bool eraseTimeout = false);
// Number of sector runs, then start, blocks, data and spare size of `runs` of them (zeros where
// the area has fewer).
SettingItem TargetArea(SlotId slot, std::size_t runs = 5);
SettingItem LogicalArea(SlotId slot, std::size_t runs = 5);
// The same with just the runs that there are.
SettingItem TargetAreaRuns(SlotId slot);

struct SettingBlock {
  std::string name;
  std::vector<SettingItem> items;
  Condition when = {};
};

std::string SettingLine(const SettingBlock& block, const Device& device, int digits = 1);

}  // namespace qz::driver
