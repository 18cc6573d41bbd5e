// Runs from the main window on a simulated programmer.
#include <QClipboard>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QScrollBar>
#include <QTabBar>
#include <QTextBlock>
#include <algorithm>

#include "app/core/project/project_file.h"
#include "app/core/run/single_command.h"
#include "app/core/run/site_errors.h"
#include "app/windows/log_window.h"
#include "app/windows/sites_panel.h"
#include "comm/core/link.h"
#include "common/container_head.h"
#include "common/text.h"
#include "tests/app/main_window_fixture.h"
#include "tests/app/scripted_ui.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

namespace fs = std::filesystem;
using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

constexpr CommandId kRun = CommandId::RunProject, kErase = CommandId::Erase,
                    kExit = CommandId::Exit;

// A driver module that holds nothing but its version.
std::string DriverModule(const std::string& version) {
  std::string file(512 + 40, '\0');
  // The span looks into the string's own buffer, so the string must keep its size until the last
  // WriteLe32. Each replace therefore puts in as many characters as it takes out, and the text is
  // joined on afterwards, in a new string.
  const std::span bytes(reinterpret_cast<std::uint8_t*>(file.data()), file.size());
  file.replace(0, 4, ".qzd");
  file.replace(16, version.size(), version);  // in place of the MD5: each has its own
  WriteLe32(bytes, 32, 1);
  file.replace(512, 11, "version.txt");
  WriteLe32(bytes, 512 + 32, 30);
  WriteLe32(bytes, 512 + 36, 552);
  return file + "Version=\"" + version + "\"\r\n";
}

// Pads the head to 512 bytes and appends the data, so 5000 bytes of data give a file of 5512.
// Length and MD5 are taken from the data: a test that cuts the file or changes a byte of the data
// gets an image whose head no longer fits.
std::string Image(const std::string& data) {
  const ContainerHead head{.magic = ".QZI",
                           .length = static_cast<std::uint32_t>(data.size()),
                           .md5 = Md5::Of(AsBytes(data))};
  const auto bytes = head.ToBytes();
  std::string file(bytes.begin(), bytes.end());
  file.resize(512);
  return file + data;
}

// Two folders stand for the two sides: workspace for the PC and card, inside it, for the storage
// of the simulated programmer. Tests start commands in the window and then compare files on both
// sides, the commands that the simulator received and the signs of the sites. Their onWait
// function runs while the window waits for an answer, and dialogs are answered by handlers that
// are queued before the command.
class RunTest : public MainWindowTest {
 protected:
  // The same driver module lies on both sides, so an ordinary run has no reason to offer an
  // update.
  RunTest() {
    fs::create_directories(workspace / "projects");
    fs::create_directories(workspace / "images");
    fs::create_directories(workspace / "Drivers");
    fs::copy(fs::path(QZ_TEST_DRIVERS) / "tgt_testarea.so", workspace);
    fs::copy(fs::path(QZ_TEST_PROJECTS) / "testarea.qzp", project);
    WriteFile(workspace / "images/fw.qzi", Image(std::string(5000, 'x')));
    WriteFile(workspace / "Drivers/tgt_testarea.qzd", DriverModule("01.02.00.00"));
    fs::copy(workspace / "Drivers/tgt_testarea.qzd", card / "drivers");

    store.SetText("Data", "Model", "QZ-PRG04A");
    store.SetText("Data", "Comm Port", "LAN");
    store.SetText("Data", "Comm Settings", simulator.LanSettings());
    // Sites 1 to 4 remain, which gives the site mask 1 + 2 + 4 + 8 = 15, the h0f in the run
    // command.
    for (int site = 5; site <= 8; ++site) {
      store.SetNumber("Data", "SitePresent" + std::to_string(site), 0);
      store.SetNumber("Data", "SiteEnabled" + std::to_string(site), 0);
    }
  }

  std::unique_ptr<ProgrammerLink> MakeLink() override { return std::make_unique<Link>(); }

  void OpenProject() {
    Open();
    EXPECT_TRUE(qz::OpenProject(project, state, drivers, *window));
  }

  // What the programmer was asked, without the questions that belong to a file transfer.
  std::vector<std::string> Commands() const {
    std::vector<std::string> commands;
    for (const std::string& command : simulator.Commands()) {
      if (!command.ends_with("-r md5") && !command.ends_with("-p sn") &&
          !command.starts_with("#time")) {
        commands.push_back(command);
      }
    }
    return commands;
  }

  std::string SignOf(int site) {
    const auto& panel = Find<SitesPanel>("sites");
    const auto signs = panel.findChildren<QLabel*>(QString("sign%1").arg(site));
    return signs.isEmpty() ? "" : signs.first()->accessibleName().toStdString();
  }
  std::vector<std::string> Signs() {
    std::vector<std::string> signs;
    for (int site = 1; site <= kMaxSites; ++site) signs.push_back(SignOf(site));
    return signs;
  }

  std::string Status() { return Find<QLabel>("labelStatus").text().toStdString(); }
  QPlainTextEdit& LogView() { return *window->LogWindow()->findChild<QPlainTextEdit*>("lines"); }

  // Takes the colour of the first piece of text in the first matching line. Without a match the
  // colour is invalid, which a test can use to show that a line is absent.
  QColor LogColorOf(const QString& text) {
    for (QTextBlock block = LogView().document()->begin(); block.isValid(); block = block.next()) {
      if (block.text().contains(text)) {
        return block.begin().fragment().charFormat().foreground().color();
      }
    }
    return {};
  }

  // Members are initialized in the order of their declaration: card and project are built from
  // workspace, and the simulator from card, so this order has to stay.
  const fs::path workspace = PathFromUtf8(folder.path().toStdString());
  const fs::path card = workspace / "card";
  const fs::path project = workspace / "projects/testarea.qzp";
  ProgrammerSimulator simulator{SimulatorOptions{.card = card, .model = 0x10004}};
};

TEST_F(RunTest, SendsAndRunsTheProjectOnItsSites) {
  OpenProject();
  std::vector<std::string> waits;
  // Called again and again during the run, so a status is noted just when it differs from the last
  // one. While the project is running, neither a second run nor closing the window may be
  // possible.
  onWait = [&] {
    if (waits.empty() || waits.back() != Status()) waits.push_back(Status());
    if (Status().starts_with("Running")) {
      EXPECT_EQ(SignOf(1), "Running");
      EXPECT_FALSE(Command(kRun).isEnabled());
      EXPECT_FALSE(window->close());
    }
  };
  // The delay keeps the programmer busy long enough for the wait function to see the running
  // state. The key press returns when the run is over, so the results can be checked right after
  // it.
  simulator.AddFault("delay=100 #exec");
  QTest::keyClick(window.get(), Qt::Key_F5);

  // The order matters: the driver module is compared before anything is sent, and the project and
  // its image are on the card before the run command names the project.
  EXPECT_THAT(Commands(),
              ElementsAre("#status -o ping", "#sys -o get -p user",
                          "#fs -o get -f \\drivers\\tgt_testarea.qzd -p info -r crc32",
                          "#sys -o get -p ver -v drivers",
                          "#fs -o send -f \\projects\\testarea.qzp -p ymodem", "#status -o ping",
                          "#fs -o send -f \\images\\fw.qzi -p ymodem", "#status -o ping",
                          "#exec -o prj -f \\projects\\testarea.qzp -s h0f"));
  EXPECT_EQ(ReadFile(card / "projects/testarea.qzp"), ReadFile(project));
  EXPECT_EQ(ReadFile(card / "images/fw.qzi"), ReadFile(workspace / "images/fw.qzi"));
  EXPECT_THAT(Signs(), ElementsAre("Passed", "Passed", "Passed", "Passed", "Not available",
                                   "Not available", "Not available", "Not available"));
  EXPECT_EQ(Find<QLabel>("valueSuccess").text(), "4        (100%)");
  EXPECT_EQ(waits.back(), "Running Project...");
  EXPECT_THAT(Status(), StartsWith("Project execution time: 0."));
  EXPECT_TRUE(Command(kRun).isEnabled());

  EXPECT_EQ(LogColorOf("START PROGRAMMING:"), QColor(0, 0, 128));
  EXPECT_EQ(LogColorOf("SITE #4: PASS"), QColor(0, 128, 0));
  EXPECT_EQ(LogColorOf("CloseCommunication()"), QColor(128, 128, 128));
  EXPECT_TRUE(LogColorOf("SITE #5").isValid() == false);

  // The programmer has the project now. An edited one it gets again, and so does another card.
  simulator.ClearCommands();
  Command(kRun).trigger();
  EXPECT_THAT(Commands(), Not(Contains(StartsWith("#fs -o send -f \\projects"))));
  WriteFile(card / "projects/testarea.qzp", "#load -l old.qzd");
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "projects/testarea.qzp"), ReadFile(project));
  const std::string edited = *ReadFile(project) + "\r\n// edited";
  WriteFile(project, edited);
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "projects/testarea.qzp"), edited);
}

TEST_F(RunTest, ShowsWhatFailedOnASite) {
  store.SetNumber("Data", "RunPrj_EnableLogFile", 1);
  OpenProject();
  simulator.AddFault("error=2 h40000012 17 \"No answer\"");
  Command(kRun).trigger();
  EXPECT_EQ(SignOf(1), "Passed");
  EXPECT_EQ(SignOf(2), "Failed");
  EXPECT_EQ(Find<QLabel>("valueFailure").text(), "1        (25%)");
  EXPECT_EQ(LogColorOf("SITE #2: FAIL"), QColor(96, 0, 0));
  const std::string runs = ReadFile(workspace / "dbglog.txt").value_or("");
  EXPECT_THAT(runs, HasSubstr(",N1    ,0."));
  EXPECT_THAT(runs, HasSubstr("SITE1:OK\r\nSITE2:ERR,h40000012 17 \"No answer\"\r\nSITE3:OK\r\n"));

  AnswerDialogs({[](QWidget& dialog) {
    EXPECT_EQ(dialog.windowTitle(), "Site Error Information");
    EXPECT_EQ(dialog.findChild<QTabBar*>()->count(), 1);
    Press(dialog, "Copy to Clipboard");
    const std::string text = QApplication::clipboard()->text().toStdString();
    EXPECT_THAT(
        text, StartsWith("Project line 17 generated the following errors on site 2:\n\n"
                         "No answer\n\nExtended error information:\n\nh40000012 17 \"No answer\""));
    EXPECT_THAT(text, AllOf(HasSubstr("tgt_testarea, 01.02.00.00"), Not(HasSubstr("(C)"))));
    Press(dialog, "OK");
  }});
  Click(Find<QPushButton>("info2"));
}

// One row of the table: name chooses what the test spoils before the run and becomes part of the
// test's name, faults go to the simulator, and message is a part of the text that the user must
// see.
struct FailedRun {
  const char* name;
  std::vector<const char*> faults;
  const char* message;
  const char* sign = "Ready";  // of the sites
};

class FailedRunTest : public RunTest, public testing::WithParamInterface<FailedRun> {};

TEST_P(FailedRunTest, TellsWhyAndLeavesNothingBehind) {
  OpenProject();
  // Leaves passed signs and a total of 4 from four sites. The failed run has to clear the signs
  // and must not add to the total, so old results can't pass for new ones.
  Command(kRun).trigger();  // a good one before
  ASSERT_EQ(SignOf(1), "Passed");
  simulator.ClearCommands();
  state.uploadPending = true;
  const std::string name = GetParam().name;
  if (name == "link") state.settings.commSettings = "127.0.0.1:1";
  if (name == "module") fs::remove(card / "drivers/tgt_testarea.qzd");
  if (name == "sites") std::ranges::for_each(state.sites, [](Site& s) { s.enabled = false; });
  if (name == "gone") fs::remove(project);
  if (name == "upload") WriteFile(project, *ReadFile(project) + "\r\n");
  if (name == "blank") fs::copy(project, state.project.path = workspace / "projects/a b.qzp");
  if (name == "long")
    fs::copy(project,
             state.project.path = workspace / "projects" / (std::string(41, 'n') + ".qzp"));
  if (name == "image") fs::remove(workspace / "images/fw.qzi");
  for (const char* fault : GetParam().faults) simulator.AddFault(fault);

  std::string message;
  // A missing image is a question, which is answered with No here to stop the run; the other
  // failures are messages that are closed with OK.
  AnswerDialogs({Message(message, name == "image" ? "No" : "OK")});
  Command(kRun).trigger();
  EXPECT_THAT(message, HasSubstr(GetParam().message));
  EXPECT_THAT(Signs(), Not(Contains("Passed")));
  EXPECT_EQ(SignOf(1), GetParam().sign);
  EXPECT_TRUE(Command(kRun).isEnabled());
  EXPECT_FALSE(Find<QLabel>("labelStatus").isVisible());
  EXPECT_EQ(state.statistics.total, 4);
  EXPECT_FALSE(comm.Execute("#status -o ping"));  // the link is closed
}

// A row whose name has no branch in the test above, such as ping or clock, relies on its faults
// alone. Two rows expect another sign than Ready: with no site enabled it is Disabled, and a lost
// answer to the run command leaves Failed.
INSTANTIATE_TEST_SUITE_P(
    Run, FailedRunTest,
    testing::Values(
        FailedRun{"sites", {}, "No programming site is enabled.", "Disabled"},
        FailedRun{"gone", {}, "Could not find Quazel! project file"},
        FailedRun{"blank", {}, "can't take a project file with a blank in its name"},
        FailedRun{"long", {}, "The name of the project file is too long for the programmer."},
        FailedRun{"link", {}, "Could not connect with the instrument."},
        FailedRun{"ping", {"fail #status -o ping"}, "Could not communicate with the instrument."},
        FailedRun{"clock", {"fail #time"}, "Could not set the date/time of the instrument."},
        FailedRun{"user", {"fail -p user"}, "Could not communicate with the instrument."},
        FailedRun{"module", {}, "Could not find the \\drivers\\tgt_testarea.qzd programming"},
        FailedRun{"upload", {"fail #fs -o send"}, "Could not upload the project file."},
        FailedRun{"image", {}, "Could not find Quazel! Image file"},
        FailedRun{"lost", {"drop #exec"}, "Could not execute the project.", "Failed"}),
    [](const auto& test) { return std::string(test.param.name); });

TEST_F(RunTest, AnEndedWaitLeavesTheResultOpenAndEndsTheLoop) {
  store.SetNumber("Data", "RunPrj_NTimes", 3);
  OpenProject();
  simulator.AddFault("silent #exec");
  // Clearing waitOn ends the wait, here as soon as the run command is under way and stays
  // unanswered.
  onWait = [&] { waitOn = !Status().starts_with("Running"); };
  std::string question;
  AnswerDialogs({Message(question, "Yes")});
  Command(kRun).trigger();
  // Three cycles were asked for, but after an unknown result no second one may start, since
  // nothing tells whether the first has ended. No result is counted either.
  EXPECT_THAT(Commands(), Contains(StartsWith("#exec")).Times(1));
  EXPECT_THAT(Signs(), Contains("Result unknown").Times(4));
  EXPECT_THAT(Status(), StartsWith("The result is unknown"));
  EXPECT_EQ(state.statistics.total, 0);
  EXPECT_TRUE(Command(kRun).isEnabled());
  EXPECT_TRUE(Find<QPushButton>("info1").isEnabled());
  Show(*window, "run_unknown");
}

TEST_F(RunTest, SendsTheTextWhoseImageItSends) {
  OpenProject();
  const auto text = ReadFile(project);
  // The user question comes before the project is sent, so the file changes between being read and
  // being sent. The card must get the text that was read, as the image was chosen by it.
  simulator.AddFault("delay=100 -p user");
  onWait = [&] { WriteFile(project, "#load -l other.qzd"); };  // another program saves it
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(project), "#load -l other.qzd");
  EXPECT_EQ(ReadFile(card / "projects/testarea.qzp"), text);
}

// The project as somebody else saves it with another voltage.
std::string WithVoltage(std::string file, const std::string& voltage) {
  // Both texts must be there. The 7 is the length of -v 3300. The old checksum line is cut off
  // before the new sum is worked out, because the sum covers just the text in front of that line.
  file.replace(file.find("-v 3300"), 7, "-v " + voltage);
  file.resize(file.find("/! -W CHK: "));
  return file + "/! -W CHK: " + std::to_string(ProjectChecksum(file));
}

TEST_F(RunTest, ShowsTheProjectThatItRuns) {
  OpenProject();
  std::string text = WithVoltage(*ReadFile(project), "5000");
  WriteFile(project, text);
  simulator.AddFault("delay=100 #exec");
  // The reload has to be done by the time the programmer runs: both the project shown and the
  // driver's settings carry the new voltage.
  onWait = [&] {
    EXPECT_THAT(state.project.lines, Contains("#conf -o set -p vddio -v 5000"));
    EXPECT_EQ(drivers.ConfGetValue("vddio"), "5000");
  };
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "projects/testarea.qzp"), text);
  EXPECT_EQ(SignOf(1), "Passed");

  // A run doesn't stop for the wizard's question about edited files.
  onWait = [] {};
  // This time the checksum line is left as it was, so the file no longer fits it. A run takes the
  // new voltage without asking; opening the wizard asks.
  text.replace(text.find("-v 5000"), 7, "-v 1800");
  WriteFile(project, text);
  Command(kErase).trigger();
  EXPECT_EQ(drivers.ConfGetValue("vddio"), "1800");
  EXPECT_EQ(SignOf(1), "Passed");
  std::string question;
  AnswerDialogs({Message(question, "No")});
  Command(CommandId::EditProject).trigger();
  EXPECT_THAT(question, HasSubstr("edited outside"));
}

TEST_F(RunTest, AnotherWorkspaceLeavesTheImageWhereItLies) {
  OpenProject();
  TestFolder other;
  fs::create_directory(other / "images");
  WriteFile(other / "images/fw.qzi", Image("another product"));
  // The project was opened with the first workspace. Its file is then rewritten, so the run loads
  // it again, and must still take the image from the folder where it was found at opening. Opening
  // the project anew looks in the new workspace.
  state.settings.workspace = PathToUtf8(other.Path());
  WriteFile(project, WithVoltage(*ReadFile(project), "5000"));
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "images/fw.qzi"), ReadFile(workspace / "images/fw.qzi"));
  EXPECT_TRUE(qz::OpenProject(project, state, drivers, *window));
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "images/fw.qzi"), Image("another product"));
}

TEST_F(RunTest, WhatNoMessageTellsIsInTheLog) {
  store.SetNumber("Data", "RunPrj_HaltOnError", 0);
  OpenProject();
  fs::remove(workspace / "images/fw.qzi");
  // No dialog answer is queued: with halting on errors off, the missing image must not stop the
  // run and is told in the log alone.
  Command(kRun).trigger();
  EXPECT_EQ(SignOf(1), "Passed");
  EXPECT_EQ(LogColorOf("Could not find Quazel! Image file"), QColor(96, 0, 0));
  simulator.AddFault("drop #exec");
  Command(kRun).trigger();
  EXPECT_EQ(LogColorOf("Could not execute the project."), QColor(96, 0, 0));
}

TEST_F(RunTest, RunsNoImageThatIsStillBeingCopied) {
  OpenProject();
  const fs::path image = workspace / "images/fw.qzi";
  const std::string whole = Image(std::string(200'000, 'y'));
  std::string damaged = whole;
  damaged.back() = 'x';
  // Three states of a copy: nothing yet, a file of 200,512 bytes cut at 100,000, and one of full
  // length whose last byte differs, which the length can't show but the MD5 can.
  for (const std::string& part : {std::string(), whole.substr(0, 100'000), damaged}) {
    WriteFile(image, part);
    std::string message;
    AnswerDialogs({Message(message)});
    Command(kRun).trigger();
    EXPECT_THAT(message, HasSubstr("damaged or still being copied"));
  }
  EXPECT_FALSE(fs::exists(card / "images/fw.qzi"));

  // One that is replaced while it's sent.
  WriteFile(image, whole);
  std::string message;
  AnswerDialogs({Message(message)});
  simulator.AddFault("delay=100 -p sn");
  // Waits until the card has the file, so the transfer is past its start, and then replaces the
  // source. What was sent no longer matches the workspace, so the run must stop; the next one
  // sends the new image.
  onWait = [&] {
    if (fs::exists(card / "images/fw.qzi")) WriteFile(image, Image("new"));
  };
  Command(kRun).trigger();
  EXPECT_THAT(message, HasSubstr("damaged or still being copied"));
  EXPECT_THAT(Commands(), Not(Contains(StartsWith("#exec"))));
  onWait = [] {};
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "images/fw.qzi"), Image("new"));
  EXPECT_EQ(SignOf(1), "Passed");
}

TEST_F(RunTest, ReadingTheImageCanBeEnded) {
  OpenProject();
  onWait = [&] { waitOn = !Status().starts_with("Uploading Image"); };
  Command(kRun).trigger();
  EXPECT_THAT(simulator.Commands(), Not(Contains(HasSubstr("\\images"))));
  EXPECT_EQ(SignOf(1), "Ready");
  EXPECT_TRUE(Command(kRun).isEnabled());
}

// A recipe from somebody else can name any file of the user.
TEST_F(RunTest, AsksBeforeAForeignFileIsSent) {
  TestFolder elsewhere;
  const fs::path secret = elsewhere / "id_key";
  std::string text = *ReadFile(project);
  // The whole path goes first: its 15 characters contain the bare name, and the next loop would
  // otherwise turn it into a path below images. Each loop ends because the new text doesn't
  // contain what it searches for.
  for (std::size_t at; (at = text.find(".\\images\\fw.qzi")) != text.npos;)
    text.replace(at, 15, PathToUtf8(secret));
  for (std::size_t at; (at = text.find("fw.qzi")) != text.npos;) text.replace(at, 6, "id_key");
  WriteFile(project, text);
  WriteFile(secret, "secret");
  std::string question;
  AnswerDialogs({Message(question, "Yes")});
  OpenProject();
  ASSERT_EQ(state.project.imagePath, PathToUtf8(secret));

  // Return presses the default button, which has to be the one that refuses: the file isn't sent
  // and nothing runs.
  AnswerDialogs({[&](QWidget& dialog) {
    question = qobject_cast<QMessageBox*>(&dialog)->text().toStdString();
    QTest::keyClick(&dialog, Qt::Key_Return);
  }});
  Command(kRun).trigger();
  EXPECT_THAT(question, HasSubstr("is no image file"));
  EXPECT_FALSE(fs::exists(card / "images/id_key"));
  EXPECT_THAT(Commands(), Not(Contains(StartsWith("#exec"))));
  // Two answers serve four runs. The third and fourth name files that were allowed before, so they
  // must run without a question, though the card no longer holds them.
  AnswerDialogs({Message(question, "Yes"), Message(question, "Yes")});
  for (const char* const name : {"id_key", "other", "id_key", "other"}) {  // asks once for each
    const fs::path foreign = elsewhere / name;
    WriteFile(foreign, "secret");
    std::string other = text;
    // Stepping on by 5 takes the search past the name just put in. For id_key, replaced by itself,
    // it would otherwise find the same place for ever; 5 is also the length of the shorter name,
    // other, so nothing after it is skipped.
    for (std::size_t at = 0; (at = other.find("id_key", at)) != text.npos; at += 5)
      other.replace(at, 6, name);
    WriteFile(project, other);
    Command(kRun).trigger();
    EXPECT_EQ(ReadFile(card / "images" / name), "secret");
    fs::remove(card / "images" / name);
  }

  // With the permissions gone, a foreign file that has a proper image head still runs unasked.
  state.allowedFiles.clear();
  WriteFile(project, text);
  WriteFile(secret, Image("x"));
  Command(kRun).trigger();
  EXPECT_EQ(SignOf(1), "Passed");
}

TEST_F(RunTest, ShowsAnErrorOfTheWholeProject) {
  OpenProject();
  // Site 0 stands for the project as a whole: there are no tabs to choose a site from, and the
  // four sites fail together.
  simulator.AddFault("error=0 h40000007 3 \"Unknown command\"");
  std::string title, text;
  AnswerDialogs({[&](QWidget& dialog) {
    title = dialog.windowTitle().toStdString();
    text = dialog.findChild<QPlainTextEdit*>()->toPlainText().toStdString();
    EXPECT_FALSE(dialog.findChild<QTabBar*>()->isVisible());
    Press(dialog, "OK");
  }});
  Command(kRun).trigger();
  EXPECT_EQ(title, "Project Execution Error");
  EXPECT_THAT(text,
              StartsWith("Project line 3 generated the following errors:\n\nUnknown command"));
  EXPECT_EQ(SignOf(4), "Failed");
  EXPECT_EQ(state.statistics.failed, 4);
}

TEST_F(RunTest, AFailedRunWithoutAnyErrorTextDoesNotPass) {
  OpenProject();
  // The simulator reports a failure but has no text for it, so no site may be taken as passed, not
  // even site 1, which the fault doesn't name.
  simulator.AddFault("error=2");
  Command(kRun).trigger();
  EXPECT_THAT(Signs(), Not(Contains("Passed")));
  EXPECT_EQ(state.sites[0].error, "Could not retrieve error information.");
}

TEST_F(MainWindowTest, ASiteWithABlankErrorTextDoesNotPass) {
  state.project.path = state.folders.program / "a.qzp";
  ASSERT_TRUE(WriteFile(state.project.path, "#load -l a.qzd"));
  for (std::size_t site : {0, 1}) state.sites[site].present = state.sites[site].enabled = true;
  // The replies are written by hand here, and the test calls RunProject itself. The mask h03 is 1
  // + 2, sites 1 and 2. The run reports an error, and the question about site 2 returns blanks;
  // that must count as a missing text, not as no error.
  programmer.replies["#exec -o prj -f \\projects\\a.qzp -s h03"] = {"h20000000", '!'};
  programmer.replies["#status -o get -p err -l 3 -v 2"] = {" \n", '>'};
  ScriptedUi ui;
  RunProject({state, {}, drivers, comm, log, ui});
  EXPECT_EQ(state.sites[0].status, RunStatus::Passed);
  EXPECT_EQ(state.sites[1].status, RunStatus::Failed);
  EXPECT_EQ(state.sites[1].error, "Could not retrieve error information.");
}

TEST_F(RunTest, AnUnansweredErrorQuestionFailsOnlyItsSite) {
  OpenProject();
  simulator.AddFault("error=3 h40000001 1 \"x\"");
  // In the first row just the question about site 2 stays unanswered: site 2 fails for that, site
  // 3 for its reported error, and the four questions show that the run went on to the others. In
  // the second row no question is answered; the run gives up after two and fails the four sites.
  const struct {
    const char* fault;
    std::vector<std::string> signs;
    int questions;
  } cases[] = {{"drop -p err -l 3 -v 2", {"Passed", "Failed", "Failed", "Passed"}, 4},
               {"drop -p err", {"Failed", "Failed", "Failed", "Failed"}, 2}};
  for (const auto& row : cases) {
    simulator.AddFault(row.fault);
    simulator.ClearCommands();
    std::string message;
    AnswerDialogs({Message(message)});
    Command(kRun).trigger();
    EXPECT_EQ(message, "Could not retrieve error information.");
    auto signs = Signs();
    signs.resize(4);
    EXPECT_EQ(signs, row.signs);
    EXPECT_THAT(Commands(), Contains(HasSubstr("-p err")).Times(row.questions));
    EXPECT_TRUE(Command(kRun).isEnabled());
  }
}

TEST_F(RunTest, ErasesAlone) {
  OpenProject();
  const auto before = ReadFile(project);
  QTest::keyClick(window.get(), Qt::Key_F7);
  std::vector<std::string> words;
  const std::string sent = ReadFile(card / "projects/projgen_temp.qzp").value_or("");
  // The command word is the fifth token: #prog, -o, cmd, -c, word. Lines that were commented out
  // begin with slashes and drop out, and a word that repeats the last one is noted once, so
  // several erase lines count as one step.
  for (const std::string_view line : Split(sent, '\n')) {
    if (!line.starts_with("#prog -o cmd -c ")) continue;
    const std::string word(Tokens(line, " \r")[4]);
    if (words.empty() || words.back() != word) words.push_back(word);
  }
  EXPECT_THAT(words,
              ElementsAre("pps", "connect", "erase", "disconnect", "pps", "disconnect", "pps"));
  // The single command runs from a temporary project on the card, so the user's file stays as it
  // was and the whole project still counts as not sent.
  EXPECT_EQ(ReadFile(project), before);
  EXPECT_EQ(SignOf(1), "Passed");
  EXPECT_TRUE(state.uploadPending);
  EXPECT_FALSE(fs::exists(card / "projects/testarea.qzp"));

  // An operator can't send a project: the one above would run again.
  simulator.ClearCommands();
  ASSERT_TRUE(comm.Open(state.settings));
  ASSERT_TRUE(comm.Execute("#sys -o set -p protection --password a --enable yes"));
  comm.Close();
  std::string message;
  AnswerDialogs({Message(message)});
  Command(kErase).trigger();
  EXPECT_THAT(message, HasSubstr("operator mode"));
  EXPECT_THAT(Commands(), Not(Contains(StartsWith("#exec"))));

  // A whole project runs as the programmer has it, but no other one in its place.
  const fs::path copy = card / "projects/testarea.qzp";
  WriteFile(copy, "#load -l old.qzd");
  store.SetNumber("Data", "RunPrj_NTimes", 3);
  std::string question;
  AnswerDialogs({Message(question, "Yes"), Message(message)});  // told once, not in each cycle
  Command(kRun).trigger();
  store.SetNumber("Data", "RunPrj_NTimes", 1);
  EXPECT_THAT(message, HasSubstr("another version of the project testarea.qzp"));
  EXPECT_THAT(Commands(), Not(Contains(StartsWith("#exec"))));
  EXPECT_EQ(SignOf(1), "Ready");
  fs::copy(project, copy, fs::copy_options::overwrite_existing);
  // A part is left of a transfer during which the programmer was switched off.
  const std::string image = Image(std::string(5000, 'y'));
  WriteFile(workspace / "images/fw.qzi", image);
  // An older image, and the first 2000 bytes of the right one, whose head already states the full
  // length and MD5. So a fitting head alone doesn't show that the card has the image.
  for (const std::string& other : {Image("old"), image.substr(0, 2000)}) {
    WriteFile(card / "images/fw.qzi", other);
    message.clear();
    AnswerDialogs({Message(message)});
    Command(kRun).trigger();
    EXPECT_THAT(message, HasSubstr("another version of the image fw.qzi"));
    EXPECT_THAT(Commands(), Not(Contains(StartsWith("#exec"))));
  }
  fs::remove(workspace / "images/fw.qzi");  // the PC needs none
  Command(kRun).trigger();
  EXPECT_THAT(Commands(),
              AllOf(Contains(StartsWith("#exec")), Not(Contains(StartsWith("#fs -o s")))));
  EXPECT_EQ(SignOf(1), "Passed");
  EXPECT_TRUE(state.uploadPending);
}

TEST_F(RunTest, ACommandThatTheFileLostLeavesNoOldResult) {
  OpenProject();
  Command(kRun).trigger();
  ASSERT_EQ(SignOf(1), "Passed");
  WriteFile(project, "#load -l tgt_testarea.qzd");
  std::string message;
  AnswerDialogs({[&](QWidget& dialog) {
    EXPECT_EQ(SignOf(1), "Ready");
    Message(message)(dialog);
  }});
  Command(kErase).trigger();
  EXPECT_THAT(message, HasSubstr("no such command any more"));
}

TEST_F(RunTest, AnEditedProjectRunsWithItsOwnImage) {
  OpenProject();
  Command(kRun).trigger();
  fs::remove(card / "images/fw.qzi");
  const fs::path other = workspace / "projects/other.qzp";
  std::string text = *ReadFile(project);
  for (std::size_t at; (at = text.find("fw.qzi")) != text.npos;) text.replace(at, 6, "xx.qzi");
  WriteFile(other, text);
  WriteFile(workspace / "images/xx.qzi", ".qzi other");
  std::string question;
  AnswerDialogs({Message(question, "No")});
  EXPECT_TRUE(qz::OpenProject(other, state, drivers, *window));
  EXPECT_THAT(question, HasSubstr("edited outside"));
  EXPECT_FALSE(Command(CommandId::EditProject).isEnabled());
  EXPECT_EQ(SignOf(1), "Ready");  // it passed with the other project
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "images/xx.qzi"), ".qzi other");
  EXPECT_FALSE(fs::exists(card / "images/fw.qzi"));
}

TEST_F(RunTest, SendsAnImageAgainWhoseTransferBroke) {
  OpenProject();
  simulator.AddFault("fail@1 #fs -o send -f \\images");
  std::string message;
  AnswerDialogs({Message(message)});
  Command(kRun).trigger();
  EXPECT_EQ(message, "Could not upload the image file.");
  // The programmer kept the beginning, with the check sums of the whole image.
  WriteFile(card / "images/fw.qzi", ReadFile(workspace / "images/fw.qzi")->substr(0, 600));
  // The 600 bytes are the head of 512 and 88 bytes of data. The next run can't go by the head and
  // has to send the whole image again.
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "images/fw.qzi"), ReadFile(workspace / "images/fw.qzi"));
}

TEST_F(RunTest, OffersANewerDriverModuleOnce) {
  OpenProject();
  WriteFile(workspace / "Drivers/tgt_testarea.qzd", DriverModule("01.03.00.00"));
  std::string question;
  AnswerDialogs({Message(question, "No")});
  Command(kRun).trigger();
  EXPECT_EQ(question,
            "The \\drivers\\tgt_testarea.qzd programming algorithm module  (V.1020000) inside the "
            "instrument is not updated. Do you want to updated to V.1030000 ?");
  Command(kRun).trigger();  // isn't asked again
  EXPECT_EQ(ReadFile(card / "drivers/tgt_testarea.qzd"), DriverModule("01.02.00.00"));

  state.declinedModule.clear();
  AnswerDialogs({Message(question, "Yes")});
  Command(kRun).trigger();
  EXPECT_EQ(ReadFile(card / "drivers/tgt_testarea.qzd"), DriverModule("01.03.00.00"));

  // The same version, but not all of it.
  const std::string rest = "the rest";
  // Eight bytes more under the same version: the comparison must look further than the version, or
  // a module that was cut short would stay on the card.
  WriteFile(workspace / "Drivers/tgt_testarea.qzd", DriverModule("01.03.00.00") + rest);
  question.clear();
  AnswerDialogs({Message(question, "Yes")});
  Command(kRun).trigger();
  EXPECT_THAT(question, HasSubstr("is not updated"));
  EXPECT_EQ(ReadFile(card / "drivers/tgt_testarea.qzd"), DriverModule("01.03.00.00") + rest);
  Command(kRun).trigger();  // isn't asked again
  EXPECT_EQ(SignOf(1), "Passed");
}

TEST_F(RunTest, AFailingSiteEndsTheLoopWhenItIsLogged) {
  store.SetNumber("Data", "RunPrj_NTimes", 3);
  OpenProject();
  simulator.AddFault("error=1 h40000001 1 \"x\"");
  std::string question;
  AnswerDialogs({Message(question, "No")});
  Command(kRun).trigger();
  EXPECT_THAT(question, HasSubstr("in loop mode for 3 times"));
  EXPECT_THAT(Commands(), IsEmpty());
  AnswerDialogs({Message(question, "Yes")});
  Command(kErase).trigger();
  // Three cycles on four sites give 12: without a log file, the failure of site 1 doesn't end the
  // loop.
  EXPECT_EQ(state.statistics.total, 12);

  store.SetNumber("Data", "RunPrj_EnableLogFile", 1);
  fs::create_directory(workspace / "dbglog.txt");  // it can't be written
  AnswerDialogs({Message(question, "Yes")});
  Command(kRun).trigger();
  // With logging on, the loop ends after its first cycle: 12 + 4 = 16. That the log can't be
  // written, as a folder has its name, makes no difference.
  EXPECT_EQ(state.statistics.total, 16);
}

TEST_F(RunTest, LogWindowAndItsSettings) {
  Open();
  QAction& show = Command(CommandId::LogWindow);
  ASSERT_TRUE(window->LogWindow());
  EXPECT_TRUE(show.isChecked());
  log.OperatorCommand("Hello");
  EXPECT_THAT(LogView().toPlainText().toStdString(), HasSubstr(";Hello"));
  const QScrollBar& bar = *LogView().verticalScrollBar();
  // Fifteen widths, 300 to 398, and lines of 0 to 12 words make the text wrap in many ways; the
  // view has to end at the bottom each time.
  for (int width = 300; width < 400; width += 7) {  // lines that wrap anew stay in view
    Command(CommandId::ClearLog).trigger();
    EXPECT_TRUE(LogView().toPlainText().isEmpty());
    window->LogWindow()->resize(width, 300);
    for (int i = 0; i < 40; ++i) {
      log.OperatorCommand("Hello", QString("word ").repeated(i * 7 % 13).toStdString());
      QApplication::processEvents();
    }
    EXPECT_EQ(bar.value(), bar.maximum()) << width;
  }
  // If nothing had to scroll, value and maximum would both be 0 and the checks above would prove
  // nothing.
  EXPECT_GT(bar.maximum(), 0);
  Command(CommandId::ClearLog).trigger();

  window->LogWindow()->setGeometry(30, 40, 500, 300);
  window->LogWindow()->close();
  QApplication::processEvents();
  EXPECT_FALSE(window->LogWindow());
  EXPECT_FALSE(show.isChecked());
  EXPECT_FALSE(state.settings.logShowWindow);
  show.trigger();
  EXPECT_EQ(window->LogWindow()->geometry(), QRect(30, 40, 500, 300));

  AnswerDialogs({[&](QWidget& dialog) {
    Click(*dialog.findChild<QAbstractButton*>("fileEnabled"));
    Click(*dialog.findChild<QAbstractButton*>("serialCommands"));
    auto& name = *dialog.findChild<QLineEdit*>("fileName");
    name.setText("projects/testarea.qzp");  // "Clear" would delete it
    // A free user is asked about the name and says No, while a restricted one just gets a message
    // to confirm. Either way the dialog stays open, so the name can be corrected.
    for (const bool restricted : {false, true}) {
      state.access.restricted = restricted;
      std::string message;
      AnswerDialogs({Message(message, restricted ? "OK" : "No")});
      Press(dialog, "OK");
      EXPECT_THAT(message, HasSubstr("no log"));
      EXPECT_TRUE(dialog.isVisible());
    }
    state.access.restricted = false;
    name.setText("new.txt");
    Press(dialog, "OK");
  }});
  Command(CommandId::LogSettings).trigger();
  EXPECT_EQ(store.Text("Data", "Log_FileName"), "new.txt");
  EXPECT_EQ(store.Number("Data", "Log_FileEnabled", 0), 1);
  EXPECT_EQ(store.Number("Data", "Log_InfoSerialCmds", 1), 0);
  log.OperatorCommand("Hello");
  EXPECT_TRUE(fs::exists(workspace / "new.txt"));
  // Clear works on the log file in use, although the name field has been emptied, and the file is
  // gone even though the dialog is then cancelled.
  AnswerDialogs({[&](QWidget& dialog) {
    dialog.findChild<QLineEdit*>("fileName")->setText("");
    Press(dialog, "Clear");
    Press(dialog, "Cancel");
  }});
  Command(CommandId::LogSettings).trigger();
  EXPECT_FALSE(fs::exists(workspace / "new.txt"));

  window->close();
  EXPECT_EQ(store.Number("Data", "Log_WindowLeft", 0), 30);
  EXPECT_EQ(store.Number("Data", "Log_ShowWindow", 0), 1);
}

struct Edition {
  int code;
  const char *model, *channel, *product;
};

class EditionTest : public RunTest, public testing::WithParamInterface<Edition> {};

// By its action, as menu, toolbar and key start it.
TEST_P(EditionTest, EveryCommandWorks) {
  const auto& [code, model, channel, product] = GetParam();
  state.edition = code;
  store.SetText("Data", "Model", model);
  store.SetText("Data", "Comm Port", channel);
  if (channel == std::string("COM"))
    store.SetText("Data", "Comm Settings", simulator.SerialSettings());
  OpenProject();
  const auto named = [name = product](const char* title) { return name + std::string(title); };
  // Commands that are absent here must open no window, as an empty text is expected for them.
  const std::map<CommandId, std::string> windows = {
      {CommandId::NewProject, "New Project Name"},
      {CommandId::OpenProject,
       code == 0 || code == 2 ? "Select a Quazel! Project file" : "Select a Project file"},
      {CommandId::HardwareModel, "Model Selection"},
      {CommandId::HardwareSettings, " " + named(" Hardware Settings")},
      {CommandId::MiscSettings, "Miscellaneous Settings"},
      {CommandId::EditProject, "Project Creation Wizard, Step 1/3"},
      {CommandId::MemoryMap, "Memory Map Analysis"},
      {CommandId::Connections, model + std::string(" ISP Connections for Maker D1 [tgt_testarea]")},
      {CommandId::Terminal, named(" Terminal")},
      {CommandId::FileManager, named(" File Manager")},
      {CommandId::VolatileMemory, named(" Volatile Memory")},
      {CommandId::LogSettings, "Log Settings"},
      {CommandId::StressTest, "Intensive ExecutionTests"},
      {CommandId::ProtectedMode, "Protected Mode Settings"},
      {CommandId::AccessMode, "UI Access Mode Settings "},
      {CommandId::UsersManual, "Error"},  // no manual is there
      {CommandId::ProgrammersManual, "Error"},
      {CommandId::About, "About " + std::string(product)},
      {CommandId::Ping, "Ping the instrument"}};

  std::string opened;
  QTimer closer;
  // Modal dialogs run an event loop of their own, in which this timer still fires: it notes the
  // title and closes the dialog, so trigger can return. Titles are strung together, so a second
  // dialog would spoil the comparison.
  QObject::connect(&closer, &QTimer::timeout, [&] {
    if (QWidget* const dialog = QApplication::activeModalWidget()) {
      opened += dialog->windowTitle().toStdString();
      dialog->close();
    }
  });
  closer.start(5);
  for (const qz::Command& command : CommandTable()) {
    // Exit would close the window in the middle of the table, so it's tested last.
    if (command.id == CommandId::Separator || command.id == kExit) continue;
    SCOPED_TRACE(command.text);
    opened.clear();
    EXPECT_TRUE(Command(command.id).isEnabled());
    Command(command.id).trigger();
    const auto expected = windows.find(command.id);
    EXPECT_EQ(opened, expected == windows.end() ? "" : expected->second);
  }
  // The whole project and its six steps, on four sites each.
  EXPECT_EQ(std::ranges::count_if(Commands(), [](auto& c) { return c.starts_with("#exec"); }), 7);
  Command(kExit).trigger();
  EXPECT_FALSE(window->isVisible());
}

INSTANTIATE_TEST_SUITE_P(Editions, EditionTest,
                         testing::Values(Edition{0, "QZ-PRG04A", "LAN", "Quazel!"},
                                         Edition{1, "VXC_GP_04", "LAN", "Vextor"},
                                         Edition{2, "BRIXA04", "COM", "Quazel!"},
                                         Edition{3, "BRIXA04", "COM", "Brixa"}),
                         [](const auto& test) { return std::to_string(test.param.code); });

TEST(SingleCommand, KeepsOnlyItsLines) {
  // Lines that belong to other steps are turned into comments, not removed, so the project lines
  // keep their numbers. A leading blank is kept behind the slashes, and a line that is a comment
  // already isn't marked twice.
  EXPECT_EQ(KeepSingleCommand("#load -l a\r\n#prog -o cmd -c pps -v on\r\n#prog -o cmd -c erase\r\n"
                              " #prog -o cmd -c program\r\n// #prog -o cmd -c verify\r\n"
                              "#prog -o cmd -c run\r\n/! -W CHK: 1",
                              ProjectStep::Erase),
            "#load -l a\r\n#prog -o cmd -c pps -v on\r\n#prog -o cmd -c erase\r\n"
            "//  #prog -o cmd -c program\r\n// #prog -o cmd -c verify\r\n"
            "// #prog -o cmd -c run\r\n/! -W CHK: 1");
}

TEST(SiteErrors, ListsTheMessagesMeantForTheUser) {
  // Code, line and message may be parted by blanks or commas. The heading takes the line number of
  // the first error, 17; the entry h12 and the word odd appear just in the extended part, which
  // repeats the input unchanged.
  const std::string lines =
      "h40000012 17 \"First\"\nh12 18 \"Hidden\"\nh40000013,19,\"Second\"\nodd";
  EXPECT_EQ(DescribeErrors(lines, 3),
            "Project line 17 generated the following errors on site 3:\n\nFirst\nSecond\n\n"
            "Extended error information:\n\n" +
                lines);
  EXPECT_EQ(DescribeErrors("Lost", 1), "Extended error information:\n\nLost");
}

}  // namespace
}  // namespace qz
