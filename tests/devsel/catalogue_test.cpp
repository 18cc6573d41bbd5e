/*
 * Checks how DeviceCatalogue gets its devices: from driver libraries, or from cache sections whose
 * fingerprint still matches the driver. Each test starts with one working driver in a temporary
 * folder; other drivers are plain text files, which cannot be loaded. Rebuilding asks the drivers
 * anew and writes the cache file, which is then parsed to see what went in.
 */
#include "devsel/core/catalogue.h"

#include <gtest/gtest.h>

#include "common/files.h"
#include "devsel/core/cache_file.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {
namespace fs = std::filesystem;

// In the order in which the driver reports them. The catalogue is expected to keep it, so do not
// sort this.
const std::vector<CatalogueDevice> kListed = {{"Acme", "B-200", "tgt_listed", "MCU"},
                                              {"Acme", "A-100", "tgt_listed", "MCU"}};
const std::vector<CatalogueDevice> kCached = {{"TI", "TMS570", "tgt_cached", "MCU"}};

class CatalogueTest : public testing::Test {
 protected:
  void SetUp() override { fs::copy_file(LISTED_DRIVER, folder_ / "tgt_listed.so"); }

  // Uses a new catalogue each time, so what carries over between calls is on the disk.
  std::vector<CatalogueDevice> Load() {
    DeviceCatalogue catalogue(folder_, folder_ / "user");
    EXPECT_TRUE(catalogue.Load({}));
    return catalogue.Devices();
  }

  TestFolder temporary_;
  const fs::path& folder_ = temporary_.Path();
};

// A file that is no library can only be listed from the cache.
TEST_F(CatalogueTest, CacheStandsForUnchangedDrivers) {
  WriteFile(folder_ / "tgt_cached.so", "build 1");
  // The section's name differs from the file's in letter case and must still match it.
  const std::string section = CacheSectionBytes(
      {"TGT_Cached", ComputeDriverFingerprint(folder_ / "tgt_cached.so"), kCached});
  // 52 bytes come before the devices, and each device takes 260.
  EXPECT_EQ(section.size(), 52u + 260);
  WriteFile(folder_ / kCacheFileName, section);
  auto both = kCached;
  both.insert(both.end(), kListed.begin(), kListed.end());
  EXPECT_EQ(Load(), both);

  // Same length, other contents: the fingerprint no longer matches, and the file itself cannot be
  // loaded, so its device is gone.
  WriteFile(folder_ / "tgt_cached.so", "build 2");
  EXPECT_EQ(Load(), kListed);
}

TEST_F(CatalogueTest, DamagedCacheServesItsWholeSections) {
  const std::string good = CacheSectionBytes({"a", 1, kCached});
  // The second section lacks its last byte and is dropped; the first one counts.
  EXPECT_EQ(ParseCache(good + good.substr(0, good.size() - 1)).size(), 1u);
  std::string manyRecords = good;
  manyRecords[51] = '\x7F';  // a count far beyond the file
  EXPECT_EQ(ParseCache(manyRecords).size(), 0u);
  std::string otherTag = good;
  otherTag[3] = 2;
  // Parsing ends at the section with the other tag, so the good one behind it is not reached: 2,
  // not 3.
  EXPECT_EQ(ParseCache(good + good + otherTag + good).size(), 2u);
}

TEST_F(CatalogueTest, RebuildKeepsTheCatalogueWhole) {
  WriteFile(folder_ / "tgt_broken.so", "no library");
  DeviceCatalogue catalogue(folder_, folder_ / "user");
  ASSERT_TRUE(catalogue.Load({}));
  std::vector<std::string> shown;
  ASSERT_EQ(catalogue.RebuildCache([&](const std::string& name) { shown.push_back(name); }),
            DeviceCatalogue::Rebuilt::Done);
  EXPECT_EQ(catalogue.Devices(), kListed);
  // The broken driver is announced like the other one but gets no section in the new cache.
  EXPECT_EQ(shown.front(), "tgt_broken.so");
  const auto sections = ParseCache(*ReadFile(folder_ / kCacheFileName));
  ASSERT_EQ(sections.size(), 1u);
  EXPECT_EQ(sections[0].name, "tgt_listed");
  EXPECT_EQ(sections[0].devices, kListed);
}

TEST_F(CatalogueTest, FolderWithoutDrivers) {
  DeviceCatalogue catalogue(folder_ / "none", folder_);
  EXPECT_FALSE(catalogue.Load({}));
  EXPECT_EQ(catalogue.RebuildCache({}), DeviceCatalogue::Rebuilt::NoDrivers);
  // The fixed fingerprint of a file that cannot be read.
  EXPECT_EQ(ComputeDriverFingerprint(folder_ / "none"), 0x55AA6996u);
}

}  // namespace
}  // namespace qz
