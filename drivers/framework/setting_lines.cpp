#include "drivers/framework/setting_lines.h"

#include "common/format.h"
#include "common/narrow_text.h"

namespace qz::driver {
namespace {

void AddSector(const MemorySector& sector, SettingValues& out) {
  for (const std::uint32_t value :
       {sector.start, sector.blocks, sector.dataSize, sector.spareSize}) {
    out.Hex(value);
  }
  if (sector.mode) out.Hex(*sector.mode);
}

void AddArea(const MemoryArea& area, std::size_t runs, SettingValues& out) {
  out.Hex(static_cast<std::uint32_t>(area.sectors.size()));
  for (std::size_t i = 0; i < runs; ++i) {
    AddSector(i < area.sectors.size() ? area.sectors[i] : MemorySector(), out);
  }
}

}  // namespace

void SettingValues::Add(std::string_view item) {
  if (!text_.empty()) text_ += ' ';
  text_ += item;
}

void SettingValues::Hex(std::uint32_t value) {
  Add(Format("h%0*x", digits_, value));
}

void SettingValues::Hex8(std::uint32_t value) {
  Add(Format("h%08x", value));
}

void SettingValues::Bytes(std::uint32_t value, unsigned width) {
  for (; width > 0; --width, value >>= 8) Add(Format("h%02x", value & 0xFF));
}

void SettingValues::Chars(std::string_view text, std::size_t count) {
  const std::string bytes = ToNarrow(text);
  for (std::size_t i = 0; i < count; ++i) {
    Bytes(i < bytes.size() ? static_cast<std::uint8_t>(bytes[i]) : 0, 1);
  }
}

SettingItem Hex(std::vector<Value> values) {
  return [values = std::move(values)](const Device& device, SettingValues& out) {
    for (const Value& value : values) out.Hex(value(device));
  };
}

SettingItem Hex8(std::vector<Value> values) {
  return [values = std::move(values)](const Device& device, SettingValues& out) {
    for (const Value& value : values) out.Hex8(value(device));
  };
}

SettingItem Bytes(unsigned width, std::vector<Value> values) {
  return [width, values = std::move(values)](const Device& device, SettingValues& out) {
    for (const Value& value : values) out.Bytes(value(device), width);
  };
}

SettingItem Chars(const char* key, std::size_t count) {
  return [key = std::string(key), count](const Device& device, SettingValues& out) {
    out.Chars(device.Text(key), count);
  };
}

SettingItem ListBytes(const char* key, std::size_t first, std::size_t count) {
  std::vector<Value> values;
  for (std::size_t i = 0; i < count; ++i) values.push_back(ListByte(key, first + i));
  return Bytes(1, std::move(values));
}

SettingItem Stored(std::string key) {
  return [key = std::move(key)](const Device& device, SettingValues& out) {
    std::string_view text = device.Text(key);
    if (text.starts_with('[')) text.remove_prefix(1);
    text = text.substr(0, text.find(']'));
    if (text.ends_with(' ')) text.remove_suffix(1);
    out.Add(text);
  };
}

SettingItem Technology(SlotId slot, bool eraseTimeout) {
  return [=](const Device& device, SettingValues& out) {
    const Memory& memory = device.Slot(slot);
    for (const std::uint32_t value : {memory.id, memory.wordSize, memory.writeSize,
                                      memory.eraseSize, memory.eraseValue, memory.ebp}) {
      out.Hex(value);
    }
    if (eraseTimeout) out.Hex(memory.eraseTimeout);
  };
}

SettingItem TargetArea(SlotId slot, std::size_t runs) {
  return [=](const Device& device, SettingValues& out) {
    AddArea(device.Slot(slot).Target(), runs, out);
  };
}

SettingItem LogicalArea(SlotId slot, std::size_t runs) {
  return [=](const Device& device, SettingValues& out) {
    AddArea(device.Slot(slot).Logical(), runs, out);
  };
}

SettingItem TargetAreaRuns(SlotId slot) {
  return [=](const Device& device, SettingValues& out) {
    const MemoryArea& area = device.Slot(slot).Target();
    AddArea(area, area.sectors.size(), out);
  };
}

std::string SettingLine(const SettingBlock& block, const Device& device, int digits) {
  SettingValues values(digits);
  for (const SettingItem& item : block.items) item(device, values);
  return Format("#dev -o set -p %s -v [%s]", block.name, values.Joined());
}

}  // namespace qz::driver
