#include "devsel/core/cache_file.h"

#include <algorithm>
#include <cstdio>

#include "common/checksum.h"
#include "common/files.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr std::uint32_t kTag = 0x01000000;
constexpr std::uint32_t kUnreadable = 0x55AA6996;
constexpr std::size_t kNameSize = 20, kHeadSize = 52, kRecordSize = 260;

// The texts of a record, in file order, with their sizes in characters. The second is reserved.
struct Field {
  std::string CatalogueDevice::*text;
  std::size_t size;
};
constexpr Field kFields[] = {{&CatalogueDevice::manufacturer, 20},
                             {nullptr, 30},
                             {&CatalogueDevice::deviceCode, 40},
                             {&CatalogueDevice::library, 20},
                             {&CatalogueDevice::deviceType, 20}};

std::string ReadText(std::string_view bytes, std::size_t size) {
  std::u16string text;
  for (std::size_t i = 0; i < size; ++i) {
    const std::uint16_t unit = ReadLe16(AsBytes(bytes), 2 * i);
    if (unit == 0) break;
    text.push_back(static_cast<char16_t>(unit));
  }
  return ToUtf8(text);
}

void AppendText(std::string& out, std::string_view text, std::size_t size) {
  std::u16string field(size, 0);
  CopyToBuffer(text, field.data(), size);
  for (const char16_t unit : field) {
    out.push_back(static_cast<char>(unit & 0xFF));
    out.push_back(static_cast<char>(unit >> 8));
  }
}

void AppendNumber(std::string& out, std::uint32_t value) {
  for (int shift = 0; shift < 32; shift += 8) out.push_back(static_cast<char>(value >> shift));
}

}  // namespace

std::uint32_t ComputeDriverFingerprint(const std::filesystem::path& driver) {
  const FilePointer file(std::fopen(driver.string().c_str(), "rb"));
  if (!file) return kUnreadable;
  std::vector<std::uint8_t> block(65536);
  std::uint32_t sum = 0;
  while (const std::size_t count = std::fread(block.data(), 1, block.size(), file.get()))
    sum = Crc32(Bytes(block).first(count), sum);
  return sum;
}

std::vector<CacheSection> ParseCache(std::string_view contents) {
  std::vector<CacheSection> sections;
  while (contents.size() >= kHeadSize && ReadLe32(AsBytes(contents), 0) == kTag) {
    const std::size_t count = ReadLe32(AsBytes(contents), 48);
    if (count > (contents.size() - kHeadSize) / kRecordSize) break;
    CacheSection section{ReadText(contents.substr(4), kNameSize), ReadLe32(AsBytes(contents), 44),
                         std::vector<CatalogueDevice>(count)};
    contents.remove_prefix(kHeadSize);
    for (CatalogueDevice& device : section.devices) {
      for (const Field& field : kFields) {
        if (field.text) device.*field.text = ReadText(contents, field.size);
        contents.remove_prefix(2 * field.size);
      }
    }
    sections.push_back(std::move(section));
  }
  return sections;
}

std::string CacheSectionBytes(const CacheSection& section) {
  std::string out;
  out.reserve(kHeadSize + kRecordSize * section.devices.size());
  AppendNumber(out, kTag);
  AppendText(out, section.name, kNameSize);
  AppendNumber(out, section.fingerprint);
  AppendNumber(out, static_cast<std::uint32_t>(section.devices.size()));
  for (const CatalogueDevice& device : section.devices)
    for (const Field& field : kFields)
      AppendText(out, field.text ? device.*field.text : std::string(), field.size);
  return out;
}

}  // namespace qz
