#include "app/core/project/stored_paths.h"

#include <gtest/gtest.h>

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
  EXPECT_EQ(ExpandWorkspacePath(R"(-filein ".\Images\FW.HEX")", workspace),
            "-filein \"" + folder + "/fw.hex\"");
  EXPECT_EQ(ExpandWorkspacePath(R"(-fileout ".\Images\New.qzi")", workspace),
            "-fileout \"" + folder + "/New.qzi\"");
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
