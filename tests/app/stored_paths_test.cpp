#include "app/core/project/stored_paths.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "app/core/project/image_users.h"
#include "common/files.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

TEST(StoredPaths, OnlyFileNamesThatBeginWithTheWorkspaceChange) {
  struct Case {
    std::string used, stored;
  };
  for (const Case& c : {
           Case{R"(-load FILE -filein "/data/hex/a b.hex" -format IHEX)",
                R"(-load FILE -filein ".\hex\a b.hex" -format IHEX)"},
           Case{R"(-generate -FILEOUT /data/images/a.qzi)", R"(-generate -FILEOUT .\images\a.qzi)"},
           Case{R"(-filein "/mnt/data/a.hex")", R"(-filein "/mnt/data/a.hex")"},
           Case{R"(-filein "/database/a.hex")", R"(-filein "/database/a.hex")"},
           Case{R"(-filein "D:\fw\v1.\a.hex")", R"(-filein "D:\fw\v1.\a.hex")"},
           Case{R"(-filein "..\a.hex")", R"(-filein "..\a.hex")"},
           Case{R"(-load CONST -data "-filein /data/x" -out_range H0-H3)",
                R"(-load CONST -data "-filein /data/x" -out_range H0-H3)"},
       }) {
    EXPECT_EQ(MakeWorkspaceRelative(c.used, "/data"), c.stored);
    EXPECT_EQ(ExpandWorkspacePath(c.stored, "/data"), c.used);
  }
}

TEST(StoredPaths, FilesAreFoundWhateverTheirLetterCase) {
  const TestFolder temporary;
  const std::filesystem::path& workspace = temporary.Path();
  std::filesystem::create_directories(workspace / "images");
  ASSERT_TRUE(WriteFile(workspace / "images" / "fw.hex", "x"));
  const std::string folder = (workspace / "images").string();
  // Folder and file exist in lower case, so the result takes their spelling from disk.
  EXPECT_EQ(ExpandWorkspacePath(R"(-filein ".\Images\FW.HEX")", workspace),
            "-filein \"" + folder + "/fw.hex\"");
  // New.qzi does not exist yet, so its name keeps the recipe's spelling while the folder still
  // takes that of the disk.
  EXPECT_EQ(ExpandWorkspacePath(R"(-fileout ".\Images\New.qzi")", workspace),
            "-fileout \"" + folder + "/New.qzi\"");
}

// The workspace part is cut off before storing, so its characters do not matter. With /home as the
// workspace the same characters stay in the stored part and the path is refused.
TEST(StoredPaths, OnlyWhatIsStoredMustBeLatin1) {
  const std::string workspace = "/home/\u4E0B\u8F7D";
  EXPECT_TRUE(IsStorablePath(workspace + "/images/B\u00FCro.qzi", workspace));
  EXPECT_TRUE(IsStorablePath("/B\u00FCro/a b.hex", workspace));
  EXPECT_FALSE(IsStorablePath(workspace + "/images/a.qzi", "/home"));
  EXPECT_FALSE(IsStorablePath("/home/Sta\u017Een\u00E9/a.hex", workspace));
}

TEST(OtherImageUsers, AmongForeignFiles) {
  const TestFolder temporary;
  const std::filesystem::path& workspace = temporary.Path();
  const std::filesystem::path projects = workspace / "Projects";
  std::filesystem::create_directories(projects / "folder.qzp");
  std::filesystem::create_directories(projects / "line 2");
  // Writes a project with the two lines that matter: the image it programs and the recipe that
  // makes it. An empty made names no output, and such a project still counts by its first line.
  const auto write = [&](const char* name, const std::string& programmed, const char* made) {
    WriteFile(projects / name, "#data -o set -c in -t file -f \\images\\" + programmed +
                                   "\r\n/! -W CMDLINE -generate -fileout \"" + made +
                                   "\" -format QZI\r\n");
  };
  write("own.qzp", "fw.qzi", R"(.\images\fw.qzi)");
  write("Own.qzp", "fw.qzi", R"(.\images\fw.qzi)");  // another file here
  write("copy.QZP", "fw.qzi", R"(.\Images\FW.qzi)");
  write("line 2/by-hand.qzp", "fw.qzi", "");
  // The recipe makes its image outside the workspace, so the equal file name does not make it a
  // user.
  write("elsewhere.qzp", "fw.qzi", "/x/fw.qzi");
  write("other.qzp", "fw2.qzi", R"(.\images\fw2.qzi)");
  write("notes.txt", "fw.qzi", R"(.\images\fw.qzi)");
  WriteFile(projects / "without.qzp", R"(/! -W CMDLINE -generate -fileout ".\images\fw.qzi")");
  // The length is given because the text starts with a zero byte, which would otherwise end it at
  // once.
  WriteFile(projects / "foreign.qzp", std::string("\0\xFF fw.qzi", 9));
  // Opening a pipe without a writer would block, so the search must pass over anything that is not
  // a regular file.
  ASSERT_EQ(mkfifo((projects / "pipe.qzp").c_str(), 0600), 0);
  std::filesystem::create_symlink("gone", projects / "link.qzp");

  const std::vector<std::string> users = {"Own", "copy", "line 2/by-hand"};
  const std::string image = (workspace / "images/fw.qzi").string();
  EXPECT_EQ(OtherImageUsers(image, projects / "own.qzp", workspace), users);
  // create_directory returns true only if the folder was not there, which proves that the first
  // search ran without the image existing.
  ASSERT_TRUE(std::filesystem::create_directory(workspace / "images") && WriteFile(image, "x"));
  EXPECT_EQ(OtherImageUsers(image, projects / "own.qzp", workspace), users);
  EXPECT_TRUE(OtherImageUsers(image, {}, workspace / "gone").empty());
}

TEST(StoredPaths, ImageFileFromRecipe) {
  EXPECT_EQ(
      ImageFileFromRecipe(R"(-load FILE -filein "a.hex" -generate -fileout "b c.qzi" -report on)"),
      "b c.qzi");
  EXPECT_EQ(ImageFileFromRecipe(R"(-load FILE -filein "a.hex")"), "");
  EXPECT_EQ(ImageFileFromRecipe(""), "");
}

}  // namespace
}  // namespace qz
