#include "drivers/framework/memory_groups.h"

#include "common/format.h"

namespace qz::driver {

Choices SlotNames(std::size_t count) {
  return [count](const Device& device) {
    std::vector<std::string> names;
    for (std::size_t slot = 0; slot < count; ++slot) {
      const std::string& name = device.Slot(slot).name;
      if (!name.empty() && name != "-" && name != "NONE") names.push_back(name);
    }
    return names;
  };
}

Text HexText(Value value) {
  return [value](const Device& device) { return Format("h%X", value(device)); };
}

}  // namespace qz::driver
