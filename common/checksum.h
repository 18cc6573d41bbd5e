#pragma once

#include <array>
#include <cstdint>
#include <memory>

#include "common/bytes.h"

namespace qz {

using Md5Digest = std::array<std::uint8_t, 16>;

// CRC-32 of IEEE 802.3, as zlib has it. To go on: pass the sum so far.
std::uint32_t Crc32(Bytes data, std::uint32_t sum = 0);

// CRC-16, polynomial 1021, most significant bit first.
std::uint16_t Crc16(Bytes data, std::uint16_t start);

class Md5 {
 public:
  Md5();
  ~Md5();
  void Update(Bytes data);
  Md5Digest Finish();  // ready for a new sum afterwards

  static Md5Digest Of(Bytes data);

 private:
  struct State;
  std::unique_ptr<State> state_;
};

}  // namespace qz
