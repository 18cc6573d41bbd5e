#include <zlib.h>

#include <vector>

#include "common/checksum.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::size_t kMaximumSize = 16 << 20;
constexpr std::size_t kBlockSize = 1 << 14;  // of the compressed data, each with its check byte

}  // namespace

// The device takes the data compressed, behind their sizes, check bytes and digest. These numbers
// stand most significant byte first.
bool ReadEspressifFile(SourceFile& file) {
  std::vector<std::uint8_t> raw(std::min<std::uint64_t>(file.Size(), kMaximumSize) + 1);
  raw.resize(file.Read(raw));
  if (raw.size() > kMaximumSize) return file.Fail("The source file is larger than 16 MiB.");

  uLongf compressedSize = compressBound(raw.size());
  std::vector<std::uint8_t> compressed(compressedSize);
  if (compress2(compressed.data(), &compressedSize, raw.data(), raw.size(), Z_BEST_COMPRESSION) !=
      Z_OK)
    return file.Fail("The source file cannot be compressed.");
  compressed.resize(compressedSize);

  std::vector<std::uint8_t> head = {'E', 'S', 'P', 'H'};
  const std::size_t blocks = (compressed.size() + kBlockSize - 1) / kBlockSize;
  for (const std::size_t number : {raw.size(), compressed.size(), blocks})
    for (int shift = 24; shift >= 0; shift -= 8)
      head.push_back(static_cast<std::uint8_t>(number >> shift));
  for (std::size_t i = 0; i < compressed.size(); ++i) {
    if (i % kBlockSize == 0) head.push_back(0xEF);
    head.back() ^= compressed[i];
  }
  const Md5Digest digest = Md5::Of(raw);
  head.insert(head.end(), digest.begin(), digest.end());
  return file.ItemAppendData(0, head) && file.ItemAppendData(head.size(), compressed);
}

}  // namespace qz
