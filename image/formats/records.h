// What S-record and Intel HEX files have in common: records of digit pairs, and the forms in which
// some device families use them.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>
#include <span>
#include <string_view>
#include <utility>

#include "common/number_text.h"
#include "image/core/source_file.h"

namespace qz {

struct RecordForm {
  bool words = false;      // 16-bit devices: addresses count words
  bool swapBytes = false;  // the two bytes of a word change places
  std::uint32_t (*moveAddress)(std::uint32_t) = nullptr;
};

// The byte of every two characters: one look-up, as large files are made of them. A character that
// is no digit ends the number of its pair early; the checksum finds it out.
inline constexpr std::array<std::uint8_t, 0x10000> kDigitPair = [] {
  std::array<std::uint8_t, 0x10000> bytes{};
  for (unsigned first = 0; first < 256; ++first) {
    const unsigned high = HexDigit(static_cast<char>(first));
    if (high == kNoDigit) continue;
    for (unsigned second = 0; second < 256; ++second) {
      const unsigned low = HexDigit(static_cast<char>(second));
      bytes[first << 8 | second] =
          static_cast<std::uint8_t>(low == kNoDigit ? high : high << 4 | low);
    }
  }
  return bytes;
}();

inline std::uint8_t DigitPair(const char* digits) {
  return kDigitPair[static_cast<std::uint8_t>(digits[0]) << 8 |
                    static_cast<std::uint8_t>(digits[1])];
}

// Decodes as many pairs as `bytes` holds and answers their sum. `digits` must have them.
inline std::uint8_t DecodePairs(const char* digits, std::span<std::uint8_t> bytes) {
  unsigned sum = 0;
  for (std::uint8_t& byte : bytes) {
    byte = DigitPair(digits);
    sum += byte;
    digits += 2;
  }
  return static_cast<std::uint8_t>(sum);
}

inline void SwapBytePairs(std::span<std::uint8_t> data) {
  for (std::size_t i = 0; i + 1 < data.size(); i += 2) std::swap(data[i], data[i + 1]);
}

inline bool AppendRecord(SourceFile& file, std::uint64_t address, std::span<std::uint8_t> data,
                         const RecordForm& form) {
  if (form.swapBytes) SwapBytePairs(data);
  if (form.words) address *= 2;
  if (form.moveAddress && address <= 0xFFFFFFFF)
    address = form.moveAddress(static_cast<std::uint32_t>(address));
  return file.ItemAppendData(address, data);
}

// One line that begins with "S".
bool ReadSRecordLine(SourceFile& file, std::string_view line, const RecordForm& form);

}  // namespace qz
