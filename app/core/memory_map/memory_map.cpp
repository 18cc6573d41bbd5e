#include "app/core/memory_map/memory_map.h"

#include <algorithm>
#include <numeric>

#include "common/checksum.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {

namespace {

constexpr char kCutOff[] = ", of which the end is missing";

// Image files count bytes from the area's source address on.
std::uint64_t ImageAddress(const MemoryArea& area, const SectorRun& run) {
  return std::uint64_t{area.SourceOf(run.start)} * area.BytesPerWord();
}

std::uint64_t ByteLength(const MemoryArea& area, const SectorRun& run) {
  return std::uint64_t{run.size} * run.count * area.BytesPerWord();
}

struct Overlap {
  std::uint64_t start, end;  // exclusive
  bool IsEmpty() const { return start >= end; }
};

Overlap OverlapOf(const ImageBlockHeader& block, std::uint64_t start, std::uint64_t end) {
  return {std::max<std::uint64_t>(block.start, start), std::min(block.End(), end)};
}

std::string AreaNameForBlock(const MemoryAreas& areas, const ImageBlockHeader& block) {
  if (areas.empty()) return {};
  for (const MemoryArea& area : areas) {
    for (const SectorRun& run : area.runs) {
      const std::uint64_t start = ImageAddress(area, run);
      if (!OverlapOf(block, start, start + ByteLength(area, run)).IsEmpty()) {
        return ToUpper(area.name + " area");
      }
    }
  }
  return "** UNKNOWN AREA!! **";
}

std::vector<std::pair<std::string, std::string>> HeaderFields(const ImageFile& image) {
  const ContainerHead& head = image.Head();
  const std::uint32_t version = head.version;
  return {{"Original filename", image.Name() + ".qzi"},
          {"File size", Format("%lu bytes", head.length) + (image.IsComplete() ? "" : kCutOff)},
          {"Version", Format("%02u.%02u.%02u.%02u", version >> 24, version >> 16 & 0xFF,
                             version >> 8 & 0xFF, version & 0xFF)},
          {"Internal CRC32", Format("h%X", head.crc32)},
          {"Internal MD5", "h" + HexText(head.md5)}};
}

std::string TypeText(const ImageBlockHeader& block) {
  switch (block.type) {
    case BlockType::Data:
      return "DATA";
    case BlockType::Fill:
      return "FILL";
    case BlockType::Variable:
      return Format("VAR[h%02X]", block.value);
    case BlockType::Skip:
      break;
  }
  return {};
}

MappedRun MapRun(const ImageFile& image, const MemoryArea& area, const SectorRun& run) {
  MappedRun mapped{ToUpper(area.name), run, area.source * area.BytesPerWord(), "N/A", {}};
  if (!image.IsComplete()) {  // any area may miss data
    mapped.checksum = "Image file incomplete";
    return mapped;
  }
  const std::uint64_t length = ByteLength(area, run);
  const RangeContent content = ReadAreaFromImage(image, ImageAddress(area, run), length,
                                                 static_cast<std::uint8_t>(area.blankValue));
  if (content.found > 0) {
    mapped.sourceData = Format("%lu (%lu%%)", content.found, content.found * 100 / length);
    mapped.checksum = Format("h%08X/h%08X", content.sum, content.crc32);
  }
  return mapped;
}

}  // namespace

RangeContent ReadAreaFromImage(const ImageFile& image, std::uint64_t start, std::uint64_t length,
                               std::uint8_t blankValue) {
  RangeContent content;
  const std::uint64_t end = start + length;
  std::vector<const ImageBlockHeader*> blocks;
  for (const ImageBlockHeader& block : image.Blocks()) {
    const Overlap overlap = OverlapOf(block, start, end);
    if (block.type == BlockType::Skip || overlap.IsEmpty()) continue;
    blocks.push_back(&block);
    content.found += overlap.end - overlap.start;
  }
  if (blocks.empty()) return content;  // nobody asks for the sums of a blank memory

  std::vector<std::uint8_t> piece(std::min<std::uint64_t>(length, 1 << 20));
  for (std::uint64_t at = start; at < end; at += piece.size()) {
    piece.resize(std::min<std::uint64_t>(piece.size(), end - at));
    std::ranges::fill(piece, blankValue);
    for (const ImageBlockHeader* block : blocks) {
      const Overlap overlap = OverlapOf(*block, at, at + piece.size());
      if (overlap.IsEmpty()) continue;
      // The data of a variable comes with the run: here it counts as blank.
      image.ReadBlock(*block, static_cast<std::uint32_t>(overlap.start - block->start),
                      std::span(piece).subspan(overlap.start - at, overlap.end - overlap.start));
    }
    content.sum = std::accumulate(piece.begin(), piece.end(), content.sum);
    content.crc32 = Crc32(piece, content.crc32);
  }
  return content;
}

MemoryMap AnalyseMemoryMap(const std::filesystem::path& path, const MemoryAreas& areas) {
  MemoryMap map;
  const auto image = ImageFile::Open(path);
  if (!image) return map;
  map.header = HeaderFields(*image);
  for (const ImageBlockHeader& block : image->Blocks()) {
    if (block.type == BlockType::Skip) continue;
    map.blocks.push_back({TypeText(block), block.start, block.length,
                          AreaNameForBlock(areas, block), block.type != BlockType::Variable});
  }
  for (const MemoryArea& area : areas) {
    for (const SectorRun& run : area.runs) map.runs.push_back(MapRun(*image, area, run));
  }
  return map;
}

std::string MemoryRequirements(const DriverHost& drivers) {
  std::string text;
  if (drivers.LoadedTarget().IsSet()) text = drivers.DevGetMemoryInfo().value_or("");
  return text.empty() ? "*** NO DEVICE MEMORY MAP AVAILABLE ***" : text;
}

}  // namespace qz
