// The cache file of the device catalogue: one section per driver with the driver's answers, valid
// as long as the driver file has the same checksum.
#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "devsel/core/catalogue.h"

namespace qz {

inline constexpr char kCacheFileName[] = "prjdevlist.dll";

struct CacheSection {
  std::string name;  // the driver's own name, that of its file without suffix
  std::uint32_t fingerprint = 0;
  std::vector<CatalogueDevice> devices;
};

std::uint32_t ComputeDriverFingerprint(const std::filesystem::path& driver);

// The whole sections from the file's start on, up to the first damaged one.
std::vector<CacheSection> ParseCache(std::string_view contents);
std::string CacheSectionBytes(const CacheSection& section);

}  // namespace qz
