/*
 * Turns the lines of Intel-Hex files into data of the source file. The three public readers share
 * one loop and differ in the RecordForm they pass and in whether S-record lines may be mixed in.
 * The loop checks a ":" record as a whole, then appends its bytes at the current base plus the
 * record's own 16-bit address, or changes that base for the records that follow.
 */
#include <array>

#include "image/formats/readers.h"
#include "image/formats/records.h"

namespace qz {
namespace {

enum RecordType { kData, kEndOfFile, kSegmentBase, kStartSegment, kLinearBase, kStartLinear };

constexpr std::size_t kHeadBytes = 4;  // length, address, type

bool ReadRecords(SourceFile& file, const RecordForm& form, bool sRecordsToo = false) {
  // Fits the longest record: 4 head bytes, 255 data bytes and the checksum make 260.
  std::array<std::uint8_t, kHeadBytes + 256> bytes;
  std::uint64_t base = 0;
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty()) continue;
    if (sRecordsToo && line[0] == 'S') {
      if (!ReadSRecordLine(file, line, form)) return false;
      continue;
    }
    if (line[0] != ':') return file.Fail("An unrecognized Intel-Hex command has been encountered.");
    if (line.size() < 3) return file.FailRecord();
    const std::size_t length = DigitPair(line.data() + 1);
    const std::span record(bytes.data(), kHeadBytes + length + 1);
    // 16 data bytes make a record of 21 bytes, so the line needs 43 characters; what stands behind
    // them is ignored.
    if (line.size() < 1 + 2 * record.size()) return file.FailRecord();
    if (DecodePairs(line.data() + 1, record) != 0) return file.FailChecksum();

    const std::span data = record.subspan(kHeadBytes, length);
    const std::uint8_t type = record[3];
    switch (type) {
      case kData:
        if (form.swapBytes && length % 2 != 0)
          return file.Fail("Odd number of bytes during conversion.");
        if (!AppendRecord(file, base + (record[1] << 8 | record[2]), data, form)) return false;
        break;
      case kEndOfFile:
        return true;
      case kSegmentBase:
      case kLinearBase:
        if (length < 2) return file.FailRecord();
        // The data bytes 12 34 give the base 0x12340000 in a linear record and 0x12340 in a
        // segment record.
        base = std::uint64_t{data[0]} << 8 | data[1];
        base <<= type == kLinearBase ? 16 : 4;
        break;
      case kStartSegment:
      case kStartLinear:
        break;
      default:
        return file.FailRecord();
    }
  }
  // A file that lacks the end record is accepted too.
  return true;
}

// From the cached segment to the one that reaches the flash memory itself.
std::uint32_t MoveTriCoreAddress(std::uint32_t address) {
  return address >> 28 == 8 ? address + 0x20000000 : address;
}

}  // namespace

bool ReadIntelHexFile(SourceFile& file) {
  return ReadRecords(file, {});
}

bool ReadIntelHex16File(SourceFile& file, bool swapBytes) {
  return ReadRecords(file, {.words = true, .swapBytes = swapBytes});
}

bool ReadTriCoreHexFile(SourceFile& file) {
  return ReadRecords(file, {.moveAddress = MoveTriCoreAddress}, true);
}

}  // namespace qz
