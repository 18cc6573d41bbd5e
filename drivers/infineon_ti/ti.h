// What the drivers for TI's controllers and radar sensors share: structured memories, and protocols
// that the device section names.
#pragma once

#include "drivers/framework/incomplete_driver.h"

namespace qz::driver {

// The blocks of a memory, with the data where the image's linear view has it.
inline CommandMemory LinearMemory(const char* word, std::size_t slot) {
  CommandMemory memory(word, slot);
  memory.ranges = [slot](const Device& device) {
    auto blocks = BuildSectorMap(device.Slot(slot), "linear");
    if (!blocks) throw std::runtime_error(device.Slot(slot).name + ": Load default parameters");
    return *blocks;
  };
  return memory;
}

inline DriverDefinition TiDriver(const std::vector<Keys>& keys, StandardControls controls) {
  const std::vector<std::string> names = {"Protocol1_Name", "Protocol2_Name"};
  controls.resetDriveDefault = "opendrain";
  controls.clockDefault = "1000000";
  controls.protocols = UsedNames(names);
  controls.emptySelectsFirst = true;
  DriverDefinition driver = IncompleteDriver(keys, controls);
  driver.memories = {.slots = MemoryKeys::EverySlotBelow, .areasOnly = true, .sectorCapacity = 10};
  driver.accept = [names](Device& device) {  // a device may lack one of the protocols
    for (const std::string& name : names) {
      device.Set(name, device.Database().Read(device.Section(), name));
    }
    return true;
  };
  driver.groups = {
      {kTargetIo}, {kPowerSupply}, {kCommunication, "Communication Settings"}, {"Advanced"}};
  driver.controls =
      Join(driver.controls, {BitrateBy(OneOfOrFirst(kUnknownChoices), {}, "Bitrate (Hz)"),
                             SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"}))});
  driver.signals.keyPrefix = PinsOfProtocol(names);

  driver.answers.names = SlotNames(driver.memories.slotCapacity);
  for (std::size_t slot = 0; slot < driver.memories.slotCapacity; ++slot) {
    const Value wordSize = [slot](const Device& device) {
      return device.Slot(slot).Target().wordSize;
    };
    driver.answers.groups.push_back(
        {.name = [slot](const Device& device) { return device.Slot(slot).name; },
         .runs = SlotRuns(slot),
         .bitSize = Decimal(wordSize)});
  }
  return driver;
}

}  // namespace qz::driver
