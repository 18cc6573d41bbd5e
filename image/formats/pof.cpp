#include <array>

#include "common/bytes.h"
#include "image/formats/binary_input.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::size_t kHeadSize = 12;        // of the file, and of the data in a packet
constexpr std::size_t kPacketHeadSize = 6;   // tag and length
constexpr std::uint32_t kMaximumInfo = 512;  // length of a packet without data for the device

enum PacketTag : std::uint16_t { kEnd = 8, kData = 17, kMoreData = 24 };

bool IsInfo(std::uint16_t tag) {
  return tag == 1 || tag == 2 || tag == 3 || tag == 5 || tag == 19 || tag == 26;
}

}  // namespace

bool ReadPofFile(SourceFile& file) {
  std::array<std::uint8_t, kHeadSize> head;
  if (file.Read(head) < kHeadSize || head[0] != 'P' || head[1] != 'O' || head[2] != 'F')
    return file.Fail("An unrecognized POF file has been encountered");
  std::uint64_t address = 0;
  std::array<std::uint8_t, kPacketHeadSize> packet;
  while (const std::size_t count = file.Read(packet)) {
    if (count < packet.size()) return file.Fail(kTruncated);
    const std::uint16_t tag = ReadLe16(packet, 0);
    const std::uint32_t length = ReadLe32(packet, 2);
    if (tag == kEnd) return true;
    if (IsInfo(tag) && length <= kMaximumInfo) {
      if (!SkipInput(file, length)) return false;
    } else if ((tag == kData || tag == kMoreData) && length >= kHeadSize) {
      if (file.Read(head) < kHeadSize) return file.Fail(kTruncated);
      if (tag == kData) address = ReadLe16(head, 0);
      if (!CopyInputToItem(file, address, length - kHeadSize)) return false;
      address += length - kHeadSize;
    } else {
      return file.Fail("An invalid packet has been encountered while reading the file.");
    }
  }
  return true;
}

}  // namespace qz
