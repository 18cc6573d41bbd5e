/*
 * Checks the CRC and MD5 functions against fixed sums, and the 32-byte container head against its
 * exact bytes in both directions.
 */
#include "common/checksum.h"

#include <gtest/gtest.h>

#include <string_view>
#include <vector>

#include "common/container_head.h"

namespace qz {
namespace {

TEST(Checksum, KnownSums) {
  EXPECT_EQ(Crc32(AsBytes("123456789")), 0xCBF43926u);
  // The second argument carries the sum of the earlier bytes, so data summed in two pieces gives
  // the sum of the whole.
  EXPECT_EQ(Crc32(AsBytes("56789"), Crc32(AsBytes("1234"))), 0xCBF43926u);
  EXPECT_EQ(Crc16(AsBytes("123456789"), 0), 0x31C3);
  EXPECT_EQ(Crc16(std::vector<std::uint8_t>(70), 0xFFFF), 0x5819);
  EXPECT_EQ(HexText(Md5::Of(AsBytes("abc"))), "900150983CD24FB0D6963F7D28E17F72");
}

TEST(ContainerHead, BytesAndBack) {
  ContainerHead head{".QZI", 0x00010000, 0x400, 0x12345678, Md5::Of(AsBytes("abc"))};
  const auto bytes = head.ToBytes();
  // Numbers are stored low byte first: 0x12345678 becomes 78 56 34 12.
  EXPECT_EQ(HexText(Bytes(bytes).first(16)), "2E515A49000001000004000078563412");
  const auto parsed = ContainerHead::Parse(bytes);
  ASSERT_TRUE(parsed);
  EXPECT_EQ(parsed->magic, ".QZI");
  EXPECT_EQ(parsed->crc32, 0x12345678u);
  EXPECT_EQ(parsed->md5, head.md5);
  EXPECT_FALSE(ContainerHead::Parse(Bytes(bytes).first(31)));
}

}  // namespace
}  // namespace qz
