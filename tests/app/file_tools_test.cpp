// The file manager, the hex viewer and the volatile memory without their windows.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>

#include "app/core/files/file_order.h"
#include "app/core/files/file_store.h"
#include "app/core/log/log.h"
#include "app/core/programmer/volatile_memory.h"
#include "app/core/state/settings.h"
#include "comm/core/link.h"
#include "common/files.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::Each;
using testing::ElementsAre;
using testing::IsEmpty;

std::vector<std::string> Names(const std::vector<MYFILE>& files) {
  std::vector<std::string> names;
  for (const MYFILE& file : files) names.push_back(file.name);
  return names;
}

TEST(FileOrder, ParentThenFoldersThenFiles) {
  // Sizes and times hold ties on purpose: b and C share size 7, C and a share time 20, so the
  // second sort key shows as well. The high time of ".." must not move it from the top.
  std::vector<MYFILE> files = {
      {.name = "b", .size = 7, .time = 30},       {.name = "C", .size = 7, .time = 20},
      {.name = "a", .size = 9, .time = 20},       {.name = "z", .folder = true, .time = 1},
      {.name = "..", .folder = true, .time = 99}, {.name = "Y", .folder = true, .time = 2}};
  FileOrder order;
  const auto sorted = [&] {
    SortFiles(files, order);
    return Names(files);
  };
  // Names compare without regard to case, so b comes before C and Y before z.
  EXPECT_THAT(sorted(), ElementsAre("..", "Y", "z", "a", "b", "C"));
  // Another click on the current column reverses the direction, but ".." stays first and folders
  // stay ahead of files.
  order.Click(FileColumn::Name);
  EXPECT_THAT(sorted(), ElementsAre("..", "z", "Y", "C", "b", "a"));
  order.Click(FileColumn::Size);  // equal sizes by name, in the same direction
  EXPECT_THAT(sorted(), ElementsAre("..", "Y", "z", "b", "C", "a"));
  order.Click(FileColumn::Size);
  EXPECT_THAT(sorted(), ElementsAre("..", "z", "Y", "a", "C", "b"));
  // The expected order equals the one before for another reason: folders now go by time, z at 1
  // before Y at 2, then a and C at 20 by name, then b at 30.
  order.Click(FileColumn::Time);
  EXPECT_THAT(sorted(), ElementsAre("..", "z", "Y", "a", "C", "b"));
  // Name was left descending earlier; coming back from another column starts ascending again.
  order.Click(FileColumn::Name);
  EXPECT_THAT(sorted(), ElementsAre("..", "Y", "z", "a", "b", "C"));
}

TEST(FileOrder, Texts) {
  EXPECT_EQ(FileSizeText({.size = 1023}), "1023 B");
  EXPECT_EQ(FileSizeText({.size = 1024}), "1 KB");
  // 5 * 2^32 is 21474836480 bytes, or 20971520 KB after dividing by 1024. The size doesn't fit 32
  // bits, so a narrower type would show here.
  EXPECT_EQ(FileSizeText({.size = 5LL << 32}), "20971520 KB");
  EXPECT_EQ(FileSizeText({.folder = true}), "");
  // The ".." row leads upwards and is not counted as an object.
  EXPECT_EQ(FileCountText({{.name = ".."}, {.name = "a"}}), "1 object");
  EXPECT_EQ(FileCountText({{.name = ".."}}), "0 objects");
}

TEST(FileListing, LeavesOutNamesThatHoldFolders) {
  // Either kind of slash in a name drops the line, although the separator passed in is the
  // backslash alone.
  const auto files = ParseFileListing(
      "2026/12/20 10:15:02 [FILE] 1 docs\\tgt_a.so\n"
      "2026/12/20 10:15:02 [FILE] 1 docs/tgt_a.so\n"
      "2026/12/20 10:15:02 [FILE] 1 a.bin\n",
      "\\");
  EXPECT_THAT(Names(files), ElementsAre("a.bin"));
}

class FileToolsTest : public testing::Test {
 protected:
  FileToolsTest() { comm.Open("LAN", simulator.LanSettings()); }

  // The order of these members matters: the simulator needs the card's path, and both file stores
  // need comm. The constructor's body runs after them all, so it can already open the connection.
  TestFolder card, pc;
  ProgrammerSimulator simulator{{.card = card.Path()}};
  Settings settings;
  Log log{settings};
  Comm comm{[] { return std::make_unique<Link>(); }, log, {}};
  PcFiles local{comm};
  ProgrammerFiles remote{comm};
};

TEST_F(FileToolsTest, Parents) {
  // A trailing ".." counts as the step up itself: the result is the folder above b, not the parent
  // of the resolved path, which would be the root.
  EXPECT_EQ(remote.ParentFolderOf("\\a\\b\\.."), "\\a");
  EXPECT_EQ(remote.ParentFolderOf("\\a\\b"), "\\a");
  EXPECT_EQ(remote.ParentFolderOf("\\a"), "\\");
  EXPECT_EQ(remote.ParentFolderOf("\\"), "\\");
  EXPECT_EQ(remote.ParentFolderOf("a"), "\\");
  EXPECT_EQ(local.ParentFolderOf("/a/b"), "/a");
  EXPECT_EQ(local.ParentFolderOf("/"), "/");
}

TEST_F(FileToolsTest, TypedFolders) {
  EXPECT_EQ(remote.TypedFolder("\\a", " \\b\\ "), "\\b");
  EXPECT_EQ(remote.TypedFolder("\\a", ""), "\\");
  // On the programmer a bare name starts at the root, whatever the current folder is; on the PC,
  // below, it is joined to the current folder.
  EXPECT_EQ(remote.TypedFolder("\\a", "b"), "\\b");
  EXPECT_EQ(local.TypedFolder("/a", "/b/"), "/b");
  EXPECT_EQ(local.TypedFolder("/a", "b/../c"), "/a/c");
  EXPECT_EQ(local.TypedFolder("/a", ".."), "/");
  EXPECT_EQ(local.TypedFolder("/a", ""), "/");
}

TEST_F(FileToolsTest, FoldersOfBothSides) {
  for (FileStore* const store :
       {static_cast<FileStore*>(&local), static_cast<FileStore*>(&remote)}) {
    // On the PC the test works inside its temporary folder, on the programmer in the card's images
    // folder.
    const std::string top = store == &local ? PathToUtf8(pc.Path()) : "\\images";
    ASSERT_TRUE(store->MakeFolder(top, "one"));
    EXPECT_FALSE(store->MakeFolder(top, "one"));
    const auto files = store->List(top);
    ASSERT_TRUE(files);
    ASSERT_THAT(Names(*files), ElementsAre("..", "one"));
    // The last entry is the new folder, since ".." comes first. It is copied because its path is
    // still needed after the folder has been deleted.
    const MYFILE one = files->back();
    EXPECT_TRUE(one.folder);
    EXPECT_GT(one.time, 0);

    ASSERT_TRUE(store->MakeFolder(one.path, "two"));
    // A folder that still holds something is not deleted; once "two" is gone, the same call
    // succeeds.
    EXPECT_FALSE(store->Delete(one));
    EXPECT_TRUE(store->Delete(store->List(one.path)->back()));
    EXPECT_TRUE(store->Delete(one));
    // A missing folder gives no list at all, which differs from the list of an empty folder.
    EXPECT_FALSE(store->List(one.path));
  }
}

TEST_F(FileToolsTest, NewFoldersStayInTheirFolder) {
  // Joining a std::filesystem path with an absolute one replaces the left side, so a plain join
  // would put this folder at the root of the disk.
  EXPECT_TRUE(local.MakeFolder(PathToUtf8(pc.Path()), "/inside"));
  EXPECT_TRUE(std::filesystem::is_directory(pc / "inside"));
}

// A name must not bring further options into the command.
TEST_F(FileToolsTest, TypedNamesStayOneValue) {
  // Forgets what was recorded so far, so that the empty list below speaks for these calls alone:
  // the names are refused before anything is sent.
  simulator.ClearCommands();
  for (const char* const name : {"a b", "a\n#sys -o rst", "a\"b", "a\t-o"})
    EXPECT_FALSE(remote.MakeFolder("\\", name)) << name;
  EXPECT_THAT(simulator.Commands(), IsEmpty());
}

TEST_F(FileToolsTest, DecipheredNames) {
  // Not a cipher file: the programmer refuses it, but the names are seen.
  WriteFile(card / "images/A.qzefX.qzef", "plain");
  EXPECT_EQ(DecipherOnProgrammer(comm, "\\images\\A.qzefX.qzef"), std::nullopt);
  // The output name loses both ".qzef" parts, not just the last one, and turns to lower case:
  // A.qzefX.qzef becomes AX, then ax.
  EXPECT_EQ(simulator.Commands().back(),
            "#fs -o dec --if \\images\\A.qzefX.qzef --of \\images\\ax");
}

TEST_F(FileToolsTest, PagesOfFiles) {
  std::string contents(1000, '\0');
  // The bytes count up and start over after 256. The offsets below begin with the byte values 0,
  // 32, 96 and 224, so a page read from the wrong one of them would not match.
  std::iota(contents.begin(), contents.end(), '\0');
  WriteFile(pc / "a.bin", contents);
  WriteFile(card / "images/a.bin", contents);
  const MYFILE onPc = {.name = "a.bin", .path = PathToUtf8(pc / "a.bin"), .size = 1000};
  const MYFILE onCard = {.name = "a.bin", .path = "\\images\\a.bin", .size = 1000};
  for (const HexSource& source : {local.Contents(onPc), remote.Contents(onCard)}) {
    EXPECT_EQ(source.length, 1000);
    for (const std::uint32_t offset : {0u, 288u, 864u, 992u}) {
      const std::vector<std::uint8_t> page = source.readPage(offset);
      // substr stops at the end of the contents: at offset 992 just 8 of the 1000 bytes are left,
      // and the page must be as short.
      const std::string expected = contents.substr(offset, kHexPage);
      EXPECT_EQ(std::string(page.begin(), page.end()), expected) << source.file << offset;
    }
  }
  // A folder cannot be read as a file; the page is then empty.
  EXPECT_THAT(local.Contents({.path = PathToUtf8(pc.Path())}).readPage(0), IsEmpty());
}

TEST(FileDump, Lines) {
  const std::string row =
      "00000000 41 42 43 44 45 46 47 48 49 4A 4B 4C 4D 4E 4F 50  ABCDEFGHIJKLMNOP \n";
  // Two full rows and a short last one: 16 + 16 + 2 bytes.
  EXPECT_EQ(ParseFileDump(row + row + "00000020 FF 42  .B").size(), 34);
  EXPECT_EQ(ParseFileDump("00000000 FF  \xC3\xBF ").front(), 0xFF);  // its character as it is
  // The carriage return is the character shown for 0D and must not be taken for the end of the
  // row.
  EXPECT_EQ(ParseFileDump("00000000 0D 42  \rB ").size(), 2);
  // One incomplete row discards the whole dump, including the complete row before it.
  EXPECT_THAT(ParseFileDump(row + "00000010 41             "), IsEmpty());  // announces more
  EXPECT_THAT(ParseFileDump("no such file"), IsEmpty());
  EXPECT_THAT(ParseFileDump(""), IsEmpty());
}

TEST_F(FileToolsTest, VolatileMemoryInChunks) {
  std::vector<std::uint8_t> data(kVolatileSize);
  std::iota(data.begin(), data.end(), std::uint8_t{0});
  simulator.ClearCommands();
  ASSERT_TRUE(VolatileWrite(comm, 2, 0, data));
  // The same amount of data takes 16 commands to write but 4 to read, so the chunks differ in size
  // between the two directions.
  EXPECT_EQ(simulator.Commands().size(), 16);
  simulator.ClearCommands();
  EXPECT_EQ(VolatileRead(comm, 2, 0, kVolatileSize), data);
  EXPECT_EQ(simulator.Commands().size(), 4);
  // The write went to number 2 and must leave number 1 untouched.
  EXPECT_THAT(*VolatileRead(comm, 1, 0, 16), Each(0));

  // Starts 8 bytes before the end with 16 bytes to write, so it would run 8 bytes past it.
  EXPECT_FALSE(VolatileWrite(comm, 2, kVolatileSize - 8, std::span(data).first(16)));
  // A chunk that fails makes the whole read fail, rather than returning the part that was read.
  simulator.AddFault("fail@2 #volatile");
  EXPECT_FALSE(VolatileRead(comm, 2, 0, kVolatileSize));
}

}  // namespace
}  // namespace qz
