// The first 32 bytes that image files, driver modules, firmware and enciphered files share.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>

#include "common/checksum.h"

namespace qz {

struct ContainerHead {
  static constexpr std::size_t kSize = 32;

  std::string magic;  // four characters, such as ".QZI"
  std::uint32_t version = 0;
  std::uint32_t length = 0;
  std::uint32_t crc32 = 0;
  Md5Digest md5{};

  static std::optional<ContainerHead> Parse(Bytes data);  // nothing when shorter than 32 bytes
  // Nothing either when the file begins otherwise than those.
  static std::optional<ContainerHead> Find(Bytes file);
  std::array<std::uint8_t, kSize> ToBytes() const;
};

}  // namespace qz
