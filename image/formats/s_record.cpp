#include <array>

#include "image/formats/readers.h"
#include "image/formats/records.h"

namespace qz {
namespace {

bool ReadDataRecord(SourceFile& file, std::string_view digits, std::size_t addressBytes,
                    const RecordForm& form) {
  if (digits.size() < 2) return file.FailRecord();
  // The count covers the address, the data and the checksum.
  const std::size_t count = DigitPair(digits.data());
  if (count < addressBytes + 1 || digits.size() < 2 * (count + 1)) return file.FailRecord();

  std::array<std::uint8_t, 256> bytes;
  const std::span record(bytes.data(), count + 1);
  if (DecodePairs(digits.data(), record) != 0xFF) return file.FailChecksum();
  std::uint32_t address = 0;
  for (const std::uint8_t byte : record.subspan(1, addressBytes)) address = address << 8 | byte;
  std::size_t length = count - addressBytes - 1;
  if (form.words && length % 2 != 0) {
    record.back() = 0xFF;  // in place of the checksum: fills the last word
    ++length;
  }
  return AppendRecord(file, address, record.subspan(1 + addressBytes, length), form);
}

bool ReadSRecords(SourceFile& file, const RecordForm& form) {
  std::string_view line;
  while (file.ReadLine(line)) {
    if (line.empty() && !form.words) continue;
    if (!line.starts_with('S')) return file.FailRecord();
    if (!ReadSRecordLine(file, line, form)) return false;
  }
  return true;
}

// Unpaged 16 KiB windows to the last pages of the paged memory.
std::uint32_t MoveS12Address(std::uint32_t address) {
  if (address < 0x4000 || address > 0xFFFF) return address;
  constexpr std::uint32_t kWindows[] = {0xFD8000, 0xFE8000, 0xFF8000};
  return kWindows[(address >> 14) - 1] + (address & 0x3FFF);
}

// Linear address to page number and the window in which the page appears.
std::uint32_t MoveS08Address(std::uint32_t address) {
  if (address >= 0x20000) return address;
  return ((address >> 14) << 16) + 0x8000 + (address & 0x3FFF);
}

}  // namespace

bool ReadSRecordLine(SourceFile& file, std::string_view line, const RecordForm& form) {
  const char type = line.size() > 1 ? line[1] : '\0';
  switch (type) {
    case '1':
    case '2':
    case '3':
      return ReadDataRecord(file, line.substr(2), static_cast<std::size_t>(type - '1' + 2), form);
    case '6':
      if (form.words) break;
      return true;
    case '0':
    case '5':
    case '7':
    case '8':
    case '9':
      return true;
  }
  return file.Fail("An unrecognized S-Record command has been encountered.");
}

bool ReadSRecordFile(SourceFile& file) {
  return ReadSRecords(file, {});
}

bool ReadSRecord16File(SourceFile& file, bool swapBytes) {
  return ReadSRecords(file, {.words = true, .swapBytes = swapBytes});
}

bool ReadS12PagedFile(SourceFile& file) {
  return ReadSRecords(file, {.moveAddress = MoveS12Address});
}

bool ReadS08PagedFile(SourceFile& file) {
  return ReadSRecords(file, {.moveAddress = MoveS08Address});
}

}  // namespace qz
