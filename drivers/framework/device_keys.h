// Which keys of a device section a driver reads when it loads a device. Each of them must be there
// and have a value, or the device can't be loaded.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/device.h"

namespace qz::driver {

// Keys of one type letter: 'S' text, 'K' text of at most eight characters (the file of a
// programming kernel, whose setting line has no room for more), 'L' 32-bit, 'W' 16-bit and 'B'
// 8-bit number, 'X' hexadecimal number as "0x1F" or "1F", 'F' 1 for "True" and else 0, 'C' the code
// of the first character, 'A' list of bytes (kept as text: see ListByte).
struct Keys {
  char type = 'L';
  std::vector<std::string> names;
  // Read only when this holds for the keys before them; else they are 0 and "".
  Condition when = {};
  // With "%d" in the names: read for so many numbers from `first` on. With `room`, the keys up to
  // that many are 0 and "", and a device that counts more can't be loaded.
  Value count = 1;
  std::uint32_t room = 0, first = 0;
};

// The structured memory keys ("Mem%d_Mtech_Name" ...).
struct MemoryKeys {
  enum Slots {
    None,            // the device has no such keys
    EverySlot,       // Mem0 to the last one that `slotCapacity` has room for, used or not
    UsedUntilMemN,   // Mem0, Mem1 ... until "Mem_N" used ones are read
    EverySlotBelow,  // Mem0 to "Mem_N" - 1, used or not
  };
  Slots slots = None;
  const char* unused = "-";        // the name of an unused slot
  bool eraseTimeout = false;       // key "Mem%d_Mtech_EraseTimeout"
  bool startAddress = false;       // areas have the key word "StartAddr"
  bool sectorMode = false;         // runs have the key word "SSM"
  bool areasOnly = false;          // a memory has only a name, one target area and source areas
  std::size_t slotCapacity = 6;    // a device that needs more can't be loaded
  std::size_t sectorCapacity = 5;  // runs of one area, likewise
};

// The keys of the programming kernel, without its file name "PKC_Filename".
extern const std::vector<std::string> kKernelKeys;
// The same without the last one, the size of the data buffer.
extern const std::vector<std::string> kKernelAddresses;
// Older sections name a kernel ("PKC") and give its addresses by other keys ("PKC_SP_Addr"), here
// in the order of its setting line.
std::vector<std::string> KernelKeys(const std::string& kernel);

// Fill `device` from its section; false at the first key that is missing or empty.
bool ReadKeys(const std::vector<Keys>& keys, Device& device);
bool ReadMemories(const MemoryKeys& keys, Device& device);

}  // namespace qz::driver
