/*
 * Writes small and large files and checks what SumsOf reports: the size, the MD5 of the whole
 * contents, and whether a container head agrees with the data behind it. The second test counts
 * readings through the callback, to see when earlier sums are reused.
 */
#include "common/file_sums.h"

#include <gtest/gtest.h>

#include <fstream>
#include <thread>

#include "common/files.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

// The 32 bytes of the head and 480 zero bytes put the data at offset 512. Length and MD5 in the
// head cover the data alone.
std::string Image(std::string_view data) {
  ContainerHead head;
  head.magic = ".QZI";
  head.length = static_cast<std::uint32_t>(data.size());
  head.md5 = Md5::Of(AsBytes(data));
  const auto bytes = head.ToBytes();
  return (std::string(bytes.begin(), bytes.end()) + std::string(480, '\0')).append(data);
}

TEST(FileSums, TellWhetherAnImageIsWhole) {
  TestFolder folder;
  const std::string image = Image(std::string(3 << 20, 'x'));
  std::string damaged = image;
  damaged.back() = 'y';
  // Without a head there is nothing to contradict, so "text" and the empty file fit. The damaged
  // image keeps its size, so its length cannot give it away.
  const std::tuple<const char*, std::string, bool> kCases[] = {
      {"whole", image, true},
      {"part", image.substr(0, image.size() / 2), false},
      {"only the head", image.substr(0, 32), false},
      {"longer", image + "x", false},
      {"damaged", damaged, false},
      {"no image", "text", true},
      {"empty", "", true},
  };
  for (const auto& [name, contents, fits] : kCases) {
    WriteFile(folder / name, contents);
    const auto sums = SumsOf(folder / name);
    ASSERT_TRUE(sums) << name;
    EXPECT_EQ(sums->size, contents.size()) << name;
    EXPECT_EQ(sums->whole, Md5::Of(AsBytes(contents))) << name;
    EXPECT_EQ(sums->FitsHead(), fits) << name;
  }
  EXPECT_FALSE(SumsOf(folder / "none"));
  EXPECT_FALSE(SumsOf(folder.Path()));
  // A callback that returns false ends the call without a result.
  EXPECT_FALSE(SumsOf(folder / "whole", [] { return false; }));
}

TEST(FileSums, ReadAgainWhatMayHaveChanged) {
  TestFolder folder;
  const auto file = folder / "a";
  int reads = 0;
  const auto read = [&] { return ++reads > 0; };
  // As fast as it goes: many of these have the same time.
  for (int i = 0; i < 200; ++i) {
    const std::string text = std::to_string(10000 + i);
    std::ofstream(file) << text;
    ASSERT_EQ(SumsOf(file, read)->whole, Md5::Of(AsBytes(text)));
  }
  EXPECT_EQ(reads, 200);
  // After the wait the file's time is old enough to rely on. The first call still reads, the next
  // two reuse its sums: 200 + 1 = 201.
  std::this_thread::sleep_for(3100ms);
  for (int i = 0; i < 3; ++i) SumsOf(file, read);
  EXPECT_EQ(reads, 201);
  // "other" has five bytes like "10199" before it, so the size does not show the change.
  WriteFile(file, "other");
  EXPECT_EQ(SumsOf(file, read)->whole, Md5::Of(AsBytes("other")));
}

}  // namespace
}  // namespace qz
