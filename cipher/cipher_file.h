// The ".qzef" form: a 512-byte header, then the file enciphered with Blowfish (ECB), under a key
// that MD5 makes from a password. Programmers decipher this form themselves, so neither the cipher
// nor the key can change.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>

namespace qz {

using CipherKey = std::array<std::uint8_t, 48>;

CipherKey DeriveCipherKey(std::string_view password);

struct CipherResult {
  bool ok = false;
  std::string message;  // what to tell the user; empty for a file that isn't in the ".qzef" form
};

// After a failure the output is as it was before. A wrong password isn't noticed: it gives wrong
// data of the right length.
CipherResult EncipherFile(const std::filesystem::path& input, const std::filesystem::path& output,
                          const CipherKey& key);
CipherResult DecipherFile(const std::filesystem::path& input, const std::filesystem::path& output,
                          const CipherKey& key);

}  // namespace qz
