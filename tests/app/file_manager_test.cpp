// File manager, hex viewer and volatile memory as users work with them, on a simulated programmer.
#include <QDir>
#include <QElapsedTimer>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <QProgressBar>
#include <QPushButton>
#include <QScrollBar>
#include <QTabBar>
#include <QtTest/QTest>
#include <fstream>

#include "app/tools/file_list.h"
#include "app/tools/file_manager_dialog.h"
#include "app/tools/file_pane.h"
#include "app/tools/hex_table.h"
#include "app/tools/hex_viewer_dialog.h"
#include "app/tools/volatile_memory_dialog.h"
#include "cipher/cipher_file.h"
#include "comm/core/link.h"
#include "common/windows/busy.h"
#include "image/core/image_file.h"
#include "tests/app/main_window_fixture.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;

// Insists that a user could press the button at this moment. A failed ASSERT leaves only this
// helper; the calling test goes on.
void Click(QWidget& parent, const char* name) {
  auto* button = parent.findChild<QAbstractButton*>(name);
  ASSERT_TRUE(button && button->isVisible() && button->isEnabled()) << name;
  QTest::mouseClick(button, Qt::LeftButton);
}

class ToolsTest : public testing::TestWithParam<const char*> {
 protected:
  ToolsTest() {
    // The workspace is the folder `pc`, so the local pane opens there. Two sites are present,
    // which gives the volatile memory window its two tabs.
    state.settings.workspace = PathToUtf8(pc.Path());
    state.settings.model = "QZ-PRG02A";
    state.sites[0].present = state.sites[1].present = true;
  }

  // Takes the serial settings for a channel other than "LAN". Tests call it before they open a
  // window, and again after comm.Close() to replace a lost link.
  void OpenLink(const std::string& channel = "LAN") {
    ASSERT_TRUE(comm.Open(channel,
                          channel == "LAN" ? simulator.LanSettings() : simulator.SerialSettings()));
  }

  // Answers each message box that comes up: `button` closes it. Its text is kept.
  DialogAnswers::Answer Message(QMessageBox::StandardButton button = QMessageBox::Ok) {
    return [this, button](QWidget& dialog) {
      auto* box = qobject_cast<QMessageBox*>(&dialog);
      ASSERT_TRUE(box);
      messages.push_back(box->text().toStdString());
      QTest::mouseClick(box->button(button), Qt::LeftButton);
    };
  }

  // The order of these members matters: the simulator is built on the card folder, the log on the
  // settings in `state`, and Comm on the log. They are destroyed the other way round, so none
  // outlives what it uses.
  TestFolder card, pc;
  ProgrammerSimulator simulator{{.card = card.Path(), .model = 0x10002}};
  ProjectState state;
  Log log{state.settings};
  Comm comm{[] { return std::make_unique<Link>(); }, log,
            [] {
              BusyScope busy;
              return true;
            }};
  std::vector<std::string> messages;
};

// Drives the file manager through mouse and keyboard: `local` shows the folder `pc` and `remote`
// the simulator's card. The helpers address list entries by the name in their first column.
// Results are read from the panes as well as from the two folders on disk.
class FileManagerTest : public ToolsTest {
 protected:
  // May be called again within a test. The new window replaces the old one, so both pane pointers
  // have to be fetched afresh. The short wait lets the event loop run before a test looks at the
  // panes.
  void Open() {
    window = std::make_unique<CQZ_FileManagerDlg>(state, comm, orders, nullptr);
    window->show();
    QTest::qWait(1);
    local = window->findChild<FilePane*>("local");
    remote = window->findChild<FilePane*>("remote");
  }

  std::vector<std::string> Names(FilePane& pane) {
    std::vector<std::string> names;
    for (int row = 0; row < pane.List().topLevelItemCount(); ++row)
      names.push_back(pane.List().topLevelItem(row)->text(0).toStdString());
    return names;
  }
  // Scrolls first, because a click reaches just the visible part of the list and the rectangle is
  // relative to it. A missing name fails the test and gives a null point.
  QPoint Place(FilePane& pane, const char* name) {
    const auto items = pane.List().findItems(name, Qt::MatchExactly);
    EXPECT_EQ(items.size(), 1) << name;
    if (items.empty()) return {};
    pane.List().scrollToItem(items.front());
    return pane.List().visualItemRect(items.front()).center();
  }
  // The first click carries no modifier and so drops the earlier selection; the clicks after it
  // hold Ctrl and add to it.
  void Select(FilePane& pane, const std::vector<const char*>& names) {
    Qt::KeyboardModifiers keys = Qt::NoModifier;
    for (const char* const name : names) {
      QTest::mouseClick(pane.List().viewport(), Qt::LeftButton, keys, Place(pane, name));
      keys = Qt::ControlModifier;
    }
  }
  // Sends the single click first, as a real mouse would, so the entry is already current when the
  // double click arrives.
  void DoubleClick(FilePane& pane, const char* name) {
    const QPoint place = Place(pane, name);
    QTest::mouseClick(pane.List().viewport(), Qt::LeftButton, {}, place);
    QTest::mouseDClick(pane.List().viewport(), Qt::LeftButton, {}, place);
  }
  void Press(FilePane& pane, Qt::Key key) { QTest::keyClick(&pane.List(), key); }
  bool Enabled(QWidget& parent, const char* name) {
    return parent.findChild<QWidget*>(name)->isEnabled();
  }

  // Kept outside the window so that the sort orders last from one Open to the next.
  CQZ_FileManagerDlg::Orders orders;
  std::unique_ptr<CQZ_FileManagerDlg> window;
  FilePane* local = nullptr;
  FilePane* remote = nullptr;
};

// All files of a folder to the programmer and back into another one.
TEST_P(FileManagerTest, FolderThereAndBack) {
  OpenLink(GetParam());
  std::filesystem::create_directory(pc / "there");
  std::filesystem::create_directory(pc / "back");
  // Contents that a careless transfer would spoil: one byte, 40000 bytes of 0x1A, which Windows
  // text mode takes for the end of a file, with text behind them, and nothing but zeros.
  const std::map<std::string, std::string> contents = {
      {"one.bin", "1"},
      {"long.bin", std::string(40000, '\x1A') + "end"},
      {"zero.bin", std::string(1024, '\0')}};
  for (const auto& [name, bytes] : contents) WriteFile(pc / "there" / name, bytes);
  Open();

  DoubleClick(*local, "there");
  EXPECT_EQ(local->Folder(), PathToUtf8(pc / "there"));
  local->List().setFocus();
  QTest::keyClick(&local->List(), Qt::Key_A, Qt::ControlModifier);  // with the parent entry
  DoubleClick(*remote, "images");
  // Answers have to be registered before the action that brings up the dialog, because that action
  // returns only once the dialog is closed.
  AnswerDialogs({[](QWidget& dialog) {
    QTest::keyClicks(dialog.findChild<QLineEdit*>("editValue"), "new");
    QTest::keyClick(&dialog, Qt::Key_Return);
  }});
  Click(*remote, "makeFolder");
  Press(*remote, Qt::Key_Return);  // the cursor is on the new folder
  EXPECT_EQ(remote->Folder(), "\\images\\new");

  auto* bar = window->findChild<QProgressBar*>("transferBar");
  std::vector<int> shown;
  QObject::connect(bar, &QProgressBar::valueChanged, [&](int value) {
    // A value of 0 or less may arrive while the bar is hidden; real progress has to be visible.
    EXPECT_TRUE(value <= 0 || bar->isVisible());
    shown.push_back(value);
  });
  // The parent entry is still selected from Ctrl+A. It must be passed over without a message, as
  // the empty `messages` at the end confirms.
  Click(*window, "send");
  EXPECT_FALSE(bar->isVisible());
  EXPECT_GT(shown.size(), 5);
  EXPECT_THAT(Names(*remote), ElementsAre("..", "long.bin", "one.bin", "zero.bin"));
  for (const auto& [name, bytes] : contents)
    EXPECT_EQ(ReadFile(card / "images/new" / name), bytes) << name;

  Click(*local, "up");
  // After going up, the cursor stands on the folder just left.
  EXPECT_EQ(local->List().currentItem()->text(0), "there");
  DoubleClick(*local, "back");
  Select(*remote, {"long.bin", "one.bin", "zero.bin"});
  Click(*window, "receive");
  EXPECT_THAT(Names(*local), ElementsAre("..", "long.bin", "one.bin", "zero.bin"));
  for (const auto& [name, bytes] : contents) EXPECT_EQ(ReadFile(pc / "back" / name), bytes) << name;
  EXPECT_THAT(messages, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Channels, FileManagerTest, testing::Values("LAN", "COM"));

// A suite of its own, so that these tests run over LAN alone; those of FileManagerTest run once
// for each channel.
class FileManager : public FileManagerTest {};
INSTANTIATE_TEST_SUITE_P(Lan, FileManager, testing::Values("LAN"));

TEST_P(FileManager, AsksBeforeItOverwritesAndDeletes) {
  OpenLink();
  for (const char* const name : {"a.bin", "b.bin"}) {
    WriteFile(pc / name, "new");
    WriteFile(card / name, "old");
  }
  Open();
  Select(*local, {"a.bin", "b.bin"});
  // The answers are used up in order: No keeps the old a.bin, and Yes replaces b.bin. A refusal
  // for one file doesn't end the transfer.
  AnswerDialogs({Message(QMessageBox::No), Message(QMessageBox::Yes)});
  Click(*window, "send");
  EXPECT_EQ(ReadFile(card / "a.bin"), "old");
  EXPECT_EQ(ReadFile(card / "b.bin"), "new");
  EXPECT_EQ(messages.front(),
            "A a.bin file with the same name already exists in the destination. Overwrite?");

  messages.clear();
  Select(*remote, {"a.bin"});
  AnswerDialogs({Message(QMessageBox::No), Message(QMessageBox::Yes)});
  Click(*remote, "remove");
  EXPECT_TRUE(std::filesystem::exists(card / "a.bin"));
  // The button was answered with No, so the file is still there for the Delete key, which must ask
  // the same question.
  Press(*remote, Qt::Key_Delete);
  EXPECT_FALSE(std::filesystem::exists(card / "a.bin"));
  EXPECT_EQ(remote->List().currentItem()->text(0), "b.bin");  // the cursor stays in its place
  EXPECT_THAT(messages, ElementsAre("Are you sure you want to delete \"a.bin\"?",
                                    "Are you sure you want to delete \"a.bin\"?"));

  // A folder with files stays, the others go.
  messages.clear();
  std::filesystem::create_directory(pc / "full");
  WriteFile(pc / "full/x", "");
  Press(*local, Qt::Key_F5);
  // The parent entry is selected too but isn't counted, hence "these 3 files". The second answer
  // is for the message about the folder that can't be removed because it holds a file.
  Select(*local, {"..", "full", "a.bin", "b.bin"});
  AnswerDialogs({Message(QMessageBox::Yes), Message()});
  Click(*local, "remove");
  EXPECT_THAT(messages, ElementsAre("Are you sure you want to delete these 3 files?",
                                    StartsWith("The specified file or directory could not")));
  EXPECT_THAT(Names(*local), ElementsAre("..", "full"));
}

// Also when both seem to be the same; and letter case makes no other file.
TEST_P(FileManager, OverwritesWhatItAskedAbout) {
  OpenLink();
  const std::vector<std::uint8_t> bytes(5000, 'x');
  // The end address is inclusive: 0 to 4999 are the 5000 bytes. WriteImageFile gives a false value
  // when it succeeds.
  const OUTPUTBLOCK block = {BlockType::Data, 0, 4999, 0, bytes};
  ASSERT_FALSE(WriteImageFile(PathToUtf8(pc / "good.qzi"), {.blocks = {&block, 1}}));
  const std::string good = ReadFile(pc / "good.qzi").value();
  WriteFile(card / "good.qzi", good);
  WriteFile(card / "cut.qzi", good);
  // The cut file begins exactly like the whole one, so a look at the beginning alone can't tell
  // them apart.
  WriteFile(pc / "cut.qzi", good.substr(0, 2000));
  WriteFile(card / "dump_flash.bin", "new");
  WriteFile(pc / "dump_FLASH.bin", "old");
  Open();

  Select(*local, {"good.qzi"});
  AnswerDialogs({Message(QMessageBox::Yes)});
  Click(*window, "send");
  // Both sides hold the same image, yet after a Yes the send command must really go out.
  EXPECT_THAT(simulator.Commands(), Contains(HasSubstr("-o send -f \\good.qzi")));

  Select(*remote, {"cut.qzi", "dump_flash.bin"});
  AnswerDialogs({Message(QMessageBox::Yes), Message(QMessageBox::Yes)});
  Click(*window, "receive");
  EXPECT_EQ(messages.size(), 3u);
  EXPECT_EQ(ReadFile(pc / "cut.qzi"), good);
  // The bytes land in the file that is already there, which keeps its own spelling; the list below
  // must not show a second entry.
  EXPECT_EQ(ReadFile(pc / "dump_FLASH.bin"), "new");
  EXPECT_THAT(Names(*local), ElementsAre("..", "cut.qzi", "dump_FLASH.bin", "good.qzi"));
}

TEST_P(FileManager, ButtonsFollowTheSelection) {
  OpenLink();
  WriteFile(pc / "a.bin", "a");
  std::filesystem::create_directory(pc / "folder");
  Open();
  // The programmer's pane starts at its root, which has no parent.
  EXPECT_FALSE(Enabled(*remote, "up"));
  EXPECT_TRUE(Enabled(*local, "up"));
  // The first of the pair tells whether both removing and the hex dump are possible, the second
  // whether sending is.
  const auto enabled = [&](const std::vector<const char*>& names) {
    Select(*local, names);
    return std::pair(Enabled(*local, "remove") && Enabled(*local, "hexDump"),
                     Enabled(*window, "send"));
  };
  EXPECT_EQ(enabled({".."}), std::pair(false, false));
  EXPECT_EQ(enabled({"a.bin"}), std::pair(true, true));
  // A folder in the selection prevents sending, though it can be removed.
  EXPECT_EQ(enabled({"folder", "a.bin"}), std::pair(true, false));
  EXPECT_FALSE(Enabled(*remote, "checksums"));
}

TEST_P(FileManager, SortsByItsColumnsAndRemembers) {
  OpenLink();
  WriteFile(pc / "a.bin", "long");
  WriteFile(pc / "b.bin", "s");
  Open();
  QHeaderView* header = local->List().header();
  // Clicks 20 pixels inside the size column, clear of the edge where a drag would change its
  // width. By size b.bin with 1 byte comes before a.bin with 4, the reverse of their order by
  // name.
  QTest::mouseClick(header->viewport(), Qt::LeftButton, {},
                    {header->sectionViewportPosition(1) + 20, header->height() / 2});
  EXPECT_THAT(Names(*local), ElementsAre("..", "b.bin", "a.bin"));
  // This second window has only `orders` to learn the sorting from.
  Open();
  EXPECT_THAT(Names(*local), ElementsAre("..", "b.bin", "a.bin"));
}

TEST_P(FileManager, TypedFolders) {
  OpenLink();
  Open();
  const auto type = [&](const char* text) {
    auto* edit = remote->findChild<QLineEdit*>("folder");
    edit->setFocus();
    edit->selectAll();
    QTest::keyClicks(edit, text);
    QTest::keyClick(edit, Qt::Key_Return);
    return edit->text().toStdString();
  };
  // The closing backslash is dropped from the typed text.
  EXPECT_EQ(type("\\images\\"), "\\images");
  AnswerDialogs({Message()});
  // When the folder can't be listed, both the field and the pane fall back to the last good one,
  // and the window stays open.
  EXPECT_EQ(type("\\none"), "\\images");
  EXPECT_THAT(messages, ElementsAre(StartsWith("Could not retrieve the file list.")));
  EXPECT_EQ(remote->Folder(), "\\images");
  EXPECT_TRUE(window->isVisible());
}

TEST_P(FileManager, ReceivesNothingIntoTheProgramsFolderUnasked) {
  OpenLink();
  // The added "." spells the same folder differently, so comparing the two paths as plain text
  // would miss the match. The local pane then starts in the user's home folder instead.
  state.folders.program = pc.Path() / ".";  // a new user's workspace
  Open();
  EXPECT_EQ(local->Folder(), QDir::homePath().toStdString());
}

TEST_P(FileManager, LongNamesLeaveTheSizesInView) {
  OpenLink();
  WriteFile(pc / (std::string(200, 'n') + ".bin"), "a");
  Open();
  window->resize(1000, 500);
  Show(*window, "file_manager_long_name");
  EXPECT_LE(local->List().columnWidth(0) + local->List().columnWidth(1),
            local->List().viewport()->width());
}

// Files may go to one side only; both can be looked at.
TEST_P(FileManager, EachAccessRightLetsItsUserChangeOneSide) {
  OpenLink();
  WriteFile(pc / "a.bin", "a");
  WriteFile(card / "b.bin", "b");
  for (const bool toProgrammer : {true, false}) {
    SCOPED_TRACE(toProgrammer);
    // The rights are set before Open, so each round judges a fresh window. Upload covers sending
    // and changes on the programmer; download covers receiving and changes on the PC.
    state.rights[UI_UPLOAD] = toProgrammer;
    state.rights[UI_DOWNLOAD] = !toProgrammer;
    Open();
    Select(*local, {"a.bin"});
    Select(*remote, {"b.bin"});
    EXPECT_EQ(Enabled(*window, "send"), toProgrammer);
    EXPECT_EQ(Enabled(*window, "receive"), !toProgrammer);
    for (const char* const name : {"makeFolder", "remove"}) {
      EXPECT_EQ(Enabled(*remote, name), toProgrammer) << name;
      EXPECT_EQ(Enabled(*local, name), !toProgrammer) << name;
    }
    for (const char* const name : {"files", "folder", "refresh", "hexDump"}) {
      EXPECT_TRUE(Enabled(*remote, name) && Enabled(*local, name)) << name;
    }
  }
}

TEST_P(FileManager, OperatorsSendEncipheredFilesOnly) {
  OpenLink();
  // With the protection enabled and no password entered, the window works in operator mode and
  // says so as soon as it opens.
  ASSERT_TRUE(comm.Execute("#sys -o set -p protection --password sesame --enable yes"));
  WriteFile(pc / "plain.bin", "secret");
  // An empty file that merely bears the ending is refused just like the plain one.
  WriteFile(pc / "upper.QZEF", "");
  ASSERT_TRUE(EncipherFile(pc / "plain.bin", pc / "My.bin.qzef", DeriveCipherKey("lemon")).ok);
  AnswerDialogs({Message()});
  Open();
  EXPECT_THAT(messages, ElementsAre(HasSubstr("transfer only encrypted file to the programmer")));

  for (const char* const name : {"plain.bin", "upper.QZEF"}) {
    messages.clear();
    Select(*local, {name});
    AnswerDialogs({Message()});
    Click(*window, "send");
    EXPECT_THAT(messages,
                ElementsAre("In operator mode you can transfer only encrypted file (.qzef)"));
  }
  messages.clear();
  Select(*local, {"My.bin.qzef"});
  AnswerDialogs({Message()});
  Click(*window, "send");
  // The file arrives deciphered: it loses the .qzef ending, and its name turns to lower case, from
  // My.bin to my.bin.
  EXPECT_THAT(messages, ElementsAre("The file has been decrypted to \\my.bin"));
  EXPECT_EQ(ReadFile(card / "my.bin"), "secret");
}

// A programmer that doesn't tell its user must not open the way for plain files. Once it does, an
// administrator has all of it.
TEST_P(FileManager, AsksForTheUserUntilTheProgrammerTells) {
  OpenLink();
  WriteFile(pc / "plain.bin", "text");
  simulator.AddFault("fail -p user");
  // One message comes from Open, the other from the send, which asks for the user again and stops
  // when it gets no answer.
  AnswerDialogs({Message(), Message()});
  Open();
  Select(*local, {"plain.bin"});
  Click(*window, "send");
  EXPECT_THAT(messages, ElementsAre("Could not communicate with the instrument.",
                                    "Could not communicate with the instrument."));
  EXPECT_FALSE(std::filesystem::exists(card / "plain.bin"));
  simulator.ClearFaults();
  // The selection is unchanged, so this click repeats the same send now that the question is
  // answered.
  Click(*window, "send");
  EXPECT_TRUE(std::filesystem::exists(card / "plain.bin"));
}

TEST_P(FileManager, EnterAloneDeletesNothing) {
  OpenLink();
  WriteFile(card / "a.bin", "old");
  Open();
  Select(*remote, {"a.bin"});
  // Return presses the default button of the question, which therefore must not be the one that
  // deletes.
  AnswerDialogs({[](QWidget& question) { QTest::keyClick(&question, Qt::Key_Return); }});
  Press(*remote, Qt::Key_Delete);
  EXPECT_TRUE(std::filesystem::exists(card / "a.bin"));
}

TEST_P(FileManager, TellsOfAFolderThatIsTooLongToList) {
  OpenLink();
  std::filesystem::create_directory(card / "full");
  // The names have 41 to 43 characters, 42890 in all, which is more than the programmer's list can
  // carry.
  for (int i = 0; i < 1000; ++i)
    std::ofstream(card / "full" / (std::string(40, 'n') + std::to_string(i)));
  Open();
  AnswerDialogs({Message()});
  remote->findChild<QLineEdit*>("folder")->setText("\\full");
  QTest::keyClick(remote->findChild<QLineEdit*>("folder"), Qt::Key_Return);
  EXPECT_THAT(messages, ElementsAre(HasSubstr("more files than the programmer can list")));
  // A list that would be incomplete isn't shown; the pane stays at the root.
  EXPECT_EQ(remote->Folder(), "\\");
}

TEST_P(FileManager, LostLinkEndsTheTransfer) {
  OpenLink();
  for (const char* const name : {"a.bin", "b.bin", "c.bin"})
    WriteFile(pc / name, std::string(3000, 'x'));
  Open();
  Select(*local, {"a.bin", "b.bin", "c.bin"});
  // a.bin goes through, then the link drops at the send command for b.bin. The one message names
  // the file at which the transfer ended.
  simulator.AddFault("drop #fs -o send -f \\b.bin");
  simulator.AddFault("drop@2 ping");  // the first one ends the transfer of a.bin
  AnswerDialogs({Message()});
  Click(*window, "send");
  EXPECT_THAT(messages,
              ElementsAre(HasSubstr("Could not communicate with the instrument.\n\nb.bin:")));
  EXPECT_FALSE(window->findChild<QProgressBar*>("transferBar")->isVisible());

  // With a new link the work goes on.
  messages.clear();
  // The lost link has to be closed before another is opened on the same Comm. The window stays the
  // same throughout and must recover with a refresh.
  comm.Close();
  OpenLink();
  Click(*remote, "refresh");
  EXPECT_TRUE(remote->Contains("a.bin"));
  Select(*local, {"c.bin"});
  Click(*window, "send");
  EXPECT_TRUE(remote->Contains("c.bin"));
  EXPECT_THAT(messages, IsEmpty());
}

// The programmer takes no names with blanks.
TEST_P(FileManager, FailuresDontStopTheOthers) {
  OpenLink();
  WriteFile(pc / "a.bin", "a");
  WriteFile(pc / "name with blanks", "b");
  WriteFile(pc / "z.bin", "z");
  Open();
  Select(*local, {"a.bin", "name with blanks", "z.bin"});
  AnswerDialogs({Message()});
  Click(*window, "send");
  EXPECT_THAT(messages, ElementsAre("Could not transfer the file.\n\nname with blanks: The "
                                    "programmer can't take this name."));
  EXPECT_TRUE(remote->Contains("a.bin") && remote->Contains("z.bin"));

  // However many fail, the message fits the screen.
  std::filesystem::create_directory(pc / "bad");
  // Creates 15 files, "a x" to "o x". The message lists the first ten, up to "j x", and sums up
  // the rest as "(5 more)".
  for (char name = 'a'; name < 'p'; ++name) WriteFile(pc / "bad" / (name + std::string(" x")), "");
  Press(*local, Qt::Key_F5);
  DoubleClick(*local, "bad");
  QTest::keyClick(&local->List(), Qt::Key_A, Qt::ControlModifier);
  AnswerDialogs({Message()});
  Click(*window, "send");
  EXPECT_THAT(messages.back(), testing::EndsWith("j x: The programmer can't take this name.\n"
                                                 "(5 more)"));
}

TEST_P(FileManager, Checksums) {
  OpenLink();
  // The usual check text for CRC-32, whose known result is cbf43926.
  WriteFile(card / "a.txt", "123456789");
  Open();
  Select(*remote, {"a.txt"});
  AnswerDialogs({Message()});
  Click(*remote, "checksums");
  EXPECT_THAT(messages, ElementsAre("Filename: a.txt\nSize: 9 bytes\nMD5: "
                                    "h25f9e794323b453885f5181f1b624d0b\nCRC32: hcbf43926"));
}

TEST_P(FileManager, HexDumpByDoubleClickAndKey) {
  OpenLink();
  WriteFile(card / "a.txt", "Hello");
  Open();
  int opened = 0;
  // Counts the viewers it closes, so the test can tell that the double click and the Return key
  // opened one each.
  const auto look = [&opened](QWidget& dialog) {
    ASSERT_TRUE(qobject_cast<CQZ_FileHexViewer*>(&dialog));
    auto* dump = dialog.findChild<HexTable*>("dump");
    ASSERT_EQ(dump->rowCount(), 1);
    EXPECT_EQ(dump->item(0, 1)->text(), "48 65 6C 6C 6F");
    EXPECT_EQ(dump->item(0, 2)->text(), "Hello");
    ++opened;
    Click(dialog, "exit");
  };
  AnswerDialogs({look, look});
  DoubleClick(*remote, "a.txt");
  Press(*remote, Qt::Key_Return);
  EXPECT_EQ(opened, 2);
}

// Opens the viewer directly on a byte source, so no link is needed. Positions are checked through
// the address of the top row and through the address field, which follows the cursor.
class HexViewer : public ToolsTest {
 protected:
  void Open(const HexSource& source) {
    window = std::make_unique<CQZ_FileHexViewer>(state, source, nullptr);
    window->show();
    dump = window->findChild<HexTable*>("dump");
    address = window->findChild<QLineEdit*>("address");
  }
  // Gives an empty text when the table has no rows, as for an address range without data.
  std::string Top() {
    return dump->rowCount() ? dump->item(0, 0)->text().toStdString() : std::string();
  }
  void GoTo(const char* text) {
    address->selectAll();
    QTest::keyClicks(address, text);
    Click(*window, "goTo");
  }

  std::unique_ptr<CQZ_FileHexViewer> window;
  HexTable* dump = nullptr;
  QLineEdit* address = nullptr;
};
INSTANTIATE_TEST_SUITE_P(Lan, HexViewer, testing::Values("LAN"));

TEST_P(HexViewer, Scrolls) {
  WriteFile(pc / "a.bin", std::string(1000, 'x'));
  Open(PcFileSource(PathToUtf8(pc / "a.bin"), 1000));
  // 18 rows of 16 bytes make a page of 288 = 0x120 bytes, which is the step of the page keys
  // below.
  EXPECT_EQ(dump->rowCount(), 18);
  // Returns the top row's address and then the cursor's, so a moved cursor can be told from a
  // scrolled view.
  const auto press = [&](Qt::Key key) {
    QTest::keyClick(dump, key);
    return Top() + " " + address->text().toStdString();
  };
  EXPECT_EQ(press(Qt::Key_Down), "00000000 H010");
  EXPECT_EQ(press(Qt::Key_Up), "00000000 H000");
  EXPECT_EQ(press(Qt::Key_Up), "00000000 H000");
  EXPECT_EQ(press(Qt::Key_PageDown), "00000120 H120");
  // The cursor is already in the top row, so the view has to move back by one row, from 0x120 to
  // 0x110.
  EXPECT_EQ(press(Qt::Key_Up), "00000110 H110");
  // A whole page up from 0x110 would lead below 0, so it stops at the beginning.
  EXPECT_EQ(press(Qt::Key_PageUp), "00000000 H000");
  // Row 17 is the last one in view, at 0x110. The next Down takes the cursor to 0x120 and scrolls
  // the view by a single row.
  QTest::mouseClick(dump->viewport(), Qt::LeftButton, {},
                    dump->visualItemRect(dump->item(17, 0)).center());
  EXPECT_EQ(press(Qt::Key_Down), "00000010 H120");
  // More pages than the file has. The view stops at the last row, 0x3E0 = 992, which holds the
  // remaining 8 of the 1000 bytes.
  for (int i = 0; i < 5; ++i) press(Qt::Key_PageDown);
  EXPECT_EQ(Top(), "000003E0");
  EXPECT_EQ(dump->item(0, 1)->text(), "78 78 78 78 78 78 78 78");
}

TEST_P(HexViewer, AddressesDontBeginAgain) {
  const auto path = pc / "large.bin";
  WriteFile(path, "");
  // The file reaches beyond 4 GB, so the end of the data can't stop the viewer. With addresses of
  // 32 bits, the row after FFFFFFF0 would begin again at 0; exactly two rows must appear.
  std::filesystem::resize_file(path, 0x100001000);
  Open(PcFileSource(PathToUtf8(path), 0xFFFFFFFF));
  GoTo("HFFFFFFE0");
  EXPECT_EQ(Top(), "FFFFFFE0");
  EXPECT_EQ(dump->rowCount(), 2);
}

TEST_P(HexViewer, ImageRangeAndItsBounds) {
  const std::string path = PathToUtf8(pc / "a.qzi");
  const std::vector<std::uint8_t> bytes(600, 0xA5);
  const OUTPUTBLOCK block = {BlockType::Data, 0x8000, 0x8000 + 599, 0, bytes};
  ASSERT_FALSE(WriteImageFile(path, {.blocks = {&block, 1}}));
  Open(ImageSource(path, 0x8000, 600));
  EXPECT_EQ(Top(), "00008000");
  // An address within a row is rounded down to a multiple of 16, in the view and in the field
  // alike.
  GoTo("H8123");
  EXPECT_EQ(Top(), "00008120");
  EXPECT_EQ(address->text(), "H8120");
  // The range is 0x8000 to 0x8000 + 599 = 0x8257. H7FFF and H8258 lie just outside it on either
  // side, and neither may move the view.
  AnswerDialogs({Message(), Message()});
  GoTo("H7FFF");
  GoTo("H8258");
  EXPECT_THAT(messages, ElementsAre("Out of range 8000 - 8257", "Out of range 8000 - 8257"));
  EXPECT_EQ(Top(), "00008120");

  Open(ImageSource(path, 0x9000, 16));  // no record holds it
  EXPECT_EQ(dump->rowCount(), 0);
}

// Runs the volatile memory window against the simulator on both channels. Open also opens the
// link, so a test needs no OpenLink of its own; faults are added after it, once the window has
// come up.
class VolatileMemory : public ToolsTest {
 protected:
  void Open() {
    OpenLink(GetParam());
    window = std::make_unique<CQZ_VolatileMem>(state, comm, nullptr);
    window->show();
    QTest::qWait(1);
    memory = window->findChild<HexTable*>("memory");
  }
  // Fills in the edit dialog.
  static DialogAnswers::Answer Edit(const char* start, const char* end, const char* pattern,
                                    bool allSites) {
    return [=](QWidget& dialog) {
      dialog.findChild<QLineEdit*>("start")->setText(start);
      dialog.findChild<QLineEdit*>("end")->setText(end);
      dialog.findChild<QLineEdit*>("pattern")->setText(pattern);
      if (allSites)
        QTest::mouseClick(dialog.findChild<QAbstractButton*>("allSites"), Qt::LeftButton);
      QTest::keyClick(&dialog, Qt::Key_Return);
      // If the dialog refuses the input it stays open, and Escape closes it so that the test can't
      // hang in it.
      if (dialog.isVisible()) QTest::keyClick(&dialog, Qt::Key_Escape);
    };
  }

  std::unique_ptr<CQZ_VolatileMem> window;
  HexTable* memory = nullptr;
};
INSTANTIATE_TEST_SUITE_P(Channels, VolatileMemory, testing::Values("LAN", "COM"));

TEST_P(VolatileMemory, EditsARow) {
  Open();
  // 32 rows of 16 bytes are the 512 addresses H000 to H1FF.
  ASSERT_EQ(memory->rowCount(), 32);
  // Row 3 begins at 3 * 16 = 0x30; the dialog must offer exactly this row as its range.
  memory->selectRow(3);
  AnswerDialogs({[](QWidget& dialog) {
    EXPECT_EQ(dialog.findChild<QLineEdit*>("start")->text(), "H030");
    EXPECT_EQ(dialog.findChild<QLineEdit*>("end")->text(), "H03F");
    auto* pattern = dialog.findChild<QLineEdit*>("pattern");
    EXPECT_TRUE(pattern->text().startsWith("h00 h00"));
    // Mixes decimal and hex numbers as well as separators. The three bytes are repeated over the
    // 16 of the row: five times in full, then 01 once more.
    pattern->setText("1, 2 h03");
    QTest::keyClick(&dialog, Qt::Key_Return);
  }});
  Click(*window, "edit");
  EXPECT_EQ(memory->item(3, 1)->text(), "01 02 03 01 02 03 01 02 03 01 02 03 01 02 03 01");
  EXPECT_EQ(memory->SelectedRow(), 3);

  auto* sites = window->findChild<QTabBar*>("sites");
  ASSERT_EQ(sites->count(), 2);
  QTest::mouseClick(sites, Qt::LeftButton, {}, sites->tabRect(1).center());
  // The edit was for the first site alone, so the second still shows zeros.
  EXPECT_TRUE(memory->item(3, 1)->text().startsWith("00"));
}

TEST_P(VolatileMemory, FillsAllSites) {
  Open();
  // Forgets the commands from opening the window, so that only those of the edit are counted.
  simulator.ClearCommands();
  AnswerDialogs({Edit("H0", "H1FF", "h55 hAA", true)});
  Click(*window, "edit");
  int writes = 0;
  for (const std::string& command : simulator.Commands())
    writes += command.starts_with("#volatile -o write");
  // 512 bytes for each of two sites are 1024 in all, so a write carries 32 bytes.
  EXPECT_EQ(writes, 32);
  window->findChild<QTabBar*>("sites")->setCurrentIndex(1);
  // The pattern has two bytes and starts at H0, so the last address, H1FF, gets the second one,
  // AA.
  EXPECT_TRUE(memory->item(31, 1)->text().endsWith("55 AA"));
}

TEST_P(VolatileMemory, RefusesAWrongRange) {
  Open();
  simulator.ClearCommands();
  // The second answer is for the message that the wrong range brings up while the edit dialog is
  // still open.
  AnswerDialogs({Edit("H20", "H10", "1", false), Message()});
  Click(*window, "edit");
  EXPECT_THAT(messages, ElementsAre("Invalid start/end address range."));
  for (const std::string& command : simulator.Commands())
    EXPECT_FALSE(command.starts_with("#volatile -o write")) << command;
}

TEST_P(VolatileMemory, AFailedSiteDoesntStopTheOthers) {
  Open();
  // Makes the writes for site 1 fail and leaves those for site 2 alone. One message must do for
  // the whole site, and the other must still be filled to its end.
  simulator.AddFault("fail #volatile -o write -s 1");
  AnswerDialogs({Edit("H0", "H1FF", "1", true), Message()});
  Click(*window, "edit");
  EXPECT_THAT(messages, ElementsAre("Could not write the volatile memory of site 1."));
  EXPECT_EQ(memory->rowCount(), 32);
  window->findChild<QTabBar*>("sites")->setCurrentIndex(1);
  EXPECT_TRUE(memory->item(31, 1)->text().endsWith("01 01"));
}

TEST_F(MainWindowTest, OpensFileManagerAndVolatileMemory) {
  // The settings have to be stored before Open, where the main window comes up with them.
  store.SetText("Data", "Model", "QZ-PRG01A");
  store.SetText("Data", "Comm Port", "LAN");
  store.SetText("Data", "Comm Settings", "127.0.0.1:2101");
  // Two bytes in place of 128.
  programmer.replies["#volatile -o read -s 1 -a 0 -l 128"] = {"data [h00 h01]", '>'};
  Open();
  std::vector<std::string> titles;
  // Escape closes message boxes as well as windows, so one answer serves for both; the titles
  // record what came up and in which order.
  const auto close = [&titles](QWidget& dialog) {
    titles.push_back(dialog.windowTitle().toStdString());
    QTest::keyClick(&dialog, Qt::Key_Escape);
  };
  AnswerDialogs({close});
  Command(CommandId::FileManager).trigger();
  EXPECT_THAT(titles, ElementsAre("Quazel! File Manager"));

  titles.clear();
  // The short answer brings up an error first. The memory window then still appears, but without
  // rows, rather than showing two bytes as if they were a full block.
  AnswerDialogs({close, [&](QWidget& dialog) {
                   EXPECT_EQ(dialog.findChild<HexTable*>("memory")->rowCount(), 0);
                   close(dialog);
                 }});
  Command(CommandId::VolatileMemory).trigger();
  EXPECT_THAT(titles, ElementsAre("Error", "Quazel! Volatile Memory"));
}

}  // namespace
}  // namespace qz
