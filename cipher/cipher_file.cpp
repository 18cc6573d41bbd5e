/*
 * Converts files to and from the enciphered form, with a container head at the start and the
 * Blowfish data from byte 512 on. Both directions check their files through Files, work in pieces
 * of 64 KiB and write to a SafeFile, which Finish commits as the last step. EncipherFile writes
 * the data first and the head afterwards, since the length and the MD5 sum are known only then.
 * DecipherFile takes the length from the head to cut off the padding.
 */
#include "cipher/cipher_file.h"

#include <nettle/blowfish.h>

#include <algorithm>
#include <fstream>
#include <limits>
#include <vector>

#include "common/container_head.h"
#include "common/files.h"
#include "common/narrow_text.h"

namespace qz {
namespace fs = std::filesystem;
namespace {

constexpr std::string_view kMagic = "qzef";
constexpr std::uint32_t kVersion = 0x01000000;
constexpr std::size_t kNameSize = 100;
constexpr std::size_t kDataStart = 512;
constexpr std::size_t kBlock = BLOWFISH_BLOCK_SIZE;
// Must stay a multiple of the 8-byte block. Then a size that is rounded up to whole blocks can't
// pass the end of the buffer, and only the last piece needs padding.
constexpr std::size_t kPiece = 65536;

CipherResult OpenFailure(const std::string& reason) {
  return {false, "Couldn't open source file: " + reason};
}

// The files of one run, opened and checked.
struct Files {
  Files(const fs::path& input, const fs::path& output) {
    std::error_code error;
    size = fs::file_size(input, error);
    if (error) {
      failure = OpenFailure(error.message());
      return;
    }
    source.open(input, std::ios::binary);
    if (!source) {
      failure = OpenFailure("The input file can't be read");
    } else if (fs::equivalent(input, output, error)) {
      // The same file under another path is caught too. For an output that doesn't exist yet
      // equivalent answers false, and its error isn't looked at.
      failure = OpenFailure("The output file is the input file");
    }
  }

  // Less than asked for only at the end of the file or after an error.
  std::size_t Read(std::span<std::uint8_t> data) {
    source.read(reinterpret_cast<char*>(data.data()), static_cast<std::streamsize>(data.size()));
    return static_cast<std::size_t>(source.gcount());
  }

  std::ifstream source;
  std::uintmax_t size = 0;
  CipherResult failure;  // its message is empty when all is well
};

blowfish_ctx Prepare(const CipherKey& key) {
  blowfish_ctx state;
  blowfish_set_key(&state, key.size(), key.data());
  return state;
}

CipherResult Finish(SafeFile& output) {
  if (output.Commit()) return {true, {}};
  return {false, "Couldn't write the output file"};
}

}  // namespace

// Chains three MD5 digests of 16 bytes to fill the 48: the first of the password in its narrow
// form, the second of the first digest, the third of both together. The third is computed from the
// key itself, so the first two must be in place before it.
CipherKey DeriveCipherKey(std::string_view password) {
  const Md5Digest first = Md5::Of(AsBytes(ToNarrow(password)));
  const Md5Digest second = Md5::Of(first);
  CipherKey key;
  const auto middle = std::copy(first.begin(), first.end(), key.begin());
  const auto end = std::copy(second.begin(), second.end(), middle);
  const Md5Digest third = Md5::Of(Bytes(key.data(), first.size() + second.size()));
  std::copy(third.begin(), third.end(), end);
  return key;
}

CipherResult EncipherFile(const fs::path& input, const fs::path& output, const CipherKey& key) {
  Files files(input, output);
  if (!files.failure.message.empty()) return files.failure;
  // The head stores the length in 32 bits, so 4294967295 bytes is the largest size that passes.
  if (files.size > std::numeric_limits<std::uint32_t>::max())
    return {false, "Files of 4 GiB and more can't be enciphered"};
  SafeFile target(output);
  if (!target.IsOpen()) return OpenFailure("The output file can't be created");

  const blowfish_ctx cipher = Prepare(key);
  Md5 sum;
  // Leaves room for the head. The sum covers the enciphered data only, padding included.
  target.Seek(kDataStart);
  const auto write = [&](Bytes data) {
    sum.Update(data);
    target.Write(data);
  };

  std::vector<std::uint8_t> piece(kPiece);
  // For an empty input the loop never runs, and this enciphered block of zeros is all the data
  // that gets written.
  std::array<std::uint8_t, kBlock> last{};
  blowfish_encrypt(&cipher, kBlock, last.data(), last.data());
  std::uintmax_t done = 0;
  while (const std::size_t count = files.Read(piece)) {
    done += count;
    // Rounds up to whole blocks: 13 bytes become 16, the last three of them zero.
    const std::size_t padded = (count + kBlock - 1) / kBlock * kBlock;
    std::fill(piece.begin() + static_cast<std::ptrdiff_t>(count),
              piece.begin() + static_cast<std::ptrdiff_t>(padded), std::uint8_t{0});
    blowfish_encrypt(&cipher, padded, piece.data(), piece.data());
    write(Bytes(piece.data(), padded));
    // Kept for the end, where it is written once more if the plain size is a multiple of 8: 16
    // plain bytes become 24, while 13 become 16.
    std::copy_n(piece.data() + padded - kBlock, kBlock, last.begin());
  }
  // The second test notices a file that grew or shrank while it was read.
  if (files.source.bad() || done != files.size) return {false, "Couldn't read the input file"};
  // There is always one block more than whole plain blocks.
  if (done % kBlock == 0) write(last);

  ContainerHead head;
  head.magic = kMagic;
  head.version = kVersion;
  head.length = static_cast<std::uint32_t>(done);
  head.md5 = sum.Finish();
  target.Seek(0);
  target.Write(head.ToBytes());
  // Follows the head directly; of a longer name only the first 100 bytes are kept.
  target.Write(ToNarrow(PathToUtf8(input.filename())).substr(0, kNameSize));
  return Finish(target);
}

CipherResult DecipherFile(const fs::path& input, const fs::path& output, const CipherKey& key) {
  Files files(input, output);
  if (!files.failure.message.empty()) return files.failure;
  std::array<std::uint8_t, ContainerHead::kSize> start{};
  const auto head = ContainerHead::Parse(Bytes(start.data(), files.Read(start)));
  // Tested before the output is opened. A file shorter than a head reaches Parse with just the
  // bytes that were read.
  if (!head || head->magic != kMagic) return {};

  SafeFile target(output);
  if (!target.IsOpen()) return OpenFailure("The output file can't be created");
  const blowfish_ctx cipher = Prepare(key);
  files.source.seekg(kDataStart);
  std::vector<std::uint8_t> piece(kPiece);
  for (std::uint32_t left = head->length; left > 0;) {
    // Whole blocks are read, but only the plain bytes are written: with 13 left, 16 are read and
    // deciphered and 13 written. The extra block at the end of some files is never reached.
    const std::size_t plain = std::min<std::size_t>(left, kPiece);
    const std::size_t whole = (plain + kBlock - 1) / kBlock * kBlock;
    if (files.Read(std::span(piece).first(whole)) != whole)
      return {false, "The input file is incomplete"};
    blowfish_decrypt(&cipher, whole, piece.data(), piece.data());
    target.Write(Bytes(piece.data(), plain));
    left -= static_cast<std::uint32_t>(plain);
  }
  return Finish(target);
}

}  // namespace qz
