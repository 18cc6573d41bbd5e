#include "drivers/framework/device_keys.h"

#include <algorithm>
#include <stdexcept>

#include "common/format.h"
#include "common/text.h"

namespace qz::driver {
namespace {

// Reads typed keys of the device section. After the first missing one everything fails.
class SectionReader {
 public:
  explicit SectionReader(const Device& device) : device_(device) {}

  std::string Text(const std::string& key, char type = 'S') {
    std::string value = device_.Database().Read(device_.Section(), key, type);
    if (value.empty()) failed_ = true;
    return value;
  }
  std::uint32_t Number(const std::string& key) { return DatabaseNumber(Text(key, 'L')); }
  bool Failed() const { return failed_; }

 private:
  const Device& device_;
  bool failed_ = false;
};

void SetNone(char type, const std::string& name, Device& device) {
  if (type == 'S' || type == 'K' || type == 'A') {
    device.Set(name, std::string());
  } else {
    device.Set(name, 0);
  }
}

bool ReadKey(char type, const std::string& name, Device& device) {
  SectionReader reader(device);
  const std::string value = reader.Text(name, type);
  if (reader.Failed()) return false;
  switch (type) {
    case 'K':
      if (value.size() > 8) return false;
      device.Set(name, value);
      break;
    case 'S':
    case 'A':
      device.Set(name, value);
      break;
    case 'B':
      device.Set(name, DatabaseNumber(value) & 0xFF);
      break;
    case 'W':
      device.Set(name, DatabaseNumber(value) & 0xFFFF);
      break;
    case 'F':
      device.Set(name, EqualsIgnoreCase(value, "True") ? 1 : 0);
      break;
    case 'C':
      device.Set(name, static_cast<std::uint8_t>(value.front()));
      break;
    case 'X': {
      const std::string digits = value.substr(StartsWithIgnoreCase(value, "0x") ? 2 : 0);
      const bool valid = !digits.empty() && digits.size() <= 8 &&
                         digits.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
      if (!valid) return false;
      device.Set(name, DatabaseNumber("h" + digits));
      break;
    }
    default:
      device.Set(name, DatabaseNumber(value));
  }
  return true;
}

bool ReadArea(SectionReader& reader, const std::string& prefix, const MemoryKeys& keys,
              std::vector<MemoryArea>& areas) {
  MemoryArea area;
  area.name = reader.Text(prefix + "_Name");
  area.wordSize = reader.Number(prefix + "_WordSize");
  if (keys.startAddress) area.startAddress = reader.Number(prefix + "_StartAddr");
  area.memSize = reader.Number(prefix + "_MemSize");
  const std::uint32_t count = reader.Number(prefix + "_Sect_N");
  if (reader.Failed() || count > keys.sectorCapacity) return false;
  for (std::uint32_t i = 0; i < count; ++i) {
    const std::string sector = Format("%s_Sect%u_", prefix, i);
    area.sectors.push_back({reader.Number(sector + "SA"), reader.Number(sector + "BN"),
                            reader.Number(sector + "BDS"), reader.Number(sector + "BSS")});
    if (keys.sectorMode) area.sectors.back().mode = reader.Number(sector + "SSM");
  }
  areas.push_back(std::move(area));
  return !reader.Failed();
}

bool ReadAreas(SectionReader& reader, const std::string& prefix, std::uint32_t capacity,
               const MemoryKeys& keys, std::vector<MemoryArea>& areas) {
  const std::uint32_t count = reader.Number(prefix + "_N");
  if (reader.Failed() || count > capacity) return false;
  for (std::uint32_t i = 0; i < count; ++i) {
    if (!ReadArea(reader, prefix + std::to_string(i), keys, areas)) return false;
  }
  return true;
}

bool ReadMemory(SectionReader& reader, std::size_t slot, const MemoryKeys& keys, Memory& memory) {
  const std::string prefix = "Mem" + std::to_string(slot);
  const std::string technology = prefix + "_Mtech_";
  memory.name = reader.Text(technology + "Name");
  if (reader.Failed()) return false;
  if (memory.name == keys.unused) return true;
  if (keys.areasOnly) {
    return ReadArea(reader, prefix + "_Mmp_Tgt0", keys, memory.targets) &&
           ReadAreas(reader, prefix + "_Mmp_Src", 3, keys, memory.sources);
  }
  memory.id = reader.Number(technology + "ID");
  memory.wordSize = reader.Number(technology + "WordSize");
  memory.writeSize = reader.Number(technology + "WriteSize");
  memory.eraseSize = reader.Number(technology + "EraseSize");
  memory.eraseValue = reader.Number(technology + "EraseValue");
  memory.ebp = reader.Number(technology + "EBP");
  if (keys.eraseTimeout) memory.eraseTimeout = reader.Number(technology + "EraseTimeout");
  return ReadAreas(reader, prefix + "_Mmp_Tgt", 1, keys, memory.targets) &&
         ReadAreas(reader, prefix + "_Mmp_Src", 3, keys, memory.sources) &&
         ReadAreas(reader, prefix + "_Mmp_Log", 1, keys, memory.logicals);
}

}  // namespace

const std::vector<std::string> kKernelKeys = {
    "PKC_UK_SP_ADDR",           "PKC_UK_START_ADDR",
    "PKC_IAP_RESULT_ADDR_ADDR", "PKC_IAP_COMMAND_ADDR_ADDR",
    "PKC_UK_COMMAND_ADDR",      "PKC_UK_ANSWER_ADDR",
    "PKC_UK_CMD_0_ADDR_CMD",    "PKC_UK_CMD_0_ADDR_RES",
    "PKC_UK_CMD_0_ADDR_DATA",   "PKC_UK_CMD_0_MAX_DATA_SIZE"};
const std::vector<std::string> kKernelAddresses(kKernelKeys.begin(), kKernelKeys.end() - 1);

std::vector<std::string> KernelKeys(const std::string& kernel) {
  std::vector<std::string> keys;
  for (const char* key : {"_SP_Addr", "_Start_Addr", "_OPS_Regs_Base_Addr", "_OPS_Data0_Addr",
                          "_OPS_Data1_Addr", "_OPS_Data_MaxSize"}) {
    keys.push_back(kernel + key);
  }
  return keys;
}

bool ReadKeys(const std::vector<Keys>& keys, Device& device) {
  for (const Keys& group : keys) {
    const bool wanted = Holds(group.when, device);
    for (const std::string& name : group.names) {
      if (name.find("%d") == std::string::npos) {
        if (!wanted) {
          SetNone(group.type, name, device);
        } else if (!ReadKey(group.type, name, device)) {
          return false;
        }
        continue;
      }
      const std::uint32_t count = wanted ? group.count(device) : 0;
      if (group.room > 0 && count > group.room) return false;
      for (std::uint32_t i = 0; i < std::max(count, group.room); ++i) {
        const std::string key = Format(name.c_str(), group.first + i);
        if (i >= count) {
          SetNone(group.type, key, device);
        } else if (!ReadKey(group.type, key, device)) {
          return false;
        }
      }
    }
  }
  return true;
}

bool ReadMemories(const MemoryKeys& keys, Device& device) {
  if (keys.slots == MemoryKeys::None) return true;
  std::size_t wanted = keys.slotCapacity;
  if (keys.slots != MemoryKeys::EverySlot) {
    if (!ReadKey('W', "Mem_N", device)) return false;
    wanted = device["Mem_N"] & 0xFF;
  }
  const bool countUsedOnly = keys.slots == MemoryKeys::UsedUntilMemN;
  std::vector<Memory> memories;
  SectionReader reader(device);
  for (std::size_t counted = 0; counted < wanted;) {
    if (memories.size() == keys.slotCapacity) return false;
    Memory memory;
    if (!ReadMemory(reader, memories.size(), keys, memory)) return false;
    if (!countUsedOnly || memory.name != keys.unused) ++counted;
    memories.push_back(std::move(memory));
  }
  device.SetMemories(std::move(memories));
  return true;
}

}  // namespace qz::driver
