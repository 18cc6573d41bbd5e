#include "image/core/image_file.h"

#include <algorithm>
#include <array>
#include <limits>

#include "common/files.h"
#include "common/narrow_text.h"
#include "common/text.h"
#include "image/core/writers.h"

namespace qz {
namespace {

constexpr std::size_t kSector = 512;
constexpr char kMagic[] = ".QZI";
constexpr std::uint32_t kVersion = 0x00010000;
constexpr std::uint32_t kMarker = 0x55AA55AA;
constexpr std::size_t kNameOffset = 32, kNameSize = 32, kNameLength = 15, kCountOffset = 64;
constexpr std::uint64_t kMaximum = std::numeric_limits<std::uint32_t>::max();

std::uint64_t WholeSectors(std::uint64_t bytes) {
  return (bytes + kSector - 1) / kSector * kSector;
}

struct Record {
  ImageBlockHeader header;
  std::span<const OUTPUTBLOCK> blocks;
};

// Adjacent data blocks share one record. Nothing when a length or an offset doesn't fit its field.
std::optional<std::vector<Record>> MakeRecords(std::span<const OUTPUTBLOCK> blocks, bool fillMode) {
  std::vector<Record> records;
  std::uint64_t offset = kSector;
  while (!blocks.empty()) {
    const OUTPUTBLOCK& first = blocks.front();
    std::size_t count = 1;
    std::uint64_t length = first.Length(), bodySize = 0;
    ImageBlockHeader header{.type = first.blockType, .start = first.start};
    switch (first.blockType) {
      case BlockType::Data:
        for (; count < blocks.size() && blocks[count].blockType == BlockType::Data; ++count)
          length += blocks[count].Length();
        bodySize = length;
        break;
      case BlockType::Variable:
        header.value = first.reference;
        break;
      case BlockType::Fill:
        if (fillMode) {
          header.value = bodySize = 1;
        } else {
          header.type = BlockType::Skip;
        }
        break;
      case BlockType::Skip:
        break;
    }
    const std::uint64_t next = offset + kSector + WholeSectors(bodySize);
    if (length > kMaximum || next > kMaximum) return std::nullopt;
    header.length = static_cast<std::uint32_t>(length);
    header.offset = static_cast<std::uint32_t>(offset);
    header.next = static_cast<std::uint32_t>(next);
    records.push_back({header, blocks.first(count)});
    offset = next;
    blocks = blocks.subspan(count);
  }
  return records;
}

// The file's name without folder and extension.
std::string_view FileTitle(std::string_view path) {
  const std::string_view name = LastPathComponent(path);
  return name.substr(0, name.rfind('.'));
}

std::array<std::uint8_t, kSector> FileHeader(const ContainerHead& head, const std::string& path,
                                             std::size_t recordCount) {
  std::array<std::uint8_t, kSector> sector{};
  std::ranges::copy(head.ToBytes(), sector.begin());
  const std::u16string name = ToUtf16(FileTitle(path)).substr(0, kNameLength);
  std::ranges::transform(name, sector.begin() + kNameOffset,
                         [](char16_t c) { return static_cast<std::uint8_t>(c); });
  WriteLe32(sector, kCountOffset, static_cast<std::uint32_t>(recordCount));
  return sector;
}

}  // namespace

ImageBlockHeader ImageBlockHeader::Parse(Bytes sector, std::uint32_t offset) {
  return {.type = static_cast<BlockType>(sector[0]),
          .start = ReadLe32(sector, 1),
          .length = ReadLe32(sector, 5),
          .value = ReadLe32(sector, 10),
          .next = ReadLe32(sector, 18),
          .offset = offset};
}

std::vector<std::uint8_t> ImageBlockHeader::ToBytes() const {
  std::vector<std::uint8_t> sector(kSize);
  sector[0] = static_cast<std::uint8_t>(type);
  WriteLe32(sector, 1, start);
  WriteLe32(sector, 5, length);
  WriteLe32(sector, 10, value);
  WriteLe32(sector, 14, kMarker);
  WriteLe32(sector, 18, next);
  return sector;
}

std::optional<std::string> WriteImageFile(const std::string& path, const Output& output) {
  const auto records = MakeRecords(output.blocks, output.fillMode);
  if (!records) return "The output is too large for an image file.";
  SafeFile file(PathFromUtf8(path));
  ContainerHead head{.magic = kMagic, .version = kVersion};
  Md5 md5;
  const auto write = [&](Bytes data) {
    head.crc32 = Crc32(data, head.crc32);
    md5.Update(data);
    return file.Write(data);
  };
  const std::array<std::uint8_t, kSector> zeros{};
  file.Write(zeros);  // the header's place
  bool written = file.IsOpen();
  for (auto record = records->begin(); written && record != records->end(); ++record) {
    const ImageBlockHeader& header = record->header;
    written = write(header.ToBytes());
    std::uint64_t bodySize = 0;
    if (header.type == BlockType::Data) {
      for (const OUTPUTBLOCK& block : record->blocks)
        written = written && output.PassBytes(block, write);
      bodySize = header.length;
    } else if (header.type == BlockType::Fill) {
      written = written && write(Bytes(&output.fillByte, 1));
      bodySize = 1;
    }
    written = written && write(Bytes(zeros).first(WholeSectors(bodySize) - bodySize));
  }
  head.length = records->back().header.next - static_cast<std::uint32_t>(kSector);
  head.md5 = md5.Finish();
  file.Seek(0);
  file.Write(FileHeader(head, path, records->size()));
  if (!written || !file.Commit()) return kOutputFileError;
  return std::nullopt;
}

std::optional<ImageFile> ImageFile::Open(const std::filesystem::path& path) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return std::nullopt;
  ImageFile image;
  image.file_.reset(std::fopen(path.string().c_str(), "rb"));
  std::array<std::uint8_t, kSector> sector;
  if (!image.file_ || !image.ReadAt(0, sector)) return std::nullopt;
  image.head_ = *ContainerHead::Parse(sector);
  if (!EqualsIgnoreCase(image.head_.magic, kMagic)) return std::nullopt;
  image.complete_ =
      std::filesystem::file_size(path, error) >= kSector + std::uint64_t{image.head_.length};
  const std::string name(sector.begin() + kNameOffset, sector.begin() + kNameOffset + kNameSize);
  image.name_ = FromLatin1(name.substr(0, name.find('\0')));

  std::uint32_t offset = kSector;
  for (std::uint32_t count = ReadLe32(sector, kCountOffset); count > 0; --count) {
    if (!image.ReadAt(offset, sector)) break;
    image.blocks_.push_back(ImageBlockHeader::Parse(sector, offset));
    const std::uint32_t next = image.blocks_.back().next;
    if (next <= offset) break;
    offset = next;
  }
  return image;
}

bool ImageFile::ReadAt(std::uint64_t offset, std::span<std::uint8_t> buffer) const {
  return std::fseek(file_.get(), static_cast<long>(offset), SEEK_SET) == 0 &&
         std::fread(buffer.data(), 1, buffer.size(), file_.get()) == buffer.size();
}

bool ImageFile::ReadBlock(const ImageBlockHeader& block, std::uint32_t offset,
                          std::span<std::uint8_t> buffer) const {
  if (std::uint64_t{offset} + buffer.size() > block.length) return false;
  const std::uint64_t body = std::uint64_t{block.offset} + ImageBlockHeader::kSize;
  if (block.type == BlockType::Fill) {
    std::uint8_t fillByte;
    if (!ReadAt(body, {&fillByte, 1})) return false;
    std::ranges::fill(buffer, fillByte);
    return true;
  }
  return block.type == BlockType::Data && ReadAt(body + offset, buffer);
}

bool ImageFile::ReadRange(std::uint32_t address, std::span<std::uint8_t> buffer) const {
  for (const ImageBlockHeader& block : blocks_) {
    const bool hasBytes = block.type == BlockType::Data || block.type == BlockType::Fill;
    if (hasBytes && block.start <= address && address + std::uint64_t{buffer.size()} <= block.End())
      return ReadBlock(block, address - block.start, buffer);
  }
  return false;
}

bool ImageFileReadRange(const std::filesystem::path& path, std::uint32_t address,
                        std::span<std::uint8_t> buffer) {
  const auto image = ImageFile::Open(path);
  if (image) image->ReadRange(address, buffer);
  return image.has_value();
}

}  // namespace qz
