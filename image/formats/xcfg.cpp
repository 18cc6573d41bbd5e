#include <algorithm>
#include <array>

#include "common/bytes.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::uint64_t kHeaderAddress = 0x10000;
constexpr std::int64_t kMaximumFieldSize = 256;

struct HeaderKey {
  std::string_view name;
  std::size_t offset;
  bool checksum = false;  // 4 bytes, written as "0x..."; the other keys are one byte, decimal
};

constexpr HeaderKey kHeaderKeys[] = {
    {"FAMILY_ID", 0},
    {"VARIANT", 1},
    {"VERSION", 2},
    {"BUILD", 3},
    {"VENDOR_ID", 4},
    {"CHECKSUM", 6, true},
    {"INFO_BLOCK_CHECKSUM", 10, true},
};

using Header = std::array<std::uint8_t, 14>;

bool StoreHeaderKey(const HeaderKey& key, std::string_view value, Header& header) {
  if (key.checksum) {
    const auto number = PrefixedHexNumber(value);
    if (number) WriteLe32(header, key.offset, *number);
    return number.has_value();
  }
  // The version of the file's own layout has the same name.
  if (key.name == "VERSION" && (value.size() > 4 || value.find('.') != value.npos)) return true;
  const auto number = DecimalNumber(value);
  if (number) header[key.offset] = static_cast<std::uint8_t>(*number);
  return number.has_value();
}

// Lines "offset size NAME=value" until their sizes add up to the size of the object.
bool ReadObject(SourceFile& file, std::uint64_t& address, std::int64_t objectSize) {
  std::int64_t done = 0;
  std::string_view line;
  do {
    if (!file.ReadLine(line)) return true;
    TakeWord(line);  // the offset follows from the sizes
    const auto size = DecimalNumber(TakeWord(line));
    TakeWord(line, "=");
    const auto value = DecimalNumber(line);
    if (!size || *size < 0 || *size > kMaximumFieldSize || !value) return file.FailRecord();
    std::array<std::uint8_t, kMaximumFieldSize> bytes{};
    WriteLe32(bytes, 0, static_cast<std::uint32_t>(*value));
    if (!file.ItemAppendData(address, Bytes(bytes).first(static_cast<std::size_t>(*size))))
      return false;
    address += static_cast<std::uint64_t>(*size);
    done += *size;
  } while (done < objectSize);
  return true;
}

}  // namespace

bool ReadXcfgFile(SourceFile& file) {
  Header header{};
  std::uint64_t address = 0;
  std::string_view line;
  while (file.ReadLine(line)) {
    const std::string_view key = TakeWord(line, "=");
    const std::string_view value = TakeWord(line);
    const auto row = std::ranges::find(kHeaderKeys, key, &HeaderKey::name);
    if (row != std::end(kHeaderKeys)) {
      if (!StoreHeaderKey(*row, value, header)) return file.FailRecord();
    } else if (key == "OBJECT_ADDRESS" || key == "OBJECT_SIZE") {
      const auto number = DecimalNumber(value);
      if (!number) return file.FailRecord();
      if (key == "OBJECT_ADDRESS") {
        address = static_cast<std::uint64_t>(*number);
      } else if (!ReadObject(file, address, *number)) {
        return false;
      }
    }
  }
  return file.ItemAppendData(kHeaderAddress, header);
}

}  // namespace qz
