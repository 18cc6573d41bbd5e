#pragma once

#include <cstdint>

namespace qz {

// Registers of the programmer that are only written: what they hold is known from here.
struct IoWords {
  std::uint32_t dacSelect = 0;      // a bit for each site
  std::uint32_t openRelays = 0;     // likewise
  std::uint32_t analogPullUps = 0;  // a bit for each PADC line
  std::uint32_t pullUps = 0;        // a bit for each PDC line
};

}  // namespace qz
