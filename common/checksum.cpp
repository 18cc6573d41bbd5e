/*
 * Computes CRC-32 with zlib, CRC-16 with a table built at compile time, and MD5 with nettle, whose
 * context stays out of the header.
 */
#include "common/checksum.h"

#include <nettle/md5.h>
#include <zlib.h>

namespace qz {
namespace {

constexpr std::array<std::uint16_t, 256> kCrc16Table = [] {
  std::array<std::uint16_t, 256> table{};
  for (unsigned byte = 0; byte < 256; ++byte) {
    unsigned value = byte << 8;
    // Bits pushed above the lower sixteen don't affect the test, and the cast below drops them:
    // byte 1 ends as 0x11021 and is stored as 0x1021.
    for (int bit = 0; bit < 8; ++bit) value = value & 0x8000 ? value << 1 ^ 0x1021 : value << 1;
    table[byte] = static_cast<std::uint16_t>(value);
  }
  return table;
}();

}  // namespace

std::uint32_t Crc32(Bytes data, std::uint32_t sum) {
  return static_cast<std::uint32_t>(crc32_z(sum, data.data(), data.size()));
}

std::uint16_t Crc16(Bytes data, std::uint16_t start) {
  unsigned sum = start;
  for (const std::uint8_t byte : data)
    sum = (sum << 8 ^ kCrc16Table[(sum >> 8 ^ byte) & 0xFF]) & 0xFFFF;
  return static_cast<std::uint16_t>(sum);
}

struct Md5::State {
  md5_ctx context;
};

Md5::Md5() : state_(std::make_unique<State>()) {
  md5_init(&state_->context);
}
// Defined here because unique_ptr needs the complete State to delete it.
Md5::~Md5() = default;

void Md5::Update(Bytes data) {
  md5_update(&state_->context, data.size(), data.data());
}

Md5Digest Md5::Finish() {
  Md5Digest digest;
  // md5_digest also resets the context, so Update can start anew.
  md5_digest(&state_->context, digest.size(), digest.data());
  return digest;
}

Md5Digest Md5::Of(Bytes data) {
  Md5 sum;
  sum.Update(data);
  return sum.Finish();
}

}  // namespace qz
