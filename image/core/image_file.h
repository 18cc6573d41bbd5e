// The image file (.qzi) that the programmer loads: a 512-byte header, then records, each a 512-byte
// header with its bytes in whole sectors behind it. All numbers are little-endian.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "common/container_head.h"
#include "common/files.h"
#include "image/core/output_map.h"

namespace qz {

struct ImageBlockHeader {
  static constexpr std::size_t kSize = 512;

  BlockType type = BlockType::Skip;
  std::uint32_t start = 0;
  std::uint32_t length = 0;
  std::uint32_t value = 0;   // variable: offset in the volatile memory; fill: 1
  std::uint32_t next = 0;    // file offset of the next record's header
  std::uint32_t offset = 0;  // file offset of this header; not stored

  std::uint64_t End() const { return std::uint64_t{start} + length; }  // exclusive

  static ImageBlockHeader Parse(Bytes sector, std::uint32_t offset);
  std::vector<std::uint8_t> ToBytes() const;
};

// Nothing when the file was written, else the reason.
std::optional<std::string> WriteImageFile(const std::string& path, const Output& output);

// An image file open for reading.
class ImageFile {
 public:
  // Nothing when the file can't be opened or isn't an image file. The records of a damaged file end
  // where they stop making sense.
  static std::optional<ImageFile> Open(const std::filesystem::path& path);

  const ContainerHead& Head() const { return head_; }
  const std::string& Name() const { return name_; }  // of the original file, without extension
  const std::vector<ImageBlockHeader>& Blocks() const { return blocks_; }
  bool IsComplete() const { return complete_; }  // false: the end of the file is missing

  // Bytes of a data or fill record from `offset` in it on. Answers false, and leaves the buffer as
  // it was, for the other records (they have no bytes) and beyond the record; also false when the
  // file ends too early.
  bool ReadBlock(const ImageBlockHeader& block, std::uint32_t offset,
                 std::span<std::uint8_t> buffer) const;
  // Bytes at a device address. Answers false, and leaves the buffer as it was, when no single data
  // or fill record holds them all.
  bool ReadRange(std::uint32_t address, std::span<std::uint8_t> buffer) const;

 private:
  bool ReadAt(std::uint64_t offset, std::span<std::uint8_t> buffer) const;

  FilePointer file_;
  ContainerHead head_;
  std::string name_;
  std::vector<ImageBlockHeader> blocks_;
  bool complete_ = false;
};

// ReadRange of the file at `path`. Answers whether the file could be opened, not whether it holds
// the bytes.
bool ImageFileReadRange(const std::filesystem::path& path, std::uint32_t address,
                        std::span<std::uint8_t> buffer);

}  // namespace qz
