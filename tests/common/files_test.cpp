/*
 * Checks writing through SafeFile and WriteFile, reading back with ReadFile, and finding names
 * regardless of letter case. Text written to a SafeFile shows under the file's name after Commit;
 * until then it is kept aside, and the tests count folder entries to find leftovers. The tests on
 * rights and owners change the effective user for a block, so the order of chmod, block and check
 * matters.
 */
#include "common/files.h"
#include "tests/support/test_folder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <fstream>

namespace qz {
namespace {
namespace fs = std::filesystem;

class FilesTest : public testing::Test {
 protected:
  void SetUp() override { fs::create_directories(folder_ / "Images"); }
  // Counts the direct entries, folders included, so "Images" from SetUp adds one to each expected
  // number.
  std::size_t FileCount() const {
    return static_cast<std::size_t>(std::distance(fs::directory_iterator(folder_), {}));
  }
  TestFolder temporary_;
  // Refers into temporary_, which therefore has to be declared, and so constructed, first.
  const fs::path& folder_ = temporary_.Path();
};

TEST_F(FilesTest, UncommittedFileLeavesTheOldOne) {
  const fs::path path = folder_ / "a.txt";
  ASSERT_TRUE(WriteFile(path, "old"));
  {
    // Leaving the block destroys the file without Commit. The old text must stay and nothing may
    // be left aside: "Images" and "a.txt" make 2.
    SafeFile file(path);
    EXPECT_TRUE(file.Write("new"));
  }
  EXPECT_EQ(ReadFile(path), "old");
  EXPECT_EQ(FileCount(), 2u);
  SafeFile file(path);
  // Seek counts from the start, so "x" overwrites the second character and the rest of "12345"
  // stays.
  EXPECT_TRUE(file.Write("12345") && file.Seek(1) && file.Write("x") && file.Commit());
  EXPECT_EQ(ReadFile(path), "1x345");
  EXPECT_FALSE(WriteFile(folder_ / "no" / "folder", ""));
  EXPECT_FALSE(WriteFile(folder_, ""));
  // Nobody reads from this pipe, so an ordinary open for writing would wait. The write has to fail
  // instead, and must not put a regular file in the pipe's place.
  ASSERT_EQ(mkfifo((folder_ / "device").c_str(), 0600), 0);
  EXPECT_FALSE(WriteFile(folder_ / "device", ""));
  EXPECT_TRUE(fs::is_fifo(folder_ / "device"));
  EXPECT_EQ(ReadFile(folder_), std::nullopt);
}

// For the superuser no file is protected.
class OrdinaryUser {
 public:
  // Changes the effective user only. The real one stays, so the destructor can return to it.
  OrdinaryUser() { EXPECT_EQ(seteuid(geteuid() == 0 ? 65534 : geteuid()), 0); }
  ~OrdinaryUser() { EXPECT_EQ(seteuid(getuid()), 0); }
};

TEST_F(FilesTest, RightsOnTheFileDecideNotThoseOnItsFolder) {
  const fs::path open = folder_ / "open.txt", locked = folder_ / "locked.txt";
  ASSERT_TRUE(WriteFile(open, "old, long text") && WriteFile(locked, "old"));
  fs::permissions(open, fs::perms(0666));
  fs::permissions(locked, fs::perms(0444));
  // Anyone may now replace entries in the folder, so nothing but the rights on the locked file
  // itself can refuse the write.
  fs::permissions(folder_, fs::perms(0777));
  {
    const OrdinaryUser user;
    EXPECT_FALSE(SafeFile(locked).IsOpen());
    EXPECT_FALSE(WriteFile(locked, "new"));
  }
  EXPECT_EQ(ReadFile(locked), "old");

  // Now an ordinary user can neither add nor rename entries, so the open file has to be written in
  // place. "new" is shorter than the old text, whose rest must be cut off.
  fs::permissions(folder_, fs::perms(0555));
  {
    const OrdinaryUser user;
    EXPECT_TRUE(WriteFile(open, "new"));
    EXPECT_FALSE(WriteFile(folder_ / "none.txt", "new"));
    SafeFile file(open);
    EXPECT_TRUE(file.Write("lost"));
  }
  // An ordinary user needs the right to write here again before the entries can be deleted.
  fs::permissions(folder_, fs::perms(0755));
  EXPECT_EQ(ReadFile(open), "new");
  EXPECT_EQ(FileCount(), 3u);
}

// The word struct is needed because stat is also the name of the function.
struct stat StatusOf(const fs::path& path) {
  struct stat status {};
  EXPECT_EQ(stat(path.c_str(), &status), 0);
  return status;
}

TEST_F(FilesTest, SharedFileKeepsItsOwnerAndGroup) {
  if (geteuid() != 0) GTEST_SKIP() << "needs another user's file";
  const fs::path shared = folder_ / "shared.prj";
  ASSERT_TRUE(WriteFile(shared, "old, long text"));
  const auto sharedBy = [&](uid_t owner, gid_t group) {
    return chown(shared.c_str(), owner, group) == 0 && chmod(shared.c_str(), 0666) == 0;
  };
  const auto isSharedBy = [&](uid_t owner, gid_t group) {
    // The mask 07777 drops the file type and keeps the rights with the set-id and sticky bits.
    const struct stat status = StatusOf(shared);
    return status.st_uid == owner && status.st_gid == group && (status.st_mode & 07777) == 0666;
  };
  ASSERT_TRUE(sharedBy(1234, 4321));
  EXPECT_TRUE(WriteFile(shared, "by root"));
  EXPECT_TRUE(isSharedBy(1234, 4321));
  // In either folder the writer is not the owner. With 0777 a replacement would be possible but
  // would belong to the writer; with 01777 the system forbids it. Owner 1234 can stay only if the
  // file is written in place.
  for (const mode_t folderRights : {0777, 01777}) {  // sticky: only the owner may replace a file
    ASSERT_EQ(chmod(folder_.c_str(), folderRights), 0);
    const OrdinaryUser user;
    EXPECT_TRUE(WriteFile(shared, "by somebody else"));
    EXPECT_TRUE(isSharedBy(1234, 4321));
  }
  EXPECT_EQ(ReadFile(shared), "by somebody else");
  EXPECT_EQ(FileCount(), 2u);
}

// "user 1234 reads and writes", on a file or for everything new in a folder.
bool GiveAccess(const fs::path& path, const char* list) {
  // Layout in which Linux takes access lists: a 32-bit version, then entries of 8 bytes, without
  // padding.
  struct Entry {
    std::uint16_t tag, rights;
    std::uint32_t id;
  };
  const struct {
    std::uint32_t version = 2;
    // In order: owner, user 1234, group, mask, others. ~0u stands where an entry has no id. The
    // kernel refuses lists whose tags are out of order.
    Entry entries[5] = {{1, 6, ~0u}, {2, 6, 1234}, {4, 6, ~0u}, {16, 6, ~0u}, {32, 0, ~0u}};
  } value;
  return setxattr(path.c_str(), list, &value, sizeof value, 0) == 0;
}

TEST_F(FilesTest, AccessListsHold) {
  constexpr char kOfFile[] = "system.posix_acl_access";
  const fs::path shared = folder_ / "shared.prj", fresh = folder_ / "Images" / "new.qzi";
  ASSERT_TRUE(WriteFile(shared, "old"));
  // The default list on "Images" is inherited by files made in it, so "new.qzi" gets one without a
  // call of its own.
  if (!GiveAccess(shared, kOfFile) || !GiveAccess(folder_ / "Images", "system.posix_acl_default"))
    GTEST_SKIP() << "the file system has none";
  EXPECT_TRUE(WriteFile(shared, "new") && WriteFile(fresh, "new"));
  for (const fs::path& path : {shared, fresh}) {
    EXPECT_GT(getxattr(path.c_str(), kOfFile, nullptr, 0), 0) << path;
    // With an access list, the group digit of the mode shows the mask: rights 6, 6 and 0 read as
    // 0660.
    EXPECT_EQ(StatusOf(path).st_mode & 07777, 0660u) << path;
  }
}

TEST_F(FilesTest, NobodyElseReadsAnUnfinishedFile) {
  SafeFile file(folder_ / "new.txt");
  file.Write("secret");
  int asides = 0;
  for (const auto& entry : fs::directory_iterator(folder_)) {
    if (!entry.is_regular_file()) continue;
    ++asides;
    // Before Commit, the owner alone may read what is kept aside.
    EXPECT_EQ(entry.status().permissions(), fs::perms(0600));
  }
  EXPECT_EQ(asides, 1);
  EXPECT_TRUE(file.Commit());
  EXPECT_EQ(StatusOf(folder_ / "new.txt").st_mode & 0400, 0400u);
}

TEST_F(FilesTest, LeftoversOfKilledProgramsGo) {
  // The first name, with digits alone between ".qz" and ".tmp", counts as a leftover. The second
  // has another ending, the third a letter among the digits.
  for (const char* name : {".qz123.tmp", ".qz12.txt", ".qz12a.tmp"}) {
    std::ofstream(folder_ / name) << "left";
  }
  // This file is still being written while WriteFile clears the folder, so its text kept aside
  // must be spared.
  SafeFile running(folder_ / "running.txt");
  EXPECT_TRUE(running.Write("kept") && WriteFile(folder_ / "a.txt", "a"));
  EXPECT_FALSE(fs::exists(folder_ / ".qz123.tmp"));
  EXPECT_TRUE(running.Commit());
  EXPECT_EQ(ReadFile(folder_ / "running.txt"), "kept");
  EXPECT_EQ(FileCount(), 5u);  // with "Images" and the two files that only look alike
}

TEST_F(FilesTest, NamesMayBeAsLongAsTheSystemAllows) {
  // 255 bytes is the usual limit for a name on Linux, so a temporary name made by adding to this
  // one would be refused.
  const fs::path path = folder_ / std::string(255, 'n');
  EXPECT_TRUE(WriteFile(path, "text"));
  EXPECT_EQ(ReadFile(path), "text");
}

TEST_F(FilesTest, FindsNamesOfAnotherLetterCase) {
  ASSERT_TRUE(WriteFile(folder_ / "Images" / "fw.hex", ""));
  // Both kinds of slash separate folders, and the result has the spelling found on the disk.
  EXPECT_EQ(FindIgnoringCase(folder_, "images\\FW.HEX"), folder_ / "Images" / "fw.hex");
  EXPECT_EQ(FindIgnoringCase(folder_, "images/other"), std::nullopt);
  EXPECT_EQ(LastPathComponent("C:\\a/b.c"), "b.c");
}

}  // namespace
}  // namespace qz
