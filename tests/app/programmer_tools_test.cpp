// Hardware settings, network settings, terminal and stress test as users work with them, on
// simulated programmers.
#include <QClipboard>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QTableWidget>

#include "app/tools/hardware_settings_dialog.h"
#include "app/tools/stress_test_dialog.h"
#include "app/windows/log_view.h"
#include "comm/core/link.h"
#include "common/text.h"
#include "common/windows/qt_text.h"
#include "tests/app/main_window_fixture.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::EndsWith;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::Not;
using testing::StartsWith;

constexpr CommandId kHardwareSettings = CommandId::HardwareSettings,
                    kTerminal = CommandId::Terminal, kStressTest = CommandId::StressTest;

// Finds a widget at any depth by its object name. A wrong name throws with that name as the text,
// so the test ends there and doesn't go on with a null pointer.
template <typename Widget>
Widget& Child(QWidget& parent, const char* name) {
  auto* widget = parent.findChild<Widget*>(name);
  if (!widget) throw std::runtime_error(name);
  return *widget;
}

// QTableWidget::item() gives null for a cell that was never filled, so the window must have put an
// item there, even for an empty text.
std::string Cell(QWidget& dialog, const char* table, int row, int column) {
  return Child<QTableWidget>(dialog, table).item(row, column)->text().toStdString();
}

void SelectRow(QWidget& dialog, const char* name, int row) {
  auto& table = Child<QTableWidget>(dialog, name);
  // The click goes to a point in the viewport, so the row has to be scrolled into view before its
  // rectangle is taken. Otherwise a late row, such as one near the end of 64, would be clicked
  // outside the visible part.
  table.scrollToItem(table.item(row, 0));
  QTest::mouseClick(table.viewport(), Qt::LeftButton, {},
                    table.visualItemRect(table.item(row, 0)).center());
}

void Type(QWidget& dialog, const char* name, const QString& text) {
  auto& edit = Child<QLineEdit>(dialog, name);
  QTest::mouseClick(&edit, Qt::LeftButton);
  // Typing replaces the selected text. An empty `text` sends no keys at all, so Delete has to
  // clear the field in that case. Real key events also pass through validators and edit signals,
  // which setText() would partly skip.
  edit.selectAll();
  if (text.isEmpty()) QTest::keyClick(&edit, Qt::Key_Delete);
  QTest::keyClicks(&edit, text);
}

// The answer keeps only the two pointers and runs later, when the dialog is up, so pass string
// literals. An empty `second` leaves the second field as the dialog filled it.
DialogAnswers::Answer TwoTexts(const char* first, const char* second) {
  return [=](QWidget& dialog) {
    Type(dialog, "editFirst", first);
    if (*second) Type(dialog, "editSecond", second);
    Press(dialog, "OK");
  };
}

// Connects the real link class to a simulated programmer, so the tests can check both what a
// window shows and which commands arrived. A test puts faults into the simulator, runs a menu
// command through RunCommand() and lets its callback operate the window.
class HardwareToolsTest : public MainWindowTest {
 protected:
  HardwareToolsTest() { Configure("LAN", "QZ-PRG02A"); }

  // Writes only to the store. RunCommand() opens a main window just when there is none, so a
  // change after that needs `window.reset()` first, as in EachModelHasItsAssociations.
  void Configure(const std::string& channel, const std::string& model) {
    store.SetText("Data", "Model", model);
    store.SetText("Data", "Comm Port", channel);
    store.SetText("Data", "Comm Settings",
                  channel == "LAN" ? simulator.LanSettings() : simulator.SerialSettings());
    store.SetText("Data", "Workspace", folder.path().toStdString());
  }
  std::unique_ptr<ProgrammerLink> MakeLink() override { return std::make_unique<Link>(); }

  // Runs a command whose window does `work`.
  void RunCommand(CommandId id, const DialogAnswers::Answer& work) {
    if (!window) Open();
    // Without this flag a command that shows no window would pass, because the checks inside
    // `work` would simply not run. `work` also has to close the window, since the flag is read as
    // soon as trigger() returns.
    bool done = false;
    AnswerDialogs({[&](QWidget& dialog) {
      QTest::qWait(20);  // the window fills itself
      work(dialog);
      done = true;
    }});
    Command(id).trigger();
    EXPECT_TRUE(done);
  }

  // Declared before the simulator, which takes its path on construction and uses the folder as its
  // card.
  TestFolder card;
  ProgrammerSimulator simulator{{.card = card.Path(), .model = 0x10002}};
};

TEST_F(HardwareToolsTest, ShowsTheProgrammerAndAssociatesProjects) {
  // Refuses only the first command that contains this text. The first attempt on row 9 fails in
  // the programmer, and the later one with the same name goes through.
  simulator.AddFault("fail@1 lliop -s 9 -f");
  RunCommand(kHardwareSettings, [&](QWidget& dialog) {
    QTest::keyClick(&Child<QPushButton>(dialog, "copy"), Qt::Key_Return);
    EXPECT_THAT(QApplication::clipboard()->text().toStdString(),
                AllOf(StartsWith("Quazel! Model Information\n"),
                      HasSubstr("Model code:    H10002\n"), HasSubstr("Serial number: 00012345\n"),
                      HasSubstr("qzcore01       01.00.00.00    2024/01/01")));

    EXPECT_EQ(Child<QTableWidget>(dialog, "associations").rowCount(), 64);
    SelectRow(dialog, "associations", 7);
    AnswerDialogs({TwoTexts("run1", "2")});
    Press(dialog, "Set Project");
    // With a second value the command carries both options in `--pars`; with the project alone it
    // uses `-f`. The cell shows the difference: row 9 below has the bare path.
    EXPECT_EQ(Cell(dialog, "associations", 7, 1), "-f \\projects\\run1.qzp --dmux 2");

    SelectRow(dialog, "associations", 9);
    std::string refused, unsafe;
    AnswerDialogs({TwoTexts("run2", ""), Message(refused)});
    Press(dialog, "Set Project");
    // The quote would end the quoted path and make `-x` an option of its own. The user sees the
    // same message as for a refusal by the programmer, but here nothing is sent, as the check on
    // the commands proves.
    AnswerDialogs({TwoTexts("run2\" -x", ""), Message(unsafe)});
    Press(dialog, "Set Project");
    EXPECT_EQ(refused, "Could not set standalone project associations.");
    EXPECT_EQ(unsafe, refused);
    EXPECT_EQ(Cell(dialog, "associations", 9, 1), "");
    AnswerDialogs({TwoTexts("run2", "")});
    Press(dialog, "Set Project");
    EXPECT_EQ(Cell(dialog, "associations", 9, 1), "\\projects\\run2.qzp");
    Press(dialog, "Exit");
  });
  // Row 9 was sent twice: once refused by the fault and once accepted. The name with the quote in
  // it adds no third command.
  EXPECT_THAT(
      simulator.Commands(),
      AllOf(Contains("#sys -o set -p lliop -s 7 --pars \"-f \\projects\\run1.qzp --dmux 2\""),
            Contains("#sys -o set -p lliop -s 9 -f \"\\projects\\run2.qzp\"").Times(2),
            Not(Contains(HasSubstr("-x")))));

  // A new window reads the associations from the programmer again, so this tells stored values
  // from text that was only put into the table.
  RunCommand(kHardwareSettings, [&](QWidget& dialog) {  // as the programmer keeps them
    EXPECT_EQ(Cell(dialog, "associations", 7, 1), "-f \\projects\\run1.qzp --dmux 2");
    SelectRow(dialog, "associations", 9);
    Press(dialog, "Clear");
    EXPECT_EQ(Cell(dialog, "associations", 9, 1), "");
    Press(dialog, "Exit");
  });
  EXPECT_THAT(simulator.Commands(), Contains("#sys -o set -p lliop -s 9 -f \"\""));
}

TEST_F(HardwareToolsTest, EachModelHasItsAssociations) {
  const struct {
    const char *model, *selection, *query;
    int rows;
    bool canSet;
  } cases[] = {{"TF-808B", "A", "#sys -o get -p lliop -s 63", 1, true},
               {"Nimbo1", "START", "#sys -o get -p lliop -s 0", 1, false},
               {"QZ-PRG04A", "00", "#sys -o get -p lliop -s 0", 64, true}};
  for (const auto& row : cases) {
    Configure("LAN", row.model);
    window.reset();
    // Two of the models use the same query, so a command left from the round before could satisfy
    // the check for the next one.
    simulator.ClearCommands();
    RunCommand(kHardwareSettings, [&](QWidget& dialog) {
      EXPECT_EQ(Child<QTableWidget>(dialog, "associations").rowCount(), row.rows);
      EXPECT_EQ(Cell(dialog, "associations", 0, 0), row.selection);
      EXPECT_EQ(Child<QWidget>(dialog, "setProject").isEnabled(), row.canSet);
      Press(dialog, "Exit");
    });
    EXPECT_THAT(simulator.Commands(), Contains(row.query));
  }

  // Slot 0 and slot 63 answer normally, yet all three rows show the error: one failed query makes
  // the whole list unusable. The window still belongs to the last model of the loop, the one with
  // 64 rows.
  simulator.AddFault("fail lliop -s 5");
  RunCommand(kHardwareSettings, [&](QWidget& dialog) {
    for (const int row : {0, 5, 63}) {
      EXPECT_EQ(Cell(dialog, "associations", row, 1),
                "Could not retrieve standalone project associations.");
    }
    Press(dialog, "Exit");
  });
}

TEST_F(HardwareToolsTest, RightsDisableTheTools) {
  // Opened before the rights are set, so that RunCommand() finds a window and doesn't open one in
  // between.
  Open();
  state.rights = {};
  state.rights[UI_OS_FIRMWARE] = true;
  RunCommand(kHardwareSettings, [](QWidget& dialog) {
    EXPECT_TRUE(Child<QWidget>(dialog, "updateFirmware").isEnabled());
    for (const char* name : {"testHardware", "controlLines", "associations", "setProject",
                             "clearProject", "networkSettings"}) {
      EXPECT_FALSE(Child<QWidget>(dialog, name).isEnabled()) << name;
    }
    Press(dialog, "Exit");
  });
}

TEST(LogView, ShowsTheNewestLines) {
  LogView view;
  const auto shown = [&] { return view.toPlainText().toStdString(); };
  view.Append({}, "first\r\nsecond");
  EXPECT_EQ(shown(), "first\nsecond");
  for (int i = 0; i < 1000; ++i) view.Append({}, std::string(98, 'x'));
  // Of about a thousand lines the newest 300 stay.
  EXPECT_EQ(view.blockCount(), 300);
  EXPECT_THAT(shown(), StartsWith("xxx"));
  // 29000 letters, a line break and the "b" make 29002 characters. That is less than the 29998
  // kept at the end of this test, so some of the earlier lines still fit in front.
  view.Append({}, std::string(29000, 'a') + "\nb");
  EXPECT_THAT(shown(), AllOf(StartsWith("xxx"), EndsWith("a\nb")));
  // A single line that is too long is cut itself instead of being dropped whole.
  view.Append({}, std::string(40000, 'c'));
  EXPECT_EQ(shown(), std::string(29998, 'c'));
}

// The window itself, with a programmer that restarts at once.
class FirmwareTest : public HardwareToolsTest, public testing::WithParamInterface<const char*> {
 protected:
  // Chooses `file` and answers the message after it.
  std::string Update(const QString& file) {
    std::string message;
    // Both answers are queued before the button is pressed, because the file dialog and the
    // message come up while Press() is still running. "fileNameEdit" is the name of the input
    // field in Qt's own file dialog, which takes a full path.
    AnswerDialogs({[&](QWidget& files) {
                     Child<QLineEdit>(files, "fileNameEdit").setText(file);
                     QTest::keyClick(&Child<QLineEdit>(files, "fileNameEdit"), Qt::Key_Return);
                   },
                   Message(message)});
    Press(*dialog, "Firmware Upgrade");
    return message;
  }
  void OpenDialog() {
    LoadSettings(store, state);
    // A failed ASSERT leaves only this method, not the test, and `dialog` is then still null.
    ASSERT_TRUE(comm.Open(state.settings));
    // The window gets a function that adds up the requested pauses instead of sleeping, so the
    // tests check the waiting time without spending it.
    dialog = std::make_unique<CQZ_HwSettingsDlg>(
        state, comm, nullptr, [this](std::chrono::milliseconds time) { paused += time; });
    dialog->show();
    QTest::qWait(20);
  }

  std::unique_ptr<CQZ_HwSettingsDlg> dialog;
  std::chrono::milliseconds paused{0};
};

TEST_P(FirmwareTest, UpdatesAndComesBack) {
  Configure(GetParam(), "QZ-PRG02A");
  // The expected start of the file depends on the link, ".qzd" for LAN and ".fb2" for COM,
  // although the file name is the same. The version text at the end is what the window should show
  // after the restart.
  const std::string firmware = (GetParam() == std::string("LAN") ? ".qzd" : ".fb2") +
                               std::string(3000, 'x') + "Version=\"02.00.00.00\"";
  WriteFile(PathFromUtf8(folder.filePath("qzcore01.qzd").toStdString()), firmware);
  // Right content under a wrong name. The file in the folder below has the right name and wrong
  // content, so each of the two checks is tested by itself.
  WriteFile(PathFromUtf8(folder.filePath("old_qzcore01.qzd").toStdString()), firmware);
  QDir(folder.path()).mkdir("qzcore01.qzd.d");
  WriteFile(PathFromUtf8(folder.filePath("qzcore01.qzd.d/qzcore01.qzd").toStdString()), "text");
  OpenDialog();

  for (const char* wrong : {"old_qzcore01.qzd", "qzcore01.qzd.d/qzcore01.qzd"}) {
    EXPECT_EQ(Update(folder.filePath(wrong)), "Invalid firmware file. Select a qzcore01.qzd file.");
    EXPECT_TRUE(dialog->isVisible());
  }
  // A refused file must not restart the programmer.
  EXPECT_THAT(simulator.Commands(), Not(Contains("#sys -o rst")));

  std::vector<int> percents;
  // Connected only now, so that the values belong to the one real transfer.
  QObject::connect(&Child<QProgressBar>(*dialog, "progress"), &QProgressBar::valueChanged,
                   [&](int percent) { percents.push_back(percent); });
  EXPECT_EQ(Update(folder.filePath("qzcore01.qzd")), "Instrument firmware successfully updated.");
  EXPECT_FALSE(dialog->isVisible());
  EXPECT_EQ(ReadFile(card / "sys/qzcore01.qzd"), firmware);
  EXPECT_THAT(simulator.Commands(), Contains("#sys -o rst").Times(1));
  EXPECT_EQ(paused, std::chrono::seconds(20));
  EXPECT_THAT(percents, AllOf(Contains(100), Contains(99), Contains(50)));
  EXPECT_THAT(Child<QPlainTextEdit>(*dialog, "info").toPlainText().toStdString(),
              HasSubstr("02.00.00.00"));
  // The programmer has restarted and closed the old connection, so this shows that the link was
  // opened again.
  EXPECT_TRUE(comm.Execute("#status -o ping"));
}
INSTANTIATE_TEST_SUITE_P(Links, FirmwareTest, testing::Values("LAN", "COM"));

// A TEST_F has no parameter, so GetParam() can't be used here. The link is the LAN one from the
// base constructor, which is why the file starts with ".qzd".
TEST_F(FirmwareTest, LostLinkIsTold) {
  WriteFile(PathFromUtf8(folder.filePath("qzcore01.qzd").toStdString()),
            ".qzd" + std::string(99, 'x'));
  OpenDialog();
  // The connection breaks during the transfer. The file may then be incomplete on the programmer,
  // so the restart must not follow.
  simulator.AddFault("drop #fs -o send");
  EXPECT_THAT(Update(folder.filePath("qzcore01.qzd")),
              AllOf(StartsWith("Could not update the instrument firmware."),
                    HasSubstr("Don't switch the programmer off")));
  EXPECT_THAT(simulator.Commands(), Not(Contains("#sys -o rst")));
  EXPECT_FALSE(dialog->isVisible());
}

TEST_F(FirmwareTest, NetworkSettingsSendOnlyWhatChanged) {
  OpenDialog();
  // The subnet mask can't be read. Its field stays empty, and the unchanged empty field must not
  // be sent as a new value.
  simulator.AddFault("fail get -p nm");
  std::string badPort, badAddress;
  // The two messages appear while this first answer is still running, each from a press of OK, and
  // take the next answers in the queue. After both the window has to stay open for correction.
  AnswerDialogs({[&](QWidget& network) {
                   const auto text = [&](const char* name) {
                     return Child<QLineEdit>(network, name).text().toStdString();
                   };
                   EXPECT_EQ(text("address"), "192.168.1.20");
                   EXPECT_EQ(text("gateway"), "192.168.1.1");
                   EXPECT_EQ(text("subnetMask"), "");
                   EXPECT_EQ(text("port"), "2101");
                   EXPECT_EQ(Child<QComboBox>(network, "baudRate").currentText(), "115200");
                   Type(network, "port", "70000");
                   Press(network, "OK");
                   Type(network, "port", "2102");
                   Type(network, "address", "192.168.1.");
                   Press(network, "OK");
                   EXPECT_TRUE(network.isVisible());
                   Type(network, "address", "192.168.01.21");
                   Type(network, "gateway", "192.168.01.1");  // as it was
                   Press(network, "OK");
                 },
                 Message(badPort), Message(badAddress)});
  Press(*dialog, "LAN/RS232 Settings");
  EXPECT_EQ(badPort, "Out of range 1 - 65535");
  EXPECT_EQ(badAddress, "Invalid IP address.");
  // Keeps the commands that change something, in their order. The restart has to come last, after
  // both values are set.
  std::vector<std::string> sent;
  for (const std::string& command : simulator.Commands()) {
    if (command.find("-o set") != command.npos || command == "#sys -o rst") sent.push_back(command);
  }
  EXPECT_THAT(sent, testing::ElementsAre("#sys -o set -p ip -v 192.168.1.21",
                                         "#sys -o set -p clip -v 2102", "#sys -o rst"));
  EXPECT_EQ(paused, std::chrono::seconds(5));
  EXPECT_FALSE(dialog->isVisible());
}

TEST_F(FirmwareTest, CancelledNetworkSettingsChangeNothing) {
  OpenDialog();
  AnswerDialogs({[](QWidget& network) {
    Type(network, "port", "1");
    Press(network, "Cancel");
  }});
  Press(*dialog, "LAN/RS232 Settings");
  EXPECT_TRUE(dialog->isVisible());
  EXPECT_THAT(simulator.Commands(), Not(Contains(HasSubstr("-o set"))));
}

TEST_F(HardwareToolsTest, TerminalSendsAndRemembers) {
  // The programmer answers "*" twice before it gives the serial number.
  simulator.AddFault("busy=2 -p sn");
  RunCommand(kTerminal, [&](QWidget& dialog) {
    auto& command = Child<QLineEdit>(dialog, "command");
    auto& send = Child<QAbstractButton>(dialog, "send");
    const auto output = [&] {
      return Child<QPlainTextEdit>(dialog, "output").toPlainText().toStdString();
    };
    // The hint is real text in the field, so Send has to stay off until a command replaces it.
    EXPECT_THAT(command.text().toStdString(), StartsWith("Type commands here."));
    EXPECT_FALSE(send.isEnabled());
    // Ping only fills in the command; nothing is sent before Return.
    Press(dialog, "Ping");
    EXPECT_TRUE(send.isEnabled());
    QTest::keyClick(&command, Qt::Key_Return);
    EXPECT_EQ(output(), "#status -o ping\nOK\n>");
    QTest::keyClicks(&command, "#sys -o get -p model");
    Click(send);
    EXPECT_THAT(output(), EndsWith("\n#sys -o get -p model\nh10002\n>"));
    EXPECT_EQ(command.text(), "");

    Press(dialog, "Ping");
    EXPECT_EQ(command.text(), "#status -o ping");
    QTest::keyClick(&command, Qt::Key_Return);
    QTest::keyClicks(&command, "#sys -o get -p sn");
    QTest::keyClick(&command, Qt::Key_Return);
    // Only the first busy sign is there, so the command is still running when the key click
    // returns. The checks below use this moment.
    EXPECT_THAT(output(), EndsWith("#sys -o get -p sn\n*"));
    QTest::keyClicks(&command, "#status");
    EXPECT_FALSE(send.isEnabled());  // until the last answer
    ASSERT_TRUE(QTest::qWaitFor([&] { return send.isEnabled(); }));
    EXPECT_THAT(output(), EndsWith("-p sn\n*\n*\n00012345\n>"));

    // Sent so far: ping, model, ping, serial number. Two Ups show the last two. The first Down is
    // expected to go one further back, to the model, and only the second one turns towards the
    // newer ping.
    const std::pair<Qt::Key, const char*> recalled[] = {{Qt::Key_Up, "#sys -o get -p sn"},
                                                        {Qt::Key_Up, "#status -o ping"},
                                                        {Qt::Key_Down, "#sys -o get -p model"},
                                                        {Qt::Key_Down, "#status -o ping"}};
    for (const auto& [key, text] : recalled) {
      QTest::keyClick(&command, key);
      EXPECT_EQ(command.text(), text);
    }
    // Escape would close an ordinary dialog, and with it lose the output.
    QTest::keyClick(&command, Qt::Key_Escape);
    EXPECT_TRUE(dialog.isVisible());
    Press(dialog, "Exit");
  });
}

TEST_F(HardwareToolsTest, WhatIsTypedDuringATerminalCommandWaitsForItsAnswer) {
  simulator.AddFault("busy=2 -p sn");
  simulator.AddFault("delay=100 #");
  RunCommand(kTerminal, [&](QWidget& dialog) {
    // As real keys come, while the window is busy; then the user turns to another program.
    onWait = [&, typed = false]() mutable {
      if (std::exchange(typed, true)) return QApplication::setActiveWindow(nullptr);
      for (const QChar c : QString("#sys -o get -p model\r#sys -o get -p user\r#half")) {
        const int key = c == '\r' ? Qt::Key_Return : Qt::Key_A;
        // Posted to the native window, the keys wait in the event queue and reach whatever has the
        // focus, as real ones do. QTest would hand them straight to the field. Qt deletes posted
        // events itself. The text carries the character, so Key_A does for all but Return.
        QApplication::postEvent(dialog.windowHandle(), new QKeyEvent(QEvent::KeyPress, key, {}, c));
      }
    };
    auto& command = Child<QLineEdit>(dialog, "command");
    QTest::keyClicks(&command, "#sys -o get -p sn");
    Click(Child<QAbstractButton>(dialog, "send"));
    // Both commands ended by Return have to be sent one after the other, each after the answer
    // before it. The unfinished rest stays in the field.
    EXPECT_TRUE(QTest::qWaitFor([&] { return command.text() == "#half"; }));
    EXPECT_EQ(Child<QPlainTextEdit>(dialog, "output").toPlainText().toStdString(),
              "#sys -o get -p sn\n*\n*\n00012345\n>\n#sys -o get -p model\nh10002\n>\n"
              "#sys -o get -p user\nnone\n>");
    // The hook refers to this window and must not outlive it.
    onWait = [] {};
    Press(dialog, "Exit");
  });
}

// Behind it, the two would be sent as one command.
TEST_F(HardwareToolsTest, WhatIsTypedDuringATerminalCommandThatCantBeSentTakesItsPlace) {
  Configure("COM", "QZ-PRG02A");
  RunCommand(kTerminal, [&](QWidget& dialog) {
    // Added only when the window is open, because it silences every command, including any sent
    // while connecting.
    simulator.AddFault("silent #");
    auto& command = Child<QLineEdit>(dialog, "command");
    QTest::keyClicks(&command, "#exec -o prj -f a -s h01");
    // Ends the wait for the answer that doesn't come. The first command is then still open on the
    // serial line, so the next one can't be sent.
    waitOn = false;
    QTest::keyClick(&command, Qt::Key_Return);
    waitOn = true;
    // One key arrives during the second wait, which then ends at once.
    onWait = [&] {
      QApplication::postEvent(dialog.windowHandle(),
                              new QKeyEvent(QEvent::KeyPress, Qt::Key_A, {}, "x"));
      waitOn = false;
    };
    QTest::keyClicks(&command, "#sys -o get -p sn");
    QTest::keyClick(&command, Qt::Key_Return);
    onWait = [] {};
    // The failed command comes back into the field. The key still waits in the queue and, once
    // processed, replaces that text instead of being added to it.
    EXPECT_EQ(command.text(), "#sys -o get -p sn");  // to be sent again
    QApplication::processEvents();
    EXPECT_EQ(command.text(), "x");
    EXPECT_THAT(Child<QPlainTextEdit>(dialog, "output").toPlainText().toStdString(),
                EndsWith("\nCould not send command."));
    Press(dialog, "Exit");
  });
}

TEST_F(HardwareToolsTest, TerminalGoesOnAfterAnEndedWait) {
  // Only this command gets no answer, so the next one shows whether the terminal can go on by
  // itself after the user stops waiting.
  simulator.AddFault("silent #exec");
  RunCommand(kTerminal, [&](QWidget& dialog) {
    auto& command = Child<QLineEdit>(dialog, "command");
    QTest::keyClicks(&command, "#exec -o prj -f a -s h01");
    waitOn = false;
    QTest::keyClick(&command, Qt::Key_Return);
    waitOn = true;
    command.setText("#sys -o get -p model");
    QTest::keyClick(&command, Qt::Key_Return);
    EXPECT_THAT(Child<QPlainTextEdit>(dialog, "output").toPlainText().toStdString(),
                AllOf(HasSubstr("Stopped waiting."), EndsWith("\nh10002\n>")));
    Press(dialog, "Exit");
  });
}

TEST_F(HardwareToolsTest, TerminalHidesPasswordsAndSurvivesALostLink) {
  simulator.AddFault("drop -p sn");
  RunCommand(kTerminal, [&](QWidget& dialog) {
    auto& command = Child<QLineEdit>(dialog, "command");
    QTest::keyClicks(&command, "#sys -o set -p protection --password secret --enable yes");
    QTest::keyClick(&command, Qt::Key_Return);
    const QString shown = Child<QPlainTextEdit>(dialog, "output").toPlainText();
    EXPECT_TRUE(shown.contains("--password **** --enable yes\n>"));
    QTest::keyClick(&command, Qt::Key_Up);
    // The history ends where the password begins, so the command can be completed again without
    // the password being shown.
    EXPECT_EQ(command.text(), "#sys -o set -p protection --password ");

    command.setText("#sys -o get -p sn");
    QTest::keyClick(&command, Qt::Key_Return);
    EXPECT_TRUE(Child<QPlainTextEdit>(dialog, "output")
                    .toPlainText()
                    .endsWith("#sys -o get -p sn\nCommand timed out."));
    Press(dialog, "Exit");
  });
  // The second window has to get a working link again after the first one lost it.
  RunCommand(kTerminal, [&](QWidget& dialog) {
    auto& command = Child<QLineEdit>(dialog, "command");
    QTest::keyClicks(&command, "#sys -o get -p model");
    EXPECT_TRUE(Child<QWidget>(dialog, "send").isEnabled());
    QTest::keyClick(&command, Qt::Key_Return);
    EXPECT_TRUE(Child<QPlainTextEdit>(dialog, "output").toPlainText().endsWith("h10002\n>"));
    Press(dialog, "Exit");
  });
}

TEST_F(HardwareToolsTest, StressTestOnThreeProgrammers) {
  TestFolder cards[2];
  ProgrammerSimulator failing({.card = cards[0].Path()}), vanishing({.card = cards[1].Path()});
  failing.AddFault("fail ping");
  // The first ping is answered and the second loses the link, hence "1/2" and an error instead of
  // FAIL in the results.
  vanishing.AddFault("drop@2 ping");
  const std::string links[] = {simulator.LanSettings(), failing.LanSettings(),
                               vanishing.LanSettings()};
  // Checks that the menu command opens the window. The test itself makes the dialog directly, to
  // pass its own pause function.
  RunCommand(kStressTest, [](QWidget& dialog) { Press(dialog, "Exit"); });
  std::chrono::milliseconds paused{0};
  {
    // The dialog lives only in this block, so the store is checked after it is gone. `paused` is
    // outside because the dialog refers to it.
    CQZ_StressTest dialog(state, store, comm, nullptr,
                          [&](std::chrono::milliseconds time) { paused += time; });
    dialog.show();
    for (const std::string& link : links) {
      AnswerDialogs({[&](QWidget& model) {
        // The link text is "address:port", and the two parts go into separate fields.
        Type(model, "address", ToQString(link).section(':', 0, 0));
        Type(model, "lanPort", ToQString(link).section(':', 1));
        Press(model, "OK");
      }});
      Press(dialog, "Add Unit");
    }
    EXPECT_EQ(Cell(dialog, "units", 2, 3), links[2]);

    std::string message;
    AnswerDialogs({Message(message)});
    Type(dialog, "cycles", "10001");
    Press(dialog, "Parallel Test");
    EXPECT_EQ(message, "Out of range 1 - 10000");

    Type(dialog, "cycles", "2");
    Press(dialog, "Parallel Test");
    const std::pair<const char*, const char*> results[] = {
        {"PASS", "2/2"}, {"FAIL", "0/2"}, {"ERR:GETANSWER", "1/2"}};
    for (int row = 0; row < 3; ++row) {
      EXPECT_EQ(Cell(dialog, "units", row, 5), results[row].first) << row;
      EXPECT_EQ(Cell(dialog, "units", row, 6), results[row].second) << row;
    }

    SelectRow(dialog, "units", 1);
    AnswerDialogs({[](QWidget& input) {
      Type(input, "editValue", "#sys -o set -p user --name admin --password secret");
      Press(input, "OK");
    }});
    Press(dialog, "Set Command");
    EXPECT_THAT(Cell(dialog, "units", 1, 4), EndsWith("--password ****"));
    AnswerDialogs({[](QWidget& input) {
      // The old command isn't shown because it holds a password. OK with the empty field then
      // keeps it, as the unchanged cell shows.
      EXPECT_EQ(Child<QLineEdit>(input, "editValue").text(), "");
      Press(input, "OK");
    }});
    Press(dialog, "Set Command");
    EXPECT_THAT(Cell(dialog, "units", 1, 4), EndsWith("--password ****"));
    Press(dialog, "Single Test");
    EXPECT_EQ(Cell(dialog, "units", 1, 5), "FAIL");
    EXPECT_FALSE(Child<QPlainTextEdit>(dialog, "log").toPlainText().contains("secret"));

    SelectRow(dialog, "units", 0);
    Press(dialog, "Remove Unit");
    EXPECT_EQ(Child<QTableWidget>(dialog, "units").rowCount(), 2);
  }
  EXPECT_EQ(paused, std::chrono::seconds(3 * 5));
  // Removing the first unit moves the others up, so the third programmer is now U1. U0 is the one
  // with the password in its command, which therefore isn't stored. No U2 may remain, or the
  // removed count would come back at the next start.
  EXPECT_EQ(store.Text("StressTest", "U1_Settings"), links[2]);
  EXPECT_EQ(store.Text("StressTest", "U0_Command"), "");
  EXPECT_EQ(store.Text("StressTest", "U2_Model"), "");
  EXPECT_EQ(store.Text("Data", "Comm Settings"), links[0]);  // the project's programmer stays
}

}  // namespace
}  // namespace qz
