/*
 * Checks that project files survive loading and saving, and that damaged, edited or impossible
 * ones are reported. The project, the settings and the driver host together make up the content:
 * loading fills all three from the script, and saving writes the script from them, so the tests
 * change any of them between the two. A scripted user interface supplies the answers and collects
 * the messages. The check line at the end of a file decides whether it counts as edited, so tests
 * that change a file on purpose often have to renew it.
 */
#include "app/core/project/project_file.h"

#include <gmock/gmock.h>

#include <algorithm>

#include "app/core/drivers/programming_commands.h"
#include "app/core/project/script_lines.h"
#include "common/files.h"
#include "common/text.h"
#include "scripted_ui.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

const std::filesystem::path kProjects = QZ_TEST_PROJECTS;

// Changes only the first occurrence. If `part` is missing, the failure is recorded and replace()
// then throws because of the invalid position, so no test goes on with an unchanged file.
std::string Replace(std::string text, std::string_view part, std::string_view by) {
  const auto at = text.find(part);
  EXPECT_NE(at, std::string::npos) << part;
  return text.replace(at, part.size(), by);
}

class ProjectFileTest : public testing::Test {
 protected:
  ProjectFileTest() { state_.settings.workspace = folder_.string(); }

  // The project of a device with memory areas, as the wizard makes it.
  Project NewProject() {
    Project project;
    project.path = folder_ / "new.qzp";
    project.target = {"Maker", "D1", "tgt_testarea"};
    // The device stays loaded in the shared driver host; expanding the areas and saving later
    // depend on it.
    EXPECT_TRUE(drivers_.LoadDevice(project.target));
    project.areas = ExpandMemoryAreas(drivers_);
    return project;
  }

  // Sets every command of the device, so a call replaces the choice before it. A name that the
  // device doesn't have is ignored without a failure.
  void Choose(const std::vector<std::string>& commands) {
    for (const std::string& name : CommandNames(drivers_)) {
      drivers_.ProgCmdSetCheck(name, std::ranges::find(commands, name) != commands.end());
    }
  }

  // Saves and gives the "#..." lines of the programming steps, the disconnection left out.
  std::vector<std::string> CommandsOf(const Project& project) {
    std::string reason;
    EXPECT_TRUE(SaveProject(project, state_, drivers_, reason)) << reason;
    std::vector<std::string> commands;
    bool inside = false;
    // The lines are views into this string, so it has to live as long as the loop.
    const std::string file = ReadFile(project.path).value();
    for (const std::string_view line : Split(file, '\n')) {
      if (line.starts_with("// Target disconnection")) break;
      // Drops the carriage return that Split() leaves at the end. The test for "begin" comes after
      // this one, so that the opening line itself isn't collected.
      if (inside && line.starts_with('#')) commands.emplace_back(line.substr(0, line.size() - 1));
      if (line.starts_with("#prog -o begin")) inside = true;
    }
    return commands;
  }

  Project Load(const std::string& file) {
    const auto path = folder_ / "loaded.qzp";
    EXPECT_TRUE(WriteFile(path, file));
    return LoadProject(path, folder_, state_, drivers_, ui_).value();
  }

  // The sum fits again, as if the program had written the file.
  static std::string WithCheckLine(std::string file) {
    file.resize(file.find(kCheckLine));
    return file + std::string(kCheckLine) + std::to_string(ProjectChecksum(file));
  }

  TestFolder temporary_;
  // Refers into `temporary_`, which has to be declared first.
  const std::filesystem::path& folder_ = temporary_.Path();
  ProjectState state_;
  DriverHost drivers_{QZ_TEST_DRIVERS};
  ScriptedUi ui_;
};

TEST_F(ProjectFileTest, FilesReadBackAndAreWrittenAgainByteForByte) {
  for (const char* name : {"testarea.qzp", "testplain.qzp"}) {
    const std::string file = ReadFile(kProjects / name).value();
    auto project = LoadProject(kProjects / name, folder_, state_, drivers_, ui_);
    ASSERT_TRUE(project);
    EXPECT_THAT(ui_.messages, ElementsAre());
    EXPECT_FALSE(project->wizardDisabled);
    // Saved under another path, so the original stays untouched. The second file runs with the
    // same state and drivers, so anything left over from the first would show up as a difference.
    project->path = folder_ / name;
    std::string reason;
    ASSERT_TRUE(SaveProject(*project, state_, drivers_, reason)) << reason;
    EXPECT_EQ(ReadFile(project->path), file);
  }
}

TEST_F(ProjectFileTest, LoadFillsTheProject) {
  const Project project = Load(ReadFile(kProjects / "testarea.qzp").value());
  EXPECT_EQ(project.target, (Target{"Maker", "D1", "tgt_testarea"}));
  EXPECT_EQ(project.driverModule, "tgt_testarea.qzd");
  // The script names the image by its path on the programmer; the local path is found below the
  // workspace.
  EXPECT_EQ(project.programmerImagePath, "\\images\\fw.qzi");
  EXPECT_EQ(project.imagePath, (folder_ / "images" / "fw.qzi").string());
  EXPECT_EQ(project.runTime, 2500u);
  EXPECT_THAT(project.steps, testing::Each(true));
  ASSERT_EQ(project.areas.size(), 2u);
  // The sectors keep the order of the file and aren't sorted.
  EXPECT_THAT(project.areas[0].Step(AreaStep::Erase).sectors, ElementsAre(6, 1));
  EXPECT_EQ(project.areas[0].Step(AreaStep::Program).range, (AddressRange{0x8100, 0x97FF, 0x200}));
  EXPECT_TRUE(drivers_.ProgCmdGetCheck("LOCK").value());
}

TEST_F(ProjectFileTest, IndentedLinesMeanTheSame) {
  const std::string plain = ReadFile(kProjects / "testarea.qzp").value();
  std::string file;
  for (const std::string_view line : Split(plain, '\n')) {
    if (line.starts_with(kCheckLine)) break;
    // Takes two spaces or a tab depending on the length so far, which mixes both kinds of
    // indentation in one file.
    file.append(file.size() % 2 ? "  " : "\t").append(line).append("\n");
  }
  file += std::string(kCheckLine) + std::to_string(ProjectChecksum(file));
  const Project project = Load(file);
  EXPECT_THAT(ui_.messages, ElementsAre());
  EXPECT_FALSE(project.wizardDisabled);
  EXPECT_EQ(project.driverModule, "tgt_testarea.qzd");
  EXPECT_EQ(project.imagePath, (folder_ / "images" / "fw.qzi").string());
  EXPECT_EQ(project.runTime, 2500u);
  EXPECT_THAT(project.steps, testing::Each(true));
  EXPECT_THAT(project.areas[0].Step(AreaStep::Erase).sectors, ElementsAre(6, 1));
}

TEST_F(ProjectFileTest, OnlyCheckLinesStayOutOfTheSum) {
  const std::string file = ReadFile(kProjects / "testplain.qzp").value();
  EXPECT_EQ(ProjectChecksum(file), StoredProjectChecksum(file));
  EXPECT_NE(ProjectChecksum(Replace(file, "3300", "3301")), StoredProjectChecksum(file));
  // Line ends and both check lines are left out, so the sum is 97 + 98 = 195.
  EXPECT_EQ(ProjectChecksum("a\r\n\r\nb\n/! -W CHK: 5\r\n/! -W CHK: 6"), 'a' + 'b');
  // The first check line counts, and a negative number is read as such.
  EXPECT_EQ(StoredProjectChecksum("a\r\n/! -W CHK: -5\r\n/! -W CHK: 6"), -5);
  // Bytes are added without a sign; as a signed char this one would give -1.
  EXPECT_EQ(ProjectChecksum("\xFF"), 255);
  EXPECT_EQ(ProjectChecksum(""), StoredProjectChecksum(""));
}

TEST_F(ProjectFileTest, EditedProjectKeepsItsOwnImageAndStepsWithoutTheWizard) {
  std::string file = ReadFile(kProjects / "testarea.qzp").value();
  // The three edits leave the old check line in place, so the sum no longer fits and the user is
  // asked. The answer false takes the wizard away, but the file's own values are still read: the
  // new image, the missing connect step, and the driver name without its folders.
  file = Replace(file, "-f \\images\\fw.qzi", "-f \\images\\other.qzi");
  file = Replace(file, "#prog -o cmd -c connect", "// #prog -o cmd -c connect");
  file = Replace(file, "-l tgt_testarea.qzd", "-l ..\\x\\tgt_testarea.qzd");
  ui_.answers = {false};
  const Project project = Load(file);
  EXPECT_THAT(ui_.messages, ElementsAre(HasSubstr("has been edited outside this program")));
  EXPECT_TRUE(project.wizardDisabled);
  EXPECT_EQ(project.imagePath, (folder_ / "images" / "other.qzi").string());
  EXPECT_EQ(project.driverModule, "tgt_testarea.qzd");
  EXPECT_FALSE(project.HasStep(ProjectStep::Connect));
  EXPECT_TRUE(project.HasStep(ProjectStep::Erase));
}

TEST_F(ProjectFileTest, RecipeAloneBringsNoImageBack) {
  const std::string file = ReadFile(kProjects / "testarea.qzp").value();
  // The check line is renewed, so the missing image isn't hidden behind the message about edited
  // files. The recipe still names the image, but only the command may set its path.
  const Project project =
      Load(WithCheckLine(Replace(file, "#data -o set -c in -t file -f \\images\\fw.qzi\r\n", "")));
  EXPECT_THAT(ui_.messages, ElementsAre());
  EXPECT_EQ(project.imagePath, "");
  EXPECT_THAT(project.imageRecipe, HasSubstr("fw.qzi"));
}

TEST_F(ProjectFileTest, RefusedLines) {
  const std::string file = ReadFile(kProjects / "testarea.qzp").value();
  const std::string refused = WithCheckLine(Replace(file, "-v 3300", "-v 9900"));
  // With true the refused line is skipped and the wizard stays usable. With false, below, the
  // wizard is disabled and the message gives the line number.
  ui_.answers = {true};
  EXPECT_FALSE(Load(refused).wizardDisabled);
  EXPECT_THAT(ui_.messages, ElementsAre(HasSubstr("Error on #conf -o set -p vddio -v 9900\n")));

  ui_.messages.clear();
  ui_.answers = {false};
  EXPECT_TRUE(Load(refused).wizardDisabled);
  EXPECT_THAT(ui_.messages.back(), HasSubstr("Project loading error on line 28\n#conf -o set"));

  ui_.messages.clear();
  // A device that can't be loaded brings only the error and no question before it.
  EXPECT_TRUE(Load(WithCheckLine(Replace(file, "-d D1", "-d D2"))).wizardDisabled);
  EXPECT_THAT(ui_.messages, ElementsAre(HasSubstr("Project loading error on line 7\n#load")));
}

TEST_F(ProjectFileTest, AFileWithoutADriverDoesNotGetTheOneBefore) {
  // Leaves a device loaded, which the file without a `#load` line must then clear.
  NewProject();
  // The sum can be taken without the line end because line ends don't count.
  Load("// a text\r\n" + std::string(kCheckLine) + std::to_string(ProjectChecksum("// a text")));
  EXPECT_FALSE(drivers_.LoadedTarget().IsSet());
}

TEST_F(ProjectFileTest, AFileThatIsMissingKeepsTheProject) {
  state_.project.imagePath = "a";
  EXPECT_FALSE(OpenProject(folder_ / "none.qzp", state_, drivers_, ui_));
  EXPECT_EQ(state_.project.imagePath, "a");
  EXPECT_THAT(ui_.messages, ElementsAre("Invalid Quazel! project file."));
}

TEST_F(ProjectFileTest, AFailedSaveTellsWhyAndKeepsTheFile) {
  Project project = NewProject();
  ASSERT_TRUE(WriteFile(project.path, "old"));
  std::string reason;

  project.displayDevice = "D\u2603";
  EXPECT_FALSE(SaveProject(project, state_, drivers_, reason));
  EXPECT_THAT(reason, HasSubstr("DEVII D\u2603"));
  // Written as it is, the line break would turn the rest of the name into a command line of the
  // script.
  project.displayDevice = "D\n#prog";
  EXPECT_FALSE(SaveProject(project, state_, drivers_, reason));
  project.displayDevice.clear();

  Choose({"LOCK"});
  drivers_.ConfSetValue("vddio", "1");  // the driver's answer comes cut
  EXPECT_FALSE(SaveProject(project, state_, drivers_, reason));
  EXPECT_THAT(reason, HasSubstr("LOCK"));

  Choose({"ERASE_FLASH"});
  // Sectors are numbered from 1, so neither exists.
  project.areas[0].Step(AreaStep::Erase).sectors = {7, 8};  // of six
  EXPECT_FALSE(SaveProject(project, state_, drivers_, reason));
  EXPECT_THAT(reason, HasSubstr("flash: The device has none of the selected sectors"));
  project.areas[0].Step(AreaStep::Erase).sectors.clear();

  // None of the refused saves may have touched the file, not even one that failed late, while the
  // commands were being made.
  EXPECT_EQ(ReadFile(project.path), "old");
  drivers_.ConfSetValue("vddio", "3300");
  EXPECT_TRUE(SaveProject(project, state_, drivers_, reason));
}

TEST_F(ProjectFileTest, WithoutAnImageNothingIsProgrammedOrVerified) {
  Project project = NewProject();
  // All four are chosen, but programming and verifying need an image and are left out.
  Choose({"CONNECT", "PROGRAM_FLASH", "VERIFY_FLASH", "LOCK"});
  EXPECT_THAT(CommandsOf(project), ElementsAre("#prog -o cmd -c connect", "#prog -o cmd -c lock"));
  EXPECT_THAT(ReadFile(project.path).value(), Not(HasSubstr("Program FLASH")));
  EXPECT_THAT(ReadFile(project.path).value(), Not(HasSubstr("Power Supply off")));
}

TEST_F(ProjectFileTest, ACommandThatDoesNothingIsRefusedAndAnOldFileLeavesItOut) {
  Project project = NewProject();
  Choose({"LOCK"});
  ASSERT_THAT(CommandsOf(project), ElementsAre("#prog -o cmd -c lock"));
  // Taken while the command still works; it serves below as the old file, with just the voltage
  // changed.
  const std::string file = ReadFile(project.path).value();

  drivers_.ConfSetValue("vddio", "5");  // the driver writes only a comment
  std::string reason;
  EXPECT_FALSE(SaveProject(project, state_, drivers_, reason));
  EXPECT_THAT(reason, HasSubstr("\"Lock\" does nothing"));

  // Saving refuses such a command, but loading drops the choice silently, so that old files still
  // open.
  Load(WithCheckLine(Replace(file, "-p vddio -v 3300", "-p vddio -v 5")));
  EXPECT_THAT(ui_.messages, ElementsAre());
  EXPECT_FALSE(drivers_.ProgCmdGetCheck("LOCK").value());
}

TEST_F(ProjectFileTest, EveryReadHasAFileOfItsOwn) {
  Project project = NewProject();
  project.programmerImagePath = "\\images\\a.qzi";
  Choose({"READ_EE", "READ_ID"});
  // A reference into the project, so each new name is what the next save sees.
  std::string& name = project.areas[1].Step(AreaStep::Read).fileName;
  std::string reason;
  // The first name belongs to the other chosen read, the second to the image.
  for (const char* taken : {"ID.bin", "a.qzi"}) {
    name = taken;
    EXPECT_FALSE(SaveProject(project, state_, drivers_, reason)) << taken;
    EXPECT_THAT(reason, HasSubstr("The project has this file for other data too"));
  }
  name = "ee.bin";
  EXPECT_TRUE(SaveProject(project, state_, drivers_, reason)) << reason;
}

TEST_F(ProjectFileTest, RangesOfCommands) {
  Project project = NewProject();
  project.programmerImagePath = "\\images\\a.qzi";
  MemoryArea& flash = project.areas[0];

  // From the second run on.
  Choose({"PROGRAM_FLASH"});
  // The third value is the place in the image that belongs to the start of the range, hence `-s
  // h0010` for H9100. The length is H91FF - H9100 + 1 = H100.
  flash.Step(AreaStep::Program).range = {0x9100, 0x91FF, 0x10};
  EXPECT_THAT(CommandsOf(project),
              ElementsAre("#prog -o cmd -c program -m flash -s h0010 -t h9100 -l h0100"));

  // Runs that the driver lists from the highest down.
  std::ranges::reverse(flash.runs);
  flash.Step(AreaStep::Program).range = {0x8000, 0xAFFF, 0};
  EXPECT_THAT(CommandsOf(project),
              ElementsAre("#prog -o cmd -c program -m flash -s h1000 -t h9000 -l h2000",
                          "#prog -o cmd -c program -m flash -s h0000 -t h8000 -l h1000"));

  // Sector numbers of more than two digits survive the file.
  flash.runs = {{1216, 0, 0x100}};
  // A sector starts at (number - 1) * H100: 300 gives H12B00 and 1216 gives H4BF00. 1217 is past
  // the last one and makes no command, yet its number stays in the file.
  flash.Step(AreaStep::Erase).sectors = {1, 300, 1216, 1217};
  Choose({"ERASE_FLASH"});
  EXPECT_THAT(CommandsOf(project),
              ElementsAre("#prog -o cmd -c erase -m flash -t h0000 -l h0100",
                          "#prog -o cmd -c erase -m flash -t h12b00 -l h0100",
                          "#prog -o cmd -c erase -m flash -t h4bf00 -l h0100"));
  const Project loaded = LoadProject(project.path, folder_, state_, drivers_, ui_).value();
  EXPECT_THAT(loaded.areas[0].Step(AreaStep::Erase).sectors, ElementsAre(1, 300, 1216, 1217));
}

TEST(ScriptLines, SupplyIsOnAfterAnyLineThatSwitchesIt) {
  ScriptLines lines;
  lines.Add("#prog -o cmd -c pps -v off");
  EXPECT_FALSE(lines.PowerOn());
  // One call may bring several lines, and a command after the switching line must not hide it.
  lines.Add("// Power Supply on\n#prog -o cmd -c pps -v on\n#prog -o cmd -c is_blow_fuse\n");
  EXPECT_TRUE(lines.PowerOn());
}

// An option has to match as a whole word and in the same case, so `--maxsites` isn't `-m`, the
// "-d" inside "X-d2" isn't an option and `-P` isn't `-p`. Brackets and quotes hold a value with
// spaces together and stay part of it; an unclosed quote runs to the end of the line. An option
// without a value gives an empty text, a missing one nullopt.
TEST(ScriptLines, OptionValues) {
  struct Case {
    std::string line, option;
    std::optional<std::string> value;
  };
  for (const Case& c : {
           Case{"#load -l a.qzd -m X -d Y", "-l", "a.qzd"},
           Case{"#load -l a.qzd -d Y --maxsites 4", "-m", std::nullopt},
           Case{"#load -m X-d2 -d Y", "-d", "Y"},
           Case{"#dev -o set -p a -v [h1 h2] -x", "-v", "[h1 h2]"},
           Case{"#conf -o set -p a -v \"b c\" d", "-v", "\"b c\""},
           Case{"#conf -o set -p a -v \"b c", "-v", "\"b c"},
           Case{"/! -W PROGCMD -P A -V 1", "-p", std::nullopt},
           Case{"/! -W MEMAREA -f  -x 01", "-f", ""},
           Case{"@log -o set -v", "-v", ""},
       }) {
    EXPECT_EQ(GetOptionValue(c.line, c.option), c.value) << c.line;
  }
}

}  // namespace
}  // namespace qz
