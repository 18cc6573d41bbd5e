/*
 * Tests the three-step project wizard and the project functions under it, without real windows. A
 * test queues the steps it expects with an answer for each, runs the wizard, and then looks at the
 * project state, the messages, the loaded driver and the written file. The answers change either
 * the draft they are handed or the driver itself, and the wizard has to bring both together when
 * it saves. It saves on the way into step 3 and again on Finish, so one lasting fault gives two
 * messages.
 */
#include <gmock/gmock.h>

#include <deque>
#include <functional>

#include "app/core/project/programming_steps.h"
#include "app/core/project/project_file.h"
#include "app/core/project/project_image.h"
#include "app/core/project/project_name.h"
#include "app/core/project/script_lines.h"
#include "app/core/project/wizard_flow.h"
#include "common/container_head.h"
#include "common/files.h"
#include "scripted_ui.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const Target kTarget{"Maker", "D1", "tgt_testarea"};

// Plays the windows: each entry is one showing of the step that it names.
class ScriptedSteps : public WizardSteps {
 public:
  using Action = std::function<WizardResult(Project&)>;
  struct Showing {
    int step;
    Action action;
  };
  // In the order in which the wizard is expected to open them; a step that is visited twice needs
  // two entries.
  std::deque<Showing> showings;

  WizardResult ChooseTarget(Project& draft) override { return Show(1, draft); }
  WizardResult SetValues(Project& draft) override { return Show(2, draft); }
  WizardResult ChooseCommands(Project& draft) override { return Show(3, draft); }

 private:
  // Takes the next entry if it is for this step. For another step, or with no entry left, the test
  // is marked as failed and the wizard gets Cancel, so that it ends instead of asking on.
  WizardResult Show(int step, Project& draft) {
    if (showings.empty() || showings.front().step != step) {
      ADD_FAILURE() << "unexpected step " << step;
      return WizardResult::Cancel;
    }
    // Copied before the pop, which destroys the entry together with the closure that is about to
    // run.
    const Action action = showings.front().action;
    showings.pop_front();
    return action(draft);
  }
};

ScriptedSteps::Action Press(WizardResult button) {
  return [button](Project&) { return button; };
}

class WizardTest : public testing::Test {
 protected:
  WizardTest() {
    state_.settings.workspace = folder_.string();
    state_.project.path = MakeProjectPath(folder_, "new");
  }
  // Entries left over mean that the wizard ended before a step that the test expected. Show()
  // catches the opposite case, a step too many.
  ~WizardTest() override { EXPECT_TRUE(steps_.showings.empty()); }

  // Returns Next even if ChangeTarget refuses the device, so it is left to the wizard to stop
  // there. The target is captured by value because callers pass temporaries.
  ScriptedSteps::Action Choose(const Target& target) {
    return [this, target](Project& draft) {
      ChangeTarget(draft, {target, {}, {}}, state_, drivers_, ui_);
      return WizardResult::Next;
    };
  }
  // The value goes straight into the driver and not into the draft. That is why a cancelled wizard
  // has to restore the driver as well as the project.
  ScriptedSteps::Action SetVoltage(const char* value, WizardResult button) {
    return [this, value, button](Project&) {
      EXPECT_TRUE(drivers_.ConfSetValue("vddio", value));
      return button;
    };
  }
  void Run() { RunProjectWizard(state_, drivers_, ui_, steps_); }
  // A failed ASSERT_TRUE leaves only this helper; the test that called it runs on.
  void MakeProject() {
    steps_.showings = {
        {1, Choose(kTarget)}, {2, Press(WizardResult::Next)}, {3, Press(WizardResult::Finish)}};
    Run();
    ASSERT_TRUE(state_.project.present);
  }

  // Members are initialised in this order: folder_ refers into temporary_, and the constructor
  // body uses folder_.
  TestFolder temporary_;
  const std::filesystem::path& folder_ = temporary_.Path();
  ProjectState state_;
  DriverHost drivers_{QZ_TEST_DRIVERS};
  ScriptedUi ui_;
  ScriptedSteps steps_;
};

TEST_F(WizardTest, BackAndForth) {
  // Cleared first, so that the flag found set at the end can only come from this run.
  state_.uploadPending = false;
  // The way is 1, 2, 1, 2, 3, 2, 3. The voltage is entered before the first step back and has to
  // reach the file although the device is chosen again after it.
  steps_.showings = {{1, Choose(kTarget)},
                     {2, SetVoltage("5000", WizardResult::Previous)},
                     {1, Choose(kTarget)},  // the same device keeps its values
                     {2, Press(WizardResult::Next)},
                     {3, Press(WizardResult::Previous)},
                     {2, Press(WizardResult::Next)},
                     {3, [](Project& draft) {
                        draft.areas[0].Step(AreaStep::Erase).sectors = {3};
                        return WizardResult::Finish;
                      }}};
  Run();
  EXPECT_THAT(ui_.messages, ElementsAre());
  EXPECT_TRUE(state_.uploadPending);
  EXPECT_THAT(state_.project.areas[0].Step(AreaStep::Erase).sectors, ElementsAre(3));
  const std::string file = ReadFile(folder_ / "projects" / "new.qzp").value();
  EXPECT_THAT(file, HasSubstr("-p vddio -v 5000"));
  EXPECT_THAT(file, HasSubstr("-x 03"));
}

// Taking the image away has to uncheck the commands that need it, and giving it back within the
// same run has to restore the user's own choice. Once the project has been finished without an
// image, only the driver's own choice is asked for.
TEST_F(WizardTest, WithoutAnImageNothingIsProgrammedUntilItComesBack) {
  const auto setImage = [this](Project& draft) {
    SetImageFile(draft, (folder_ / "images/a.qzi").string());
    return WizardResult::Next;
  };
  const auto removeImage = [](Project& draft) {
    RemoveImage(draft);
    return WizardResult::Next;
  };
  // Reads the project in the state, not the draft, and keeps the order of CommandChoices, on which
  // the comparison with `before` relies.
  const auto chosen = [this] {
    std::vector<std::string> names;
    for (const CommandChoice& choice : CommandChoices(state_.project, drivers_)) {
      if (choice.checked) names.push_back(choice.name);
    }
    return names;
  };
  const auto file = [this] { return ReadFile(state_.project.path).value(); };
  const struct {
    const char *driver, *command;  // of the driver's commands that need an image
  } cases[] = {{"tgt_testarea", "PROGRAM_EE"}, {"tgt_testplain", "PROGRAM_FLASH"}};
  for (const auto& [driver, command] : cases) {
    SCOPED_TRACE(driver);
    steps_.showings = {{1,
                        [&, name = driver](Project& draft) {
                          // Runs the action of Choose at once and drops its Next; the device has
                          // to be set before the image is added to the draft.
                          Choose({"Maker", "D1", name})(draft);
                          return setImage(draft);
                        }},
                       {2, Press(WizardResult::Next)},
                       {3, [&, name = command](Project&) {
                          drivers_.ProgCmdSetCheck(name, true);  // not the driver's own choice
                          return WizardResult::Finish;
                        }}};
    Run();
    const auto before = chosen();
    EXPECT_THAT(before, testing::Contains(command));
    EXPECT_THAT(file(), HasSubstr("#prog -o cmd -c program"));

    // One single run: the third step is first seen without an image, then the way leads back to
    // step 1 and forward again. At the first showing of step 3 the file is already written, so its
    // lines can be checked there.
    steps_.showings = {{1, removeImage},
                       {2, Press(WizardResult::Next)},
                       {3,
                        [&, name = command](Project&) {
                          EXPECT_THAT(chosen(), testing::Not(testing::Contains(name)));
                          EXPECT_THAT(file(), testing::Not(HasSubstr("#prog -o cmd -c program")));
                          return WizardResult::Previous;
                        }},
                       {2, Press(WizardResult::Previous)},
                       {1, setImage},
                       {2, Press(WizardResult::Next)},
                       {3, Press(WizardResult::Finish)}};
    Run();
    EXPECT_EQ(chosen(), before);

    // An image that comes later gets at least the driver's own choice.
    steps_.showings = {
        {1, removeImage}, {2, Press(WizardResult::Next)}, {3, Press(WizardResult::Finish)}};
    Run();
    // A separate run, begun from a project that was finished without an image. For the first
    // driver PROGRAM_EE was ticked by hand, yet PROGRAM_FLASH is what must be there now.
    steps_.showings = {
        {1, setImage}, {2, Press(WizardResult::Next)}, {3, Press(WizardResult::Finish)}};
    Run();
    EXPECT_THAT(chosen(), testing::Contains("PROGRAM_FLASH"));
  }
}

// The driver accepts the value itself, as SetVoltage checks, but then fails while the project is
// being saved. The file of the last good save must stay as it is, and Cancel gives the second
// round the same start.
TEST_F(WizardTest, ADriverThatRefusesAnAnswerFailsTheSave) {
  MakeProject();
  const std::string file = ReadFile(state_.project.path).value();
  for (const auto& [mode, reason] :
       {std::pair{"2", "Unknown memory mode"}, {"3", "No more commands"}}) {
    ui_.messages.clear();
    steps_.showings = {{1, Press(WizardResult::Next)},
                       {2, SetVoltage(mode, WizardResult::Next)},
                       {3, Press(WizardResult::Finish)},
                       {3, Press(WizardResult::Cancel)}};
    Run();
    // Each() also holds for an empty list, so the count below is needed. The two messages come
    // from the save before step 3 and the one on Finish.
    EXPECT_THAT(ui_.messages, testing::Each(HasSubstr(reason)));
    EXPECT_EQ(ui_.messages.size(), 2u);
    EXPECT_EQ(ReadFile(state_.project.path), file);
  }
}

// Lines of the driver cover the whole memory, whatever the advanced settings say.
TEST_F(WizardTest, ARangeThatACommandWouldIgnoreIsRefused) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kTarget, {}, {}}, state_, drivers_, ui_));
  SetImageFile(project, (folder_ / "images/a.qzi").string());
  project.path = state_.project.path;
  MemoryArea& memory = project.areas[1];
  // Gives back the reason alone; an empty one stands for a save that was not refused.
  const auto save = [&] {
    std::string reason;
    SaveProject(project, state_, drivers_, reason);
    return reason;
  };
  // A part of EE, the second area. READ_ID covers FLASH and so does not clash with it, while
  // READ_EE_HASH covers this very memory and does.
  memory.Step(AreaStep::Read).range = {0x1100, 0x11FF, 0};
  drivers_.ProgCmdSetCheck("READ_ID", true);  // reads in another memory
  EXPECT_EQ(save(), "");
  drivers_.ProgCmdSetCheck("READ_EE_HASH", true);
  EXPECT_THAT(save(), HasSubstr("\"Read EEPROM hash\" always covers the whole EE memory"));
  memory.ResetSteps();
  EXPECT_EQ(save(), "");
  // READ_ID is still checked from above. Now that the range of FLASH itself is narrowed, the same
  // command is refused.
  project.areas[0].Step(AreaStep::Read).range = {0x8000, 0x80FF, 0};
  EXPECT_THAT(save(), HasSubstr("\"Read identifier\" always covers the whole FLASH memory"));
  EXPECT_THAT(save(), HasSubstr("to Start Address H00008000, End Address H0000AFFF, Source File "
                                "Offset H00000000, or"));
}

TEST_F(WizardTest, AFullEraseBeyondTheRangesIsSavedAfterOneQuestion) {
  MakeProject();
  const auto change = [this](Project& draft) {
    for (const char* command : {"ERASE_ALL", "BLANKCHECK_FLASH"}) {
      drivers_.ProgCmdSetCheck(command, true);
    }
    // Neither change brings up a question in the first run: no image is set that could be
    // programmed, and the second area has no erase that could go beyond its range.
    draft.areas[0].Step(AreaStep::Program).range.start = 0x8400;
    draft.areas[1].Step(AreaStep::Erase).range.end = 0x10FF;  // can't be erased
    return WizardResult::Finish;
  };
  const auto withRange = [](Project& draft) {
    draft.areas[0].Step(AreaStep::Erase).range.end = 0x83FF;
    return WizardResult::Finish;
  };
  steps_.showings = {{1, Press(WizardResult::Next)}, {2, Press(WizardResult::Next)}, {3, change}};
  Run();
  EXPECT_THAT(ui_.messages, ElementsAre());
  const auto file = ReadFile(state_.project.path);

  // The first Finish is answered with no: the file stays as it was and step 3 opens again. The
  // second Finish brings the same question, and yes lets the save go through.
  ui_.answers = {false, true};
  steps_.showings = {{1, Press(WizardResult::Next)},
                     {2, Press(WizardResult::Next)},
                     {3, withRange},
                     {3, [&](Project&) {
                        EXPECT_EQ(ReadFile(state_.project.path), file);
                        return WizardResult::Finish;
                      }}};
  Run();
  EXPECT_THAT(ui_.messages, ElementsAre(HasSubstr("is erased by \"Erase everything\"."),
                                        HasSubstr("Do you want to save the project anyway?")));
  // Only the range of Erase was narrowed, yet the blank check follows it: h8000 to h83FF is a
  // length of h0400.
  EXPECT_THAT(ReadFile(state_.project.path).value(),
              AllOf(HasSubstr("erase -m all"), HasSubstr("blankcheck -m flash -t h8000 -l h0400")));

  // The wizard saves twice, and asks once.
  ui_.messages.clear();
  // The saved project now holds the clash from the start, so the question comes with the save
  // before step 3. A second question on Finish would make two messages.
  ui_.answers = {true};
  steps_.showings = {{1, Press(WizardResult::Next)},
                     {2, Press(WizardResult::Next)},
                     {3, Press(WizardResult::Finish)}};
  Run();
  EXPECT_EQ(ui_.messages.size(), 1u);
}

// Neither may a project that was saved before keep its user from the page where he can mend it.
TEST_F(WizardTest, AnOldProjectWithARefusedRangeLeadsOnToItsSettings) {
  MakeProject();
  std::string file = ReadFile(state_.project.path).value();
  const auto replace = [&](std::string_view part, std::string_view by) {
    // If the part is not in the file, find() gives npos and replace() throws, so a changed file
    // format can't pass unnoticed. Only the first match is replaced.
    file.replace(file.find(part), part.size(), by);
  };
  replace("READ_ID -V 0", "READ_ID -V 1");
  replace("/! -W CMDLINE",
          "/! -W MEMAREA -p read -m flash -s 8000 -e 80FF -t 0 -f x\r\n/! -W CMDLINE");
  // The old check line is cut off and a new one is made from the edited text. With the old sum the
  // file would count as edited by hand, and the wizard would ask about it first.
  file.resize(file.find(kCheckLine));
  file += std::string(kCheckLine) + std::to_string(ProjectChecksum(file));
  ASSERT_TRUE(WriteFile(state_.project.path, file));
  // The save before step 3 is refused with the one expected message, but the step opens all the
  // same. There the range is reset, and Finish then saves without a further message.
  steps_.showings = {{1, Press(WizardResult::Next)},
                     {2, Press(WizardResult::Next)},
                     {3, [](Project& draft) {
                        EXPECT_FALSE(draft.areas[0].HasUsualRange(AreaStep::Read));
                        draft.areas[0].ResetSteps();
                        return WizardResult::Finish;
                      }}};
  Run();
  EXPECT_THAT(ui_.messages, ElementsAre(HasSubstr("\"Read identifier\" always covers")));
  EXPECT_THAT(ReadFile(state_.project.path).value(), HasSubstr("-c read -m flash"));
}

// An image inside the workspace is written with a path relative to it, one outside with its full
// path. Going to another workspace and back must therefore give the first file again, byte for
// byte.
TEST_F(WizardTest, AnotherWorkspaceLeavesTheImageWhereItLies) {
  const TestFolder other;
  const std::string image = (folder_ / "images/a.qzi").string();
  MakeProject();
  steps_.showings = {{1,
                      [&](Project& draft) {
                        SetImageFile(draft, image);
                        return WizardResult::Next;
                      }},
                     {2, Press(WizardResult::Next)},
                     {3, Press(WizardResult::Finish)}};
  Run();
  const auto file = ReadFile(state_.project.path);
  EXPECT_THAT(*file, HasSubstr("\".\\images\\a.qzi\""));

  state_.settings.workspace = other.Path().string();
  steps_.showings = {{1, Press(WizardResult::Next)},
                     {2, Press(WizardResult::Next)},
                     {3, Press(WizardResult::Finish)}};
  Run();
  EXPECT_EQ(state_.project.imagePath, image);
  EXPECT_THAT(*ReadFile(state_.project.path), HasSubstr('"' + image + '"'));
  state_.settings.workspace = folder_.string();
  steps_.showings = {{1, Press(WizardResult::Next)},
                     {2, Press(WizardResult::Next)},
                     {3, Press(WizardResult::Finish)}};
  Run();
  EXPECT_EQ(ReadFile(state_.project.path), file);
}

TEST_F(WizardTest, CancelLeavesProjectAndDriverAsSaved) {
  MakeProject();
  steps_.showings = {
      {1, [this](Project& draft) {
         // ChangeTarget loads the other driver at once, so Cancel has to load the old one again
         // besides dropping the draft.
         ChangeTarget(draft, {{"Maker", "D1", "tgt_testplain"}, {}, {}}, state_, drivers_, ui_);
         SetImageFile(draft, (folder_ / "images/other.qzi").string());
         return WizardResult::Cancel;
       }}};
  Run();
  EXPECT_EQ(state_.project.target, kTarget);
  EXPECT_EQ(state_.project.imagePath, "");
  EXPECT_EQ(drivers_.LoadedTarget(), kTarget);

  steps_.showings = {{1, Press(WizardResult::Next)}, {2, SetVoltage("5000", WizardResult::Cancel)}};
  Run();
  EXPECT_EQ(drivers_.ConfGetValue("vddio"), "3300");
}

TEST_F(WizardTest, NewProjectCancelledBeforeItsFirstSaveBringsTheOldOneBack) {
  MakeProject();
  const auto lines = state_.project.lines;
  // What create() returns tells whether the new project was saved at least once. Leaving at step 2
  // comes before the first save and leaving at step 3 after it, hence false and then true.
  const auto create = [&] {
    return MakeNewProject(MakeProjectPath(folder_, "other"), state_, drivers_, ui_, steps_);
  };
  steps_.showings = {{1,
                      [&](Project& draft) {
                        EXPECT_FALSE(draft.target.IsSet());
                        // While the new project is being set up, the old one is already out of the
                        // state; it has to be brought back after the Cancel.
                        EXPECT_FALSE(state_.project.present);
                        return Choose({"Maker", "D1", "tgt_testplain"})(draft);
                      }},
                     {2, Press(WizardResult::Cancel)}};
  EXPECT_FALSE(create());
  EXPECT_EQ(state_.project.path.filename(), "new.qzp");
  EXPECT_EQ(state_.project.lines, lines);
  EXPECT_EQ(drivers_.LoadedTarget(), kTarget);

  steps_.showings = {
      {1, Choose(kTarget)}, {2, Press(WizardResult::Next)}, {3, Press(WizardResult::Cancel)}};
  EXPECT_TRUE(create());
  EXPECT_EQ(state_.project.path.filename(), "other.qzp");
}

TEST_F(WizardTest, EditedFileThatIsNotToBeReadEndsTheWizard) {
  MakeProject();
  // The added digit makes the text differ from its own check line. The wizard asks whether to read
  // the file, gets no, and must end without opening a step: the queue is empty, so any step would
  // fail the test.
  const std::string file = ReadFile(state_.project.path).value() + "1";
  ASSERT_TRUE(WriteFile(state_.project.path, file));
  ui_.answers = {false};
  Run();
  EXPECT_TRUE(state_.project.wizardDisabled);
  EXPECT_EQ(ReadFile(state_.project.path), file);
}

TEST_F(WizardTest, FailedSaveKeepsTheLastStepOpen) {
  // Without the workspace both the save before step 3 and the first Finish fail, which makes the
  // two messages. The third save works, as the folders are back by then.
  std::filesystem::remove_all(folder_);
  steps_.showings = {{1, Choose(kTarget)},
                     {2, Press(WizardResult::Next)},
                     {3, Press(WizardResult::Finish)},
                     {3, [this](Project&) {
                        // MakeProjectPath must not create a workspace that is missing. Once the
                        // workspace itself exists, the second call prepares the path within it.
                        MakeProjectPath(folder_, "new");
                        EXPECT_FALSE(std::filesystem::exists(folder_)) << "an unmounted share";
                        std::filesystem::create_directory(folder_);
                        MakeProjectPath(folder_, "new");
                        return WizardResult::Finish;
                      }}};
  Run();
  EXPECT_THAT(ui_.messages, ElementsAre(HasSubstr("Could not create project file."),
                                        HasSubstr("Could not create project file.")));
  EXPECT_TRUE(state_.project.present);
}

TEST_F(WizardTest, RefusedDeviceEndsTheWizard) {
  // The action answers Next, but no entry for step 2 follows, so the wizard has to stop by itself.
  steps_.showings = {{1, Choose({"Maker", "D2", "tgt_testarea"})}};
  Run();
  EXPECT_THAT(ui_.messages.back(), HasSubstr("Could not find the programming algorithm module"));
  EXPECT_FALSE(state_.project.present);
}

TEST_F(WizardTest, EditionTwoTakesTheDeviceItselfWithoutASecondaryOne) {
  state_.edition = 2;
  Project draft;
  // With an empty second name the device of the target is taken. Below, the second name "D1"
  // becomes the device and "Shown" is kept for display only.
  EXPECT_TRUE(ChangeTarget(draft, {kTarget, "", "ADP"}, state_, drivers_, ui_));
  EXPECT_EQ(draft.target.device, "D1");
  EXPECT_TRUE(ChangeTarget(draft, {{"Maker", "Shown", "tgt_testarea"}, "D1", "ADP"}, state_,
                           drivers_, ui_));
  EXPECT_EQ(draft.target.device, "D1");
  EXPECT_EQ(draft.displayDevice, "Shown");
  EXPECT_EQ(draft.socketAdapter, "ADP");
}

TEST(ProjectName, ValidNames) {
  for (const char* name : {"a", "Board_1-x", "B\u00FCro"}) EXPECT_TRUE(IsValidProjectName(name));
  for (const char* name : {"", "a b", "a.b", "a/b", "a\\b", "a;b", "a\n"}) {
    EXPECT_FALSE(IsValidProjectName(name)) << name;
  }
}

TEST(ProjectImage, ValidPaths) {
  EXPECT_TRUE(IsValidImagePath("/my files/a.qzi"));
  // A space is allowed in a folder but not in the file name. A semicolon is refused in a folder
  // too, and a path that ends in a slash has no file name.
  for (const char* path : {"", "/x/", "/x/a b.qzi", "/x/a\\b.qzi", "/x;y/a.qzi", "/x/\u2603.qzi"}) {
    EXPECT_FALSE(IsValidImagePath(path)) << path;
  }
}

TEST_F(WizardTest, ImageRequirementsFromMemoryAreas) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kTarget, {}, {}}, state_, drivers_, ui_));
  const std::string text = ImageRequirements(project, drivers_);
  EXPECT_THAT(text,
              HasSubstr("FLASH           h00009000-h0000AFFF        h00009000-h0000AFFF\r\n"));
  // The two ranges differ in length: h1000 to h17FF are h800 addresses, h200000 to h200FFF are
  // h1000, twice as many.
  EXPECT_THAT(text,
              HasSubstr("EE              h00001000-h000017FF        h00200000-h00200FFF\r\n"));
}

TEST_F(WizardTest, ChecksumsOfAnImageFile) {
  const auto path = folder_ / "a.qzi";
  ContainerHead head;
  head.magic = ".QZI";
  head.crc32 = 0xABCDEF;
  head.md5[15] = 0x1F;
  const auto bytes = head.ToBytes();
  ASSERT_TRUE(WriteFile(path, std::string(bytes.begin(), bytes.end())));
  const auto sums = ReadImageFileChecksums(path);
  ASSERT_TRUE(sums);
  // Padded with zeros to eight capital digits. The MD5 has two digits for each of its 16 bytes: 15
  // zero bytes give 30 zeros, then comes 1F.
  EXPECT_EQ(sums->crc32, "00ABCDEF");
  EXPECT_EQ(sums->md5, std::string(30, '0') + "1F");
  ASSERT_TRUE(WriteFile(path, "short"));
  EXPECT_FALSE(ReadImageFileChecksums(path));
}

TEST_F(WizardTest, WithoutImageTheCommandsThatNeedOneAreNotOffered) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kTarget, {}, {}}, state_, drivers_, ui_));
  drivers_.ProgCmdSetCheck("PROTECT", true);  // the driver's own lines take a word of the image
  ChooseCommandsByImage(project, drivers_);
  for (const CommandChoice& choice : CommandChoices(project, drivers_)) {
    const bool needsImage = choice.name.starts_with("PROGRAM") ||
                            choice.name.starts_with("VERIFY") || choice.name == "PROTECT";
    EXPECT_EQ(choice.available, !needsImage) << choice.name;
    // The list for the page and the state in the driver must agree, or the script would hold other
    // commands than the user saw.
    EXPECT_EQ(drivers_.ProgCmdGetCheck(choice.name), choice.checked);
    EXPECT_FALSE(needsImage && choice.checked);
  }
}

TEST_F(WizardTest, RangeFaults) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kTarget, {}, {}}, state_, drivers_, ui_));
  // Changes a copy of the second area, so the cases don't affect each other, and checks that a
  // fault is reported for that area.
  const auto check = [&](const std::function<void(AreaSettings&)>& change) {
    std::vector<AreaSettings> settings = {{project.areas[0]}, {project.areas[1]}};
    change(settings[1]);
    const auto fault = FindRangeFault(settings);
    EXPECT_EQ(fault ? fault->area : 1, 1u);
    return fault ? fault->message : "";
  };
  const auto range = [&](AreaStep step, std::uint32_t start, std::uint32_t end) {
    // Captured by value, as the function returned here runs after the parameters are gone.
    return [=](AreaSettings& s) { s.area.Step(step).range = {start, end, 0}; };
  };
  // Both ends belong to the range, so equal addresses mean one address and are valid. EE goes from
  // h1000 to h17FF; the next two cases lie one below and one above it.
  EXPECT_EQ(check(range(AreaStep::Erase, 0x1000, 0x1000)), "");
  EXPECT_EQ(check(range(AreaStep::Erase, 0xFFF, 0x1000)),
            " EE Start Address: Out of device memory range");
  EXPECT_EQ(check(range(AreaStep::Program, 0x1000, 0x1800)),
            " EE End Address: Out of device memory range");
  EXPECT_EQ(check(range(AreaStep::Read, 0x1001, 0x1000)),
            " EE: Start Address must be lower then End Address");
  // Individual sectors are asked for but none is selected.
  EXPECT_NE(check([](AreaSettings& s) { s.individualSectors = true; }), "");
  EXPECT_EQ(check([](AreaSettings& s) { s.area.runs.clear(); }), "") << "without addresses";
  EXPECT_NE(check([](AreaSettings& s) { s.area.Step(AreaStep::Read).fileName = "a b"; }), "");
}

TEST_F(WizardTest, AcceptedSettings) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kTarget, {}, {}}, state_, drivers_, ui_));
  MemoryArea area = project.areas[1];
  // The sectors are dropped here because individual sectors are off, and kept further down where
  // they are on. Verify takes over the range of Program, offset included, as BlankCheck takes over
  // the sectors of Erase.
  area.Step(AreaStep::Erase).sectors = {1};
  area.Step(AreaStep::Program).range = {0x1100, 0x1200, 5};
  area.Step(AreaStep::Read).fileName = "dump.bin";
  const MemoryArea accepted = AcceptSettings({{area, false}}).front();
  EXPECT_THAT(accepted.Step(AreaStep::Erase).sectors, ElementsAre());
  EXPECT_EQ(accepted.Step(AreaStep::Verify).range, (AddressRange{0x1100, 0x1200, 5}));
  EXPECT_FALSE(accepted.Step(AreaStep::Verify).hasCommand);
  EXPECT_EQ(accepted.Step(AreaStep::Read).fileName, "");
  EXPECT_EQ(accepted.name, "EE");
  EXPECT_THAT(AcceptSettings({{area, true}}).front().Step(AreaStep::BlankCheck).sectors,
              ElementsAre(1));
}

}  // namespace
}  // namespace qz
