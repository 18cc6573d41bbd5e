// The self-test's window and the I/O control panel, on simulated programmers.
#include <QCheckBox>
#include <QClipboard>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>

#include "app/tools/hardware_test_dialog.h"
#include "app/tools/io_panel_dialog.h"
#include "comm/core/link.h"
#include "tests/app/main_window_fixture.h"
#include "tests/programmer/simulator.h"

namespace qz {
namespace {

using testing::ElementsAre;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;

// The parameter is the channel.
class HardwareWindows : public testing::TestWithParam<const char*> {
 protected:
  // The model in the settings and the simulator's answer are set separately, so a test can make
  // them disagree. In these tests the answer's last hex digit is the number of sites: 0x10008
  // gives 8. The assertion leaves only this helper when it fails, not the test that called it.
  void Connect(const std::string& model, std::uint32_t answer) {
    state.settings.model = model;
    simulator =
        std::make_unique<ProgrammerSimulator>(SimulatorOptions{.card = {}, .model = answer});
    const bool lan = std::string(GetParam()) == "LAN";
    ASSERT_TRUE(
        comm.Open(GetParam(), lan ? simulator->LanSettings() : simulator->SerialSettings()));
  }

  // Members are destroyed in reverse order, so comm goes before the log, the state and the
  // simulator that it works with.
  std::unique_ptr<ProgrammerSimulator> simulator;
  ProjectState state;
  Log log{state.settings};
  Comm comm{[] { return std::make_unique<Link>(); }, log,
            [] {
              BusyScope busy;
              return true;
            }};
};

class SelfTestWindow : public HardwareWindows {
 protected:
  // Starts the test, plugs the boards in and answers the verdict.
  std::string Run(int boards) {
    std::string verdict;
    // The answers are used in the order in which dialogs appear. The first one handles the test
    // window itself, and its press on Start Test opens the further boxes, which the later answers
    // take while that press is still running.
    std::vector<DialogAnswers::Answer> answers = {[this](QWidget& dialog) {
      auto& report = *dialog.findChild<QPlainTextEdit*>("report");
      EXPECT_THAT(report.toPlainText().toStdString(), HasSubstr(state.settings.model));
      // There is nothing to copy before a test has run.
      EXPECT_FALSE(dialog.findChild<QPushButton*>("copy")->isEnabled());
      Press(dialog, "Start Test");
      QTest::keyClicks(&report, "typed");
      Press(dialog, "Copy to Clipboard");
      EXPECT_EQ(QGuiApplication::clipboard()->text(), report.toPlainText());
      Press(dialog, "Exit");
    }};
    // One OK for the prompt of each board: the tests below expect two boards for eight sites and
    // one for a single site.
    for (; boards > 0; --boards) answers.emplace_back([](QWidget& dialog) { Press(dialog, "OK"); });
    answers.push_back(Message(verdict));
    AnswerDialogs(std::move(answers));
    // The window gets its way of waiting from outside; here a pause lasts a twentieth of the time
    // asked for, which keeps the test short.
    CQZ_HwTestDlg(state, comm, nullptr, [](Milliseconds time) {
      BusyScope::Pause(time / 20);
    }).exec();
    return verdict;
  }
  // The window no longer exists when Run returns, so the report is taken from the clipboard, where
  // Run has copied it.
  static std::string Report() { return QGuiApplication::clipboard()->text().toStdString(); }
};

INSTANTIATE_TEST_SUITE_P(Channels, SelfTestWindow, testing::Values("LAN", "COM"));

constexpr char kPassed[] = "Test succesfully performed. No errors detected.";
constexpr char kFailed[] = "Test ended. Errors detected.";

TEST_P(SelfTestWindow, EightSites) {
  Connect("QZ-PRG08A", 0x10008);
  EXPECT_EQ(Run(2), kPassed);
  EXPECT_THAT(Report(), EndsWith(std::string("Programming site 8 OK.\n") + kPassed + "\n"));
  // The fault stays in the simulator for the next run. It hits site 7, and the report must still
  // go on to site 8 and find it good.
  simulator->AddFault("cut=7:L03");
  EXPECT_EQ(Run(2), kFailed);
  EXPECT_THAT(Report(), HasSubstr("Programming site 7 error.\n"));
  EXPECT_THAT(Report(), HasSubstr("Programming site 8 OK.\n"));
}

TEST_P(SelfTestWindow, OneSite) {
  Connect("QZ-PRG01A", 0x10001);
  EXPECT_EQ(Run(1), kPassed);
  simulator->AddFault("cut=1:L03");
  EXPECT_EQ(Run(1), kFailed);
  EXPECT_THAT(Report(), HasSubstr("PDC40-PDC17 (ERR090)\nProgramming site 1 error.\n"));
}

// Short enough for a test to see several refreshes without a long wait.
constexpr Milliseconds kRefresh{100};

class IoPanel : public HardwareWindows {
 protected:
  void Open(Milliseconds refresh = kRefresh) {
    // The new panel is built before the assignment destroys the previous one. Both use the same
    // state, which is how a reopened panel knows earlier choices.
    panel = std::make_unique<CQZ_ISP_Test>(state, comm, nullptr, refresh);
    panel->show();
    QTest::qWait(1);  // the start-up runs as soon as the window is there
  }
  template <typename Widget>
  Widget& Find(const char* name) {
    // The name must belong to a child of exactly this kind: the pointer is dereferenced without a
    // check.
    return *panel->findChild<Widget*>(name);
  }
  std::string Text(const char* name) { return Find<QLineEdit>(name).text().toStdString(); }

  // Walks to the item with the keys; answers what the last step sent.
  std::vector<std::string> Choose(const char* box, const char* item) {
    auto& combo = Find<QComboBox>(box);
    const int wanted = combo.findText(item);
    EXPECT_GE(wanted, 0) << item;
    // Items passed on the way are really selected and send their own commands, hence the clearing
    // before each key. If the item is already selected, no key is pressed and the result is
    // whatever was recorded before.
    while (combo.currentIndex() != wanted) {
      simulator->ClearCommands();
      QTest::keyClick(&combo, combo.currentIndex() < wanted ? Qt::Key_Down : Qt::Key_Up);
    }
    return simulator->Commands();
  }
  std::vector<std::string> ClickBox(const char* box) {
    simulator->ClearCommands();
    Click(Find<QCheckBox>(box));
    return simulator->Commands();
  }

  // Being in the derived class, the panel is destroyed before the comm and state of the base
  // class, to which it was given access.
  std::unique_ptr<CQZ_ISP_Test> panel;
};

INSTANTIATE_TEST_SUITE_P(Channels, IoPanel, testing::Values("LAN", "COM"));

TEST_P(IoPanel, SetsLinesAndOutputsOfASite) {
  Connect("QZ-PRG08A", 0x10008);
  Open();
  ASSERT_EQ(Find<QComboBox>("site").count(), 8);
  EXPECT_EQ(Find<QComboBox>("relay").currentText(), "CLOSE");
  EXPECT_EQ(Find<QComboBox>("result").currentText(), "OK");
  EXPECT_EQ(Text("ppsVoltage"), "3300");

  Choose("site", "Site4");
  EXPECT_EQ(Find<QLabel>("labelChannel").text(), "S4PPS:");
  Choose("mode1", "DAC");
  // Site 4 has bit 3 in the words shared by the sites, so 1 << 3 = 8 appears in most of the
  // commands below.
  EXPECT_EQ(state.ioWords.dacSelect, 8u);
  // Leaving DAC first takes the site's bit out of PADC_SEL. Then h80000024, where a set bit means
  // output, is read and written back with h8 added. The level is read at h80000020 but written at
  // h8000001c.
  EXPECT_THAT(Choose("mode1", "OUT"),
              ElementsAre("#test -o set -r PADC_SEL -v h0", "#test -o get -a h80000024",
                          "#test -o set -a h80000024 -v h8", "#test -o get -a h80000020",
                          "#test -o set -a h8000001c -v h0"));
  EXPECT_THAT(ClickBox("level1"),
              ElementsAre("#test -o get -a h80000020", "#test -o set -a h8000001c -v h8"));
  // Back to DAC takes a single write. The output bit in h80000024 stays set, which is why choosing
  // IN next has to clear both.
  EXPECT_THAT(Choose("mode1", "DAC"), ElementsAre("#test -o set -r PADC_SEL -v h8"));
  EXPECT_THAT(Choose("mode1", "IN"),
              ElementsAre("#test -o set -r PADC_SEL -v h0", "#test -o get -a h80000024",
                          "#test -o set -a h80000024 -v h0"));
  EXPECT_THAT(ClickBox("level4"),
              ElementsAre("#test -o get -a h80000010", "#test -o set -a h80000010 -v h100"));
  // The relay is written without reading the register first, unlike the channel and the result.
  EXPECT_THAT(Choose("relay", "OPEN"), ElementsAre("#test -o set -a h90000013 -v h8"));
  EXPECT_THAT(Choose("relay", "CLOSE"), ElementsAre("#test -o set -a h90000013 -v h0"));
  EXPECT_THAT(Choose("channel", "OUT"),
              ElementsAre("#test -o get -a h90000022", "#test -o set -a h90000022 -v h8"));
  // OK and ERR are two registers: the site's bit is cleared in the first, hff without h8 being
  // hf7, and set in the second.
  EXPECT_THAT(Choose("result", "ERR"),
              ElementsAre("#test -o get -a h90000011", "#test -o set -a h90000011 -v hf7",
                          "#test -o get -a h90000012", "#test -o set -a h90000012 -v h8"));

  // The pull-ups of all sites share a register: none may clear another.
  EXPECT_THAT(ClickBox("pullUp2"), ElementsAre("#test -o set -r PDCU_PU -v h80"));
  // The box shows the selected site's own pull-up, so it is clear for Site1. The next write must
  // still carry Site4's bit: h80 and h1 make h81.
  Choose("site", "Site1");
  EXPECT_FALSE(Find<QCheckBox>("pullUp2").isChecked());
  EXPECT_THAT(ClickBox("pullUp5"), ElementsAre("#test -o set -r PDCU_PU -v h81"));
  EXPECT_THAT(ClickBox("pullUp1"), ElementsAre("#test -o set -r PPDCU_PU -v h1"));

  // They are still known when the panel opens again.
  Open();
  // No site was chosen since the panel opened, so this also shows that it starts at Site1.
  EXPECT_TRUE(Find<QCheckBox>("pullUp5").isChecked());
  Choose("site", "Site4");
  EXPECT_TRUE(Find<QCheckBox>("pullUp2").isChecked());
}

TEST_P(IoPanel, SetsVoltages) {
  Connect("QZ-PRG02A", 0x10002);
  Open(std::chrono::hours(1));  // a refresh sends commands, too
  const struct {
    const char *edit, *button, *answer, *command;
  } kCases[] = {
      {"ppsVoltage", "setPpsVoltage", "Read PPS output at 5000 mV",
       "#test -o set -a h90000020 -v 5000"},
      {"ispVoltage", "setIspVoltage", "Read PPSIO output at 5000 mV",
       "#test -o set -r PPSIO_USD0 -v 5000"},
      {"analogVoltage", "setAnalogVoltage", "Read analog output at 5000 mV",
       "#test -o set -r PAC_OP -v 5000"},
  };
  for (const auto& test : kCases) {
    auto& edit = Find<QLineEdit>(test.edit);
    std::string message;
    simulator->ClearCommands();
    // The first text begins with a valid number but would bring an option into the command; the
    // second is empty. Neither may send anything.
    for (const char* const wrong : {"5000 -a h1", ""}) {
      edit.setText(wrong);
      // The answer has to be waiting before the click, because the message box keeps the click
      // from returning until it is closed.
      AnswerDialogs({Message(message)});
      Click(Find<QPushButton>(test.button));
      EXPECT_EQ(message, "Invalid Number");
      EXPECT_THAT(simulator->Commands(), IsEmpty());
      // Otherwise a missing second box would pass with the text of the first.
      message.clear();
    }

    edit.selectAll();
    QTest::keyClicks(&edit, "5000");
    AnswerDialogs({Message(message, "Yes")});
    // Return must act as the button beside the field and not close the panel, which the visibility
    // check below confirms.
    QTest::keyClick(&edit, Qt::Key_Return);
    EXPECT_EQ(message, test.answer);
    EXPECT_TRUE(panel->isVisible());
    ASSERT_THAT(simulator->Commands(), Not(IsEmpty()));
    // Only the first command is compared, since others may follow the one that sets the voltage.
    EXPECT_EQ(simulator->Commands().front(), test.command);
  }
}

TEST_P(IoPanel, RefreshesUntilAReadFails) {
  Connect("Nimbo1", 0x20001);
  Open();
  ASSERT_EQ(Find<QComboBox>("site").count(), 1);
  Choose("channel", "OUT");
  EXPECT_TRUE(Find<QCheckBox>("level3").isChecked());  // joined to the OK/ERR output
  Choose("result", "ERR");
  // This value comes from a refresh, so waiting for it ensures that one has reached the fields
  // checked next.
  ASSERT_TRUE(QTest::qWaitFor([&] { return Text("channelVoltage") == "3300"; }, 5000));
  EXPECT_FALSE(Find<QCheckBox>("level3").isChecked());
  // This model shows a dash for values it doesn't offer, and the register h90000014, which the
  // refresh of a QZ-PRG02A reads, is never asked for.
  EXPECT_EQ(Text("startEnable"), "-");
  EXPECT_EQ(Text("selection"), "-");
  EXPECT_THAT(simulator->Commands(), Not(testing::Contains("#test -o get -a h90000014")));

  std::string message;
  AnswerDialogs({Message(message)});
  simulator->AddFault("fail get -a h90000023");
  ASSERT_TRUE(QTest::qWaitFor([&] { return !message.empty(); }, 5000));
  EXPECT_EQ(message, "The programmer refused this command:\n#test -o get -a h90000023");
  // With the fault gone a refresh would work again, so the silence over three periods shows that
  // it has really stopped.
  simulator->ClearFaults();
  simulator->ClearCommands();
  QTest::qWait(3 * kRefresh.count());
  EXPECT_THAT(simulator->Commands(), IsEmpty());
  EXPECT_THAT(Choose("result", "OK"), Not(IsEmpty()));  // only the refresh has stopped
}

// On a serial line the wait takes half a minute.
class IoPanelOnLan : public IoPanel {};
INSTANTIATE_TEST_SUITE_P(Lan, IoPanelOnLan, testing::Values("LAN"));

TEST_P(IoPanelOnLan, AnUnansweredCommandDoesNotEndTheRefresh) {
  Connect("QZ-PRG02A", 0x10002);
  Open();
  ASSERT_TRUE(QTest::qWaitFor([&] { return !Text("channelVoltage").empty(); }, 5000));
  simulator->AddFault("drop set -a h90000020");
  std::string message;
  AnswerDialogs({Message(message)});
  Click(Find<QPushButton>("setPpsVoltage"));
  // The field was not touched, so the command carries the 3300 the panel starts with.
  EXPECT_EQ(message,
            "The programmer did not answer this command:\n#test -o set -a h90000020 -v 3300");
  simulator->ClearCommands();
  const auto refreshed = [&] {
    const std::vector<std::string> commands = simulator->Commands();
    // Two reads of the same register show that the refresh repeats; a single one might be its
    // last.
    return std::ranges::count(commands, "#test -o get -a h90000014") > 1;
  };
  EXPECT_TRUE(QTest::qWaitFor(refreshed, 5000));
}

TEST_P(IoPanel, OutputStateWorksAfterAStartUpThatStoppedEarly) {
  Connect("QZ-PRG02A", 0x10002);
  simulator->AddFault("fail begin");
  std::string message;
  AnswerDialogs({Message(message)});
  Open();
  ASSERT_TRUE(QTest::qWaitFor([&] { return !message.empty(); }, 5000));
  // The start-up ended with a message, yet this control needs nothing from it: one write, without
  // a read before it.
  EXPECT_THAT(Choose("ppsState", "HiZ"), ElementsAre("#test -o set -a h90000021 -v h2"));
}

TEST(TestRegistersTest, OneUnansweredCommandDoesNotEndThemForGood) {
  // Only "good" gets an answer, an empty text closed by '>'. Any other command stays unanswered.
  ScriptedProgrammer programmer{.doesTheRest = false, .replies = {{"good", {"", '>'}}}};
  Settings settings;
  Log log(settings);
  Comm comm([&] { return std::make_unique<ScriptedLink>(programmer); }, log, [] { return true; });
  ASSERT_TRUE(comm.Open("COM", "COM3,115200"));
  TestRegisters registers(comm);
  EXPECT_FALSE(registers.WriteRegister("silent"));
  // After one unanswered command the rest of the step fails too, even a command that would be
  // answered. TryAgain ends that state.
  EXPECT_FALSE(registers.WriteRegister("good"));  // of the same step
  registers.TryAgain();
  EXPECT_TRUE(registers.WriteRegister("good"));
}

TEST_P(IoPanel, StaysEmptyWithoutAKnownNumberOfSites) {
  // The last digits 0 and F stand for no known number of sites, so the panel must not fill its
  // list of sites.
  for (const std::uint32_t answer : {0x10000u, 0x1000Fu}) {
    Connect("QZ-PRG08A", answer);
    std::string message;
    AnswerDialogs({Message(message)});
    Open();
    ASSERT_TRUE(QTest::qWaitFor([&] { return !message.empty(); }, 5000));
    EXPECT_THAT(message, EndsWith("#sys -o get -p model"));
    EXPECT_EQ(Find<QComboBox>("site").count(), 0);
    Click(Find<QCheckBox>("level3"));
    // The last command is still the question for the model, so the click has sent nothing.
    EXPECT_EQ(simulator->Commands().back(), "#sys -o get -p model");
  }
}

}  // namespace
}  // namespace qz
