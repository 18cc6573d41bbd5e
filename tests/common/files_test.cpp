#include "common/files.h"
#include "tests/support/test_folder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace qz {
namespace {
namespace fs = std::filesystem;

class FilesTest : public testing::Test {
 protected:
  void SetUp() override { fs::create_directories(folder_ / "Images"); }
  std::size_t FileCount() const {
    return static_cast<std::size_t>(std::distance(fs::directory_iterator(folder_), {}));
  }
  TestFolder temporary_;
  const fs::path& folder_ = temporary_.Path();
};

TEST_F(FilesTest, UncommittedFileLeavesTheOldOne) {
  const fs::path path = folder_ / "a.txt";
  ASSERT_TRUE(WriteFile(path, "old"));
  {
    SafeFile file(path);
    EXPECT_TRUE(file.Write("new"));
  }
  EXPECT_EQ(ReadFile(path), "old");
  EXPECT_EQ(FileCount(), 2u);
  SafeFile file(path);
  EXPECT_TRUE(file.Write("12345") && file.Seek(1) && file.Write("x") && file.Commit());
  EXPECT_EQ(ReadFile(path), "1x345");
  EXPECT_FALSE(WriteFile(folder_ / "no" / "folder", ""));
  EXPECT_FALSE(WriteFile(folder_, ""));
  ASSERT_EQ(mkfifo((folder_ / "device").c_str(), 0600), 0);
  EXPECT_FALSE(WriteFile(folder_ / "device", ""));
  EXPECT_TRUE(fs::is_fifo(folder_ / "device"));
  EXPECT_EQ(ReadFile(folder_), std::nullopt);
}

TEST_F(FilesTest, FindsNamesOfAnotherLetterCase) {
  ASSERT_TRUE(WriteFile(folder_ / "Images" / "fw.hex", ""));
  EXPECT_EQ(FindIgnoringCase(folder_, "images\\FW.HEX"), folder_ / "Images" / "fw.hex");
  EXPECT_EQ(FindIgnoringCase(folder_, "images/other"), std::nullopt);
  EXPECT_EQ(LastPathComponent("C:\\a/b.c"), "b.c");
}

}  // namespace
}  // namespace qz
