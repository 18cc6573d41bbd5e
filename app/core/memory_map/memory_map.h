// Sets the image file against the memories of the device: where its data falls, and what each
// memory will hold once it is programmed.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "app/core/drivers/driver_host.h"
#include "app/core/drivers/memory_areas.h"
#include "image/core/image_file.h"

namespace qz {

struct MappedBlock {
  std::string type;  // "DATA", "FILL", "VAR[h04]"
  std::uint32_t start = 0;
  std::uint32_t length = 0;
  std::string memory;     // "FLASH area"; empty for a device without memory areas
  bool hasBytes = false;  // the hex viewer can show it

  std::uint32_t End() const { return start + length - 1; }
};

// One run of sectors of a memory area.
struct MappedRun {
  std::string area;
  SectorRun run;
  std::uint32_t bufferAddress = 0;
  std::string sourceData;  // bytes that the image supplies, "2048 (50%)", or "N/A"
  std::string checksum;    // byte sum and CRC-32 of the whole run; empty without image data; tells
                           // when the image file is cut off
};

struct MemoryMap {
  std::vector<std::pair<std::string, std::string>> header;  // field and value
  std::vector<MappedBlock> blocks;
  std::vector<MappedRun> runs;
};

// Empty lists when there is no such image file.
MemoryMap AnalyseMemoryMap(const std::filesystem::path& image, const MemoryAreas& areas);

// The text in place of the runs for a device without memory areas.
std::string MemoryRequirements(const DriverHost& drivers);

// What a range of the device will hold after programming: blank where the image has no data.
struct RangeContent {
  std::uint64_t found = 0;  // bytes from the image
  std::uint32_t sum = 0;
  std::uint32_t crc32 = 0;
};
RangeContent ReadAreaFromImage(const ImageFile& image, std::uint64_t start, std::uint64_t length,
                               std::uint8_t blankValue);

}  // namespace qz
