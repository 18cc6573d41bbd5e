/*
 * Checks how the blocks of an image file are matched to the memory areas of a device, and what
 * sums and fill levels come out. The fixture writes one image with a data, a variable, a skipped
 * and a fill block. Each test on that image lays areas over, across or beyond these blocks and
 * compares the resulting texts with values worked out by hand. The last test has neither image nor
 * device and expects an empty result instead of a failure.
 */
#include "app/core/memory_map/memory_map.h"

#include <gtest/gtest.h>

#include <numeric>

#include "common/format.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

// `run` is sector count, start address and sector size. `source` is where the area begins in the
// image, counted in units of `bitSize`: with 16 bits a source of HA00 is byte H1400.
MemoryArea Area(const std::string& name, SectorRun run, std::uint32_t source, int bitSize = 8) {
  MemoryArea area;
  area.name = name;
  area.runs = {run};
  area.source = source;
  area.bitSize = static_cast<std::uint32_t>(bitSize);
  return area;
}

class MemoryMapTest : public testing::Test {
 protected:
  MemoryMapTest() {
    // The bytes wrap after HFF, so the block holds the values 0 to 255 eight times over.
    std::iota(data_.begin(), data_.end(), std::uint8_t{0});
    // Data H0-H7FF, a variable H800-H803, nothing, fill bytes from H1800 on.
    const std::vector<OUTPUTBLOCK> blocks = {
        {BlockType::Data, 0, 0x7FF, 0, data_},
        {BlockType::Variable, 0x800, 0x803, 4},
        {BlockType::Skip, 0x804, 0x17FF},
        {BlockType::Fill, 0x1800, 0x27FF},
    };
    EXPECT_FALSE(
        WriteImageFile(path_.string(), {.blocks = blocks, .fillByte = 0xAA, .fillMode = true}));
  }

  // What the area holds, written down byte by byte.
  std::string Sums(const std::vector<std::uint8_t>& content) {
    // The first half is the plain byte sum. For the area "word" below it is 1024 * HFF + 1024 *
    // HAA = H6A400.
    return Format("h%08X/h%08X", std::accumulate(content.begin(), content.end(), 0u),
                  Crc32(content));
  }

  std::vector<std::uint8_t> data_ = std::vector<std::uint8_t>(0x800);
  TestFolder temporary_;
  // Built from `temporary_`, which therefore has to be declared before it.
  std::filesystem::path path_ = temporary_.Path() / "memory_map.qzi";
};

TEST_F(MemoryMapTest, BlocksFallIntoAreas) {
  const MemoryMap map = AnalyseMemoryMap(
      path_, {Area("flash", {1, 0x8000, 0x400}, 0), Area("ee", {4, 0xC00, 0x100}, 0xC00, 16)});
  ASSERT_EQ(map.header.size(), 5u);
  EXPECT_EQ(map.header[0].second, "memory_map.qzi");
  EXPECT_EQ(map.header[2].second, "00.01.00.00");
  // Three of the four blocks: the skipped one isn't listed.
  ASSERT_EQ(map.blocks.size(), 3u);
  EXPECT_EQ(map.blocks[0].type, "DATA");
  EXPECT_EQ(map.blocks[0].memory, "FLASH AREA");
  EXPECT_EQ(map.blocks[1].type, "VAR[h04]");
  EXPECT_FALSE(map.blocks[1].hasBytes);
  EXPECT_EQ(map.blocks[1].memory, "** UNKNOWN AREA!! **");
  EXPECT_EQ(map.blocks[2].type, "FILL");
  EXPECT_EQ(map.blocks[2].memory, "EE AREA");  // words: H1800 to H1FFF in the file
}

TEST_F(MemoryMapTest, ContentOfAreas) {
  const MemoryMap map =
      AnalyseMemoryMap(path_, {Area("half", {1, 0x8400, 0x800}, 0x400),     // data ends inside
                               Area("word", {1, 0xA00, 0x400}, 0xA00, 16),  // fill begins inside
                               Area("none", {1, 0x100000, 0x400}, 0x100000)});
  std::vector<std::uint8_t> half(data_.begin() + 0x400, data_.end());
  half.resize(0x800, 0xFF);
  // The area covers H400 to HBFF of the image: 1024 data bytes and the 4 of the variable, out of
  // 2048. In the sum the variable's bytes still count as HFF, like the gap after them.
  EXPECT_EQ(map.runs[0].sourceData, "1028 (50%)");  // with the variable
  EXPECT_EQ(map.runs[0].checksum, Sums(half));
  std::vector<std::uint8_t> word(0x400, 0xFF);
  word.resize(0x800, 0xAA);
  EXPECT_EQ(map.runs[1].sourceData, "1024 (50%)");
  EXPECT_EQ(map.runs[1].checksum, Sums(word));
  EXPECT_EQ(map.runs[1].bufferAddress, 0x1400u);
  EXPECT_EQ(map.runs[2].sourceData, "N/A");
  EXPECT_EQ(map.runs[2].checksum, "");
}

TEST_F(MemoryMapTest, ACutOffImageHasNoChecksums) {
  // The area ends at H3FF, far before the fill block, and still gets no checksum once the end of
  // the file is gone.
  std::filesystem::resize_file(path_, std::filesystem::file_size(path_) - 1024);  // the fill record
  const MemoryMap map = AnalyseMemoryMap(path_, {Area("flash", {1, 0x8000, 0x400}, 0)});
  EXPECT_EQ(map.header[1].second, "4608 bytes, of which the end is missing");
  EXPECT_EQ(map.runs[0].sourceData, "N/A");
  EXPECT_EQ(map.runs[0].checksum, "Image file incomplete");
}

TEST_F(MemoryMapTest, MissingImage) {
  EXPECT_TRUE(AnalyseMemoryMap("/none.qzi", {}).blocks.empty());
  EXPECT_EQ(MemoryRequirements(DriverHost("/none")), "*** NO DEVICE MEMORY MAP AVAILABLE ***");
}

}  // namespace
}  // namespace qz
