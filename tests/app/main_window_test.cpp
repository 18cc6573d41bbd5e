/*
 * Exercises the command rules, entry fields and profile directly, then drives the whole main
 * window as a user would, by keys, clicks and menu commands. The window tests put what they need
 * into store, state and folder, call Open() and then act, checking the state, the stored settings,
 * the log or the commands that reached the programmer. A modal dialog holds up the call that opens
 * it, so the answers are queued with AnswerDialogs beforehand, in the order in which the dialogs
 * appear. They run inside that call, so what they recorded can be checked once it returns.
 */
#include "tests/app/main_window_fixture.h"

#include <QAbstractItemView>
#include <QCheckBox>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScreen>
#include <QStackedWidget>
#include <QTableView>
#include <QTest>
#include <QToolBar>
#include <QToolButton>
#include <set>

#include "app/windows/log_window.h"
#include "app/windows/messages.h"
#include "app/windows/profile.h"
#include "app/windows/wait_notice.h"

namespace qz {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

// Asks the rules in the table themselves, without a window. A command with no rule counts as
// allowed, and separators are left out because they share one id and stand for no command.
std::set<CommandId> Allowed(const ProjectState& state) {
  std::set<CommandId> ids;
  for (const Command& command : CommandTable()) {
    if (command.id != CommandId::Separator && (!command.enabled || command.enabled(state)))
      ids.insert(command.id);
  }
  return ids;
}

// One state is changed step by step and each expectation builds on the changes before it, so the
// blocks cannot be reordered freely.
TEST(CommandTable, RulesFollowProjectLinkAndRights) {
  // These need no project, link or right, which is why they also form the base of the exact set
  // expected once all rights are gone.
  const std::set<CommandId> always = {
      CommandId::Exit,        CommandId::ProtectedMode,     CommandId::AccessMode,
      CommandId::UsersManual, CommandId::ProgrammersManual, CommandId::About};
  // These depend on a chosen model and port, with or without a project.
  const std::set<CommandId> link = {CommandId::HardwareSettings, CommandId::Terminal,
                                    CommandId::FileManager, CommandId::VolatileMemory,
                                    CommandId::Ping};
  const std::set<CommandId> steps = {CommandId::RunProject, CommandId::Connect, CommandId::Erase,
                                     CommandId::BlankCheck, CommandId::Program, CommandId::Verify,
                                     CommandId::Read};
  // These need a project that the wizard may edit, but no link.
  const std::set<CommandId> wizard = {CommandId::EditProject, CommandId::MemoryMap};

  ProjectState state;
  state.project.present = true;
  state.project.steps.fill(true);
  EXPECT_THAT(Allowed(state),
              AllOf(IsSupersetOf(always), IsSupersetOf(wizard), Contains(CommandId::HardwareModel),
                    Contains(CommandId::MiscSettings), Not(Contains(CommandId::Connections)),
                    Not(Contains(CommandId::ResetStatistics))));
  // A project with all its steps is not enough: without a model and a port nothing that talks to
  // the programmer is allowed.
  for (const auto& group : {link, steps}) {
    for (const CommandId id : group) EXPECT_THAT(Allowed(state), Not(Contains(id)));
  }

  state.settings.model = "QZ-PRG02A";
  state.settings.commPort = "LAN";
  EXPECT_THAT(Allowed(state),
              AllOf(IsSupersetOf(link), IsSupersetOf(steps), IsSupersetOf(wizard),
                    Contains(CommandId::Connections), Contains(CommandId::ResetStatistics)));
  // Connections depends on the model as well: with the same port, this one does not offer it. The
  // first model is put back for the checks below.
  state.settings.model = "TF-808B";
  EXPECT_THAT(Allowed(state), Not(Contains(CommandId::Connections)));
  state.settings.model = "QZ-PRG02A";

  // A project closed to the wizard can still be run; what would edit it, connections included,
  // goes away.
  state.project.wizardDisabled = true;
  EXPECT_THAT(Allowed(state),
              AllOf(IsSupersetOf(steps), Not(Contains(CommandId::EditProject)),
                    Not(Contains(CommandId::MemoryMap)), Not(Contains(CommandId::Connections))));
  state.project.wizardDisabled = false;

  // A step missing from the project takes away its own command and leaves its neighbours alone.
  state.project.steps[static_cast<std::size_t>(ProjectStep::Erase)] = false;
  EXPECT_THAT(Allowed(state), AllOf(Not(Contains(CommandId::Erase)), Contains(CommandId::Program)));

  // Clears every right. The comparison is exact, so a command that becomes available here because
  // its rule ignores the rights makes the test fail.
  state.rights = {};
  std::set<CommandId> left = always;
  left.insert(
      {CommandId::RunProject, CommandId::MemoryMap, CommandId::Connections, CommandId::Ping});
  EXPECT_EQ(Allowed(state), left);
  state.rights[UI_UPLOAD] = state.rights[UI_HARDWARE_TEST] = true;
  EXPECT_THAT(Allowed(state),
              AllOf(Contains(CommandId::FileManager), Contains(CommandId::HardwareSettings)));
}

// H10 is read as hexadecimal 16 whichever form is asked for. The form decides how the limits are
// written in the message: the same upper limit 15 appears as F or as 15.
TEST(EntryFields, TellWhatIsWrong) {
  QLineEdit edit("H10");
  std::uint32_t value = 1;
  std::string message;
  AnswerDialogs({Message(message)});
  EXPECT_FALSE(ValidateNumberField(edit, value, 0, 15, NumberForm::Hexadecimal));
  EXPECT_EQ(message, "Out of range 0 - F");
  AnswerDialogs({Message(message)});
  EXPECT_FALSE(ValidateNumberField(edit, value, 0, 15, NumberForm::Decimal));
  EXPECT_EQ(message, "Out of range 0 - 15");
  // A refused entry leaves the caller's value as it was.
  EXPECT_EQ(value, 1u);
  // The upper limit is itself allowed, so 16 passes with a limit of 16.
  EXPECT_TRUE(ValidateNumberField(edit, value, 0, 16, NumberForm::Decimal));
  EXPECT_EQ(value, 16u);

  // Quoted text yields one byte for each character, without the quotes.
  EXPECT_THAT(*ParseDataField(nullptr, "\"AB\"", 10), ElementsAre('A', 'B'));
  AnswerDialogs({Message(message)});
  // Numbers are separated by blanks and must each fit a byte; 12 does, 300 is above 255, and one
  // bad number refuses the whole entry.
  EXPECT_FALSE(ParseDataField(nullptr, "12 300", 10));
  EXPECT_EQ(message, "Out of range 0 - FF");
  AnswerDialogs({Message(message)});
  // The euro sign has the code 20AC, above FF, so it is refused instead of being stored as several
  // bytes.
  EXPECT_FALSE(ParseDataField(nullptr, "\"1 \u20ac\"", 10));
  EXPECT_EQ(message, "Out of range 0 - FF");
}

TEST(EntryFields, HoldTheirLargestValueInEitherForm) {
  QLineEdit edit;
  // 0x1FF takes three hexadecimal digits, so 5 is padded to 005, and the H in front makes the
  // longest entry four characters.
  SetNumberField(edit, 5, 0x1FF, NumberForm::Hexadecimal);
  EXPECT_EQ(edit.text(), "H005");
  EXPECT_EQ(edit.maxLength(), 4);
  // 4294967295 has ten digits, while FFFFFFFF with its H takes nine characters. Decimal numbers
  // are not padded.
  SetNumberField(edit, 5, 0xFFFFFFFF, NumberForm::Decimal);
  EXPECT_EQ(edit.text(), "5");
  EXPECT_EQ(edit.maxLength(), 10);  // one more than as a hexadecimal number
}

TEST(Profile, KeepsTextsAsTheyAreForEachEdition) {
  // Commas, a leading @, semicolons, backslashes, quotes and outer blanks can all carry a meaning
  // in settings files, so each must come back unchanged. The empty text must be told apart from an
  // entry that does not exist.
  const std::string texts[] = {"COM3,115200", "@a;b\\c \"d\"", "", " \xC3\xBC "};
  for (const auto& text : texts) {
    // A fresh Profile reads what another one wrote, so the value cannot merely have been kept in
    // the object.
    Profile(0).SetText("Data", "Comm Settings", text);
    EXPECT_EQ(Profile(0).Text("Data", "Comm Settings", "missing"), text);
  }
  // Window positions may be negative, as on a screen left of the main one. Edition 1 gets its
  // default back, since it does not see what edition 0 stored.
  Profile(0).SetNumber("Data", "WindowLeft", -20);
  EXPECT_EQ(Profile(0).Number("Data", "WindowLeft", 1), -20);
  EXPECT_EQ(Profile(1).Number("Data", "WindowLeft", 1), 1);
}

TEST_F(MainWindowTest, KeysAndTooltips) {
  Open();
  const std::map<CommandId, const char*> keys = {
      {CommandId::UsersManual, "F1"},    {CommandId::HardwareSettings, "F2"},
      {CommandId::EditProject, "F3"},    {CommandId::RunProject, "F5"},
      {CommandId::Connect, "F6"},        {CommandId::Erase, "F7"},
      {CommandId::BlankCheck, "F8"},     {CommandId::Program, "F9"},
      {CommandId::Verify, "F10"},        {CommandId::Read, "F11"},
      {CommandId::NewProject, "Ctrl+N"}, {CommandId::OpenProject, "Ctrl+O"},
      {CommandId::Exit, "Ctrl+Q"},       {CommandId::FileManager, "Ctrl+F"},
      {CommandId::Terminal, "Ctrl+T"}};
  // The text of a command can carry its key after a tab. The key has to end up in the shortcut and
  // the tab must be gone from the text.
  for (const auto& [id, key] : keys) {
    EXPECT_EQ(Command(id).shortcut(), QKeySequence(key)) << key;
    EXPECT_FALSE(Command(id).text().contains('\t')) << key;
  }
  // Tooltips join a wording of their own, which may differ from the menu text, with the key in
  // brackets.
  EXPECT_EQ(Command(CommandId::RunProject).toolTip(), "Run Project (F5)");
  EXPECT_EQ(Command(CommandId::OpenProject).toolTip(), "Load Project (Ctrl+O)");
  EXPECT_EQ(Command(CommandId::EditProject).toolTip(), "Project Settings Wizard (F3)");
  for (const char* name : {"projectToolbar", "programmerToolbar"}) {
    for (const QAction* action : Find<QToolBar>(name).actions()) {
      if (action->isSeparator()) continue;
      EXPECT_FALSE(action->icon().isNull()) << action->text().toStdString();
    }
  }
}

TEST_F(MainWindowTest, KeysWorkFromTheLogWindowButNotFromDialogs) {
  store.SetText("Data", "Model", "QZ-PRG02A");
  store.SetText("Data", "Comm Port", "LAN");
  Open();
  QWidget* const logWindow = window->LogWindow();
  ASSERT_TRUE(logWindow);
  std::string message;
  int dialogs = 0;
  // The folder holds no manual, so F1 leads to a message that mentions it, and this shows that the
  // command ran.
  AnswerDialogs({Message(message)});
  // The log is a window of its own, and a shortcut pressed there still has to reach the command of
  // the main window.
  logWindow->activateWindow();
  QTest::keyClick(logWindow, Qt::Key_F1);
  EXPECT_THAT(message, HasSubstr("manual"));

  // F1 pressed in the dialog must open nothing on top of it, so the dialog has to remain the
  // active modal widget afterwards.
  AnswerDialogs({[&](QWidget& dialog) {
    ++dialogs;
    QTest::keyClick(&dialog, Qt::Key_F1);
    EXPECT_EQ(QApplication::activeModalWidget(), &dialog);
    Press(dialog, "Cancel");
  }});
  Click(Find<QPushButton>("promptNew"));
  EXPECT_EQ(dialogs, 1);
}

// Scanners end a code with Enter or Tab, and codes may hold blanks.
TEST_F(MainWindowTest, ScannedCodesDoNothing) {
  store.SetText("Data", "Model", "QZ-PRG04A");
  store.SetText("Data", "ExtModule", "QZ-DM4X3A");
  store.SetText("Data", "Comm Port", "LAN");
  // Open() replaces the window on each pass, so both the window without a project and the one with
  // a script are tried from a fresh start.
  for (const bool hasProject : {false, true}) {
    state.project.present = hasProject;
    // Twenty lines give the script rows to move through, so a key that shifted the selection would
    // show.
    state.project.lines.assign(20, "#prog");
    Open();
    // A failed site makes its info button available, which adds one more button that a key could
    // press. Refresh() is needed because the state changed after the window was shown.
    state.sites[0].status = RunStatus::Failed;
    window->Refresh();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    int clicks = 0;
    const auto buttons = window->findChildren<QAbstractButton*>();
    for (QAbstractButton* const button : buttons) {
      // The pressed signal comes as soon as a button goes down, so a press counts even if no click
      // follows.
      QObject::connect(button, &QAbstractButton::pressed, [&clicks] { ++clicks; });
    }
    // Each code ends with Tab, so with as many codes as there are buttons, a focus that wandered
    // one button per Tab would get to each of them.
    for (int code = 0; code < buttons.size(); ++code) {
      for (const auto key : {Qt::Key_1, Qt::Key_Space, Qt::Key_A, Qt::Key_Return, Qt::Key_Enter,
                             Qt::Key_Escape, Qt::Key_Tab}) {
        // Looked up before each key, since the key before may have moved the focus. Without a
        // focused widget the window itself gets the key.
        QWidget* const focus = window->focusWidget();
        QTest::keyClick(focus ? focus : window.get(), key);
      }
    }
    EXPECT_EQ(clicks, 0);
    // Row -1 means no current line and row 0 the first one; anything beyond shows that a key moved
    // the selection.
    EXPECT_LE(Find<QTableView>("script").currentIndex().row(), 0);
    EXPECT_TRUE(window->isVisible());
  }
}

// Whatever else types or turns the wheel over it, as barcode scanners do.
TEST_F(MainWindowTest, OnlyTheOpenListChangesTheDemultiplexerChannel) {
  store.SetText("Data", "Model", "QZ-PRG04A");
  store.SetText("Data", "ExtModule", "QZ-DM4X3A");
  store.SetText("Data", "Comm Port", "LAN");
  state.project.present = true;
  Open();
  auto& channels = Find<QComboBox>("demux");
  ASSERT_EQ(channels.count(), 3);
  channels.setFocus();
  // A plain combo box picks entries by typed characters, and the keys below also move through them
  // while the list is closed.
  QTest::keyClicks(&channels, "SN 3 2");
  for (const auto key : {Qt::Key_Up, Qt::Key_End, Qt::Key_PageDown, Qt::Key_Return})
    QTest::keyClick(&channels, key);
  const QPointF middle = channels.rect().center();
  // An angle of -120 is one notch of a common wheel turned down, which would move a plain combo
  // box from channel 0 to 1.
  QWheelEvent wheel(middle, channels.mapToGlobal(middle), {}, {0, -120}, {}, {}, Qt::NoScrollPhase,
                    false);
  QApplication::sendEvent(&channels, &wheel);
  EXPECT_FALSE(channels.view()->isVisible());
  EXPECT_EQ(state.demuxChannel, 0);

  // On the closed box, Down just opens the list. The second Down goes to the list itself and moves
  // to channel 1, and Return takes it.
  QTest::keyClick(&channels, Qt::Key_Down);
  ASSERT_TRUE(channels.view()->isVisible());
  QTest::keyClick(channels.view(), Qt::Key_Down);
  QTest::keyClick(channels.view(), Qt::Key_Return);
  EXPECT_EQ(state.demuxChannel, 1);
}

TEST_F(MainWindowTest, OptionsButtonChangesWorkspaceAndSites) {
  // A site stored as not present must be shown unticked and locked, so the user cannot enable it.
  store.SetNumber("Data", "SitePresent8", 0);
  Open();
  const QString workspace = folder.filePath("work");
  ASSERT_TRUE(QDir(folder.path()).mkdir("old"));
  std::string message;
  // The answers are nested: Browse opens the file dialog, New Folder there asks for a name, and
  // all of that ends before the first answer goes on to enter the bad path that brings up the
  // message.
  AnswerDialogs({[&](QWidget& dialog) {
                   EXPECT_FALSE(dialog.findChild<QCheckBox*>("site8")->isEnabled());
                   EXPECT_FALSE(dialog.findChild<QCheckBox*>("site8")->isChecked());
                   Click(*dialog.findChild<QCheckBox*>("site2"));
                   auto& edit = *dialog.findChild<QLineEdit*>("editWorkspace");
                   edit.setText(folder.path());
                   Click(*dialog.findChild<QPushButton*>("browse"));
                   EXPECT_EQ(QDir(edit.text()), QDir(workspace));
                   // A folder that does not exist keeps the dialog open and must not reach the
                   // settings, so the user can correct the entry.
                   edit.setText("/no/such/folder");
                   Press(dialog, "OK");
                   EXPECT_TRUE(dialog.isVisible());
                   EXPECT_NE(state.settings.workspace, "/no/such/folder");
                   // A relative path with a trailing slash and a blank is accepted too; the store
                   // must receive it as the plain absolute path.
                   edit.setText(QDir::current().relativeFilePath(workspace) + "/ ");
                   Press(dialog, "OK");
                 },
                 [&](QWidget& files) {
                   // Read-only mode keeps Qt's file dialog from renaming or deleting files while
                   // the user just picks a folder.
                   EXPECT_TRUE(
                       qobject_cast<QFileDialog*>(&files)->testOption(QFileDialog::ReadOnly));
                   // Although "old" is selected, the new folder must be made beside it and not
                   // inside, and Choose must then take the new one.
                   qobject_cast<QFileDialog*>(&files)->selectFile(folder.filePath("old"));
                   Press(files, "New Folder");
                   Press(files, "Choose");
                 },
                 [](QWidget& name) {
                   name.findChild<QLineEdit*>("editValue")->setText("work");
                   Press(name, "OK");
                 },
                 Message(message)});
  auto* toolbar = &Find<QToolBar>("programmerToolbar");
  Click(*qobject_cast<QToolButton*>(toolbar->widgetForAction(&Command(CommandId::MiscSettings))));
  EXPECT_EQ(message, "Invalid workspace.");
  EXPECT_EQ(store.Text("Data", "Workspace"), workspace.toStdString());
  // Unticking site 2 is written as 0, where a missing entry would have given the default 1.
  EXPECT_EQ(store.Number("Data", "SiteEnabled2", 1), 0);
  // The changed options still have to go to the programmer, and this flag marks them as not sent
  // yet.
  EXPECT_TRUE(state.uploadPending);
}

TEST_F(MainWindowTest, OpensAProjectByTheNameAloneInAFreshWorkspaceToo) {
  store.SetText("Data", "Workspace", folder.path().toStdString());
  Open();
  // Plain text like this counts as edited outside the program, so a question follows the file
  // dialog and needs an answer of its own.
  WriteFile(state.folders.program / "a.qzp", "// text");
  std::string message;
  AnswerDialogs({[this](QWidget& dialog) {
                   auto& files = *qobject_cast<QFileDialog*>(&dialog);
                   EXPECT_TRUE(files.testOption(QFileDialog::ReadOnly));  // it deletes nothing
                   // Canonical paths are compared because the temporary folder may be reached
                   // through a symbolic link.
                   EXPECT_EQ(files.directory().canonicalPath(),
                             QDir(folder.path()).canonicalPath());
                   auto* const name = files.findChild<QLineEdit*>();
                   // The name field starts empty, so the name can be typed without erasing
                   // anything. The ending is left out and has to be added: "a" opens a.qzp.
                   EXPECT_EQ(name->text(), "");
                   name->setText("a");
                   Press(dialog, "Open");
                 },
                 Message(message, "No")});
  Command(CommandId::OpenProject).trigger();
  EXPECT_THAT(message, HasSubstr("has been edited outside this program"));
  EXPECT_EQ(state.project.path.filename(), "a.qzp");
}

TEST_F(MainWindowTest, TellsAfterAWhileWhatItWaitsForAndEndsWhatMayLastForEver) {
  Open();
  WaitNotice notice;
  const auto shown = [this] { return window->findChild<QFrame*>("waitNotice"); };
  // Puts the start of the work into the past, so that waits of five or 125 seconds are tested
  // without waiting. A limited wait is one that ends by itself.
  const auto work = [](int seconds, bool limited) {
    return Comm::AwaitedWork{"#exec -o prj -f \\projects\\line 4.qzp -s h0f",
                             Comm::Clock::now() - std::chrono::seconds(seconds), limited};
  };
  // True tells the caller to go on waiting, false that the user has ended the wait. With no work,
  // or work that has just begun, no notice appears.
  EXPECT_TRUE(notice.Update(std::nullopt));
  EXPECT_TRUE(notice.Update(work(0, true)));
  EXPECT_FALSE(shown());
  EXPECT_TRUE(notice.Update(work(5, true)));
  ASSERT_TRUE(shown());
  EXPECT_FALSE(shown()->findChild<QPushButton*>()->isVisible());  // it ends by itself

  EXPECT_TRUE(notice.Update(work(125, false)));
  QWidget& stop = *shown()->findChild<QPushButton*>();
  ASSERT_TRUE(stop.isVisible());
  Show(*window, "wait_notice");
  // While the program waits, nothing but the button gets the mouse, and nothing gets a key.
  const auto click = [this](const QWidget& widget) {
    // The events are posted to the native window, not sent to the widget, so they take the same
    // way as real input, and their position decides what they hit.
    const QPoint place = widget.mapTo(window.get(), widget.rect().center());
    for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
      const auto buttons = type == QEvent::MouseButtonPress ? Qt::LeftButton : Qt::NoButton;
      QApplication::postEvent(window->windowHandle(),
                              new QMouseEvent(type, place, window->mapToGlobal(place),
                                              Qt::LeftButton, buttons, Qt::NoModifier));
    }
  };
  // Both events stay queued until the next Update handles them. It must return true, as neither
  // may end the wait, and no answer is queued for the dialog that New would open.
  click(Find<QPushButton>("promptNew"));
  QApplication::postEvent(window->windowHandle(),
                          new QKeyEvent(QEvent::KeyPress, Qt::Key_Return, Qt::NoModifier));
  EXPECT_TRUE(notice.Update(work(126, false)));
  click(stop);
  // Pressing the button ends the wait at this call and takes the notice away at once.
  EXPECT_FALSE(notice.Update(work(127, false)));
  EXPECT_FALSE(shown());
  // This work started later than the one that was stopped, so it counts as a new wait and must not
  // inherit the stop.
  EXPECT_TRUE(notice.Update(work(5, true)));  // the next wait
  // The notice has to go by itself when the updates cease, since the caller does not report the
  // end of the work.
  EXPECT_TRUE(QTest::qWaitFor([&] { return !shown(); }, 2000));
}

TEST_F(MainWindowTest, HardwareModelSetsLinkSitesAndTexts) {
  Open();
  AnswerDialogs({[](QWidget& dialog) {
    dialog.findChild<QComboBox*>("model")->setCurrentText("TF-808B");
    Press(dialog, "OK");
  }});
  // With no model chosen, the link text leads to the model dialog; emitting the signal stands in
  // for a click on it.
  emit Find<QLabel>("labelLink").linkActivated({});  // "No ... model selected"
  // Choosing this model also sets its port and resets the line settings to the default. It has no
  // demultiplexer, so the channel list stays hidden.
  EXPECT_EQ(state.settings.commPort, "COM");
  EXPECT_EQ(state.settings.defaultCom, state.settings.commSettings);
  EXPECT_EQ(store.Text("Data", "Model"), "TF-808B");
  EXPECT_TRUE(window->windowTitle().startsWith("Tallyframe Kelvarin - "));
  EXPECT_FALSE(Find<QComboBox>("demux").isVisible());

  AnswerDialogs({[](QWidget& dialog) {
    dialog.findChild<QComboBox*>("model")->setCurrentText("QZ-PRG02A");
    dialog.findChild<QComboBox*>("module")->setCurrentText("QZ-DM2X3A");
    Press(dialog, "OK");
  }});
  Command(CommandId::HardwareModel).trigger();
  // The model decides which sites exist: site 3 is now stored as absent, where a missing entry
  // would read as 1.
  EXPECT_EQ(store.Number("Data", "SitePresent3", 1), 0);
  EXPECT_TRUE(Find<QComboBox>("demux").isVisible());
  EXPECT_EQ(Find<QComboBox>("demux").count(), 3);
}

TEST_F(MainWindowTest, RestrictedInterface) {
  Open();
  // The keys are typed at the end of whatever the fields hold, so they must be cleared before a
  // second attempt.
  const auto enter = [&](const char* password, const char* confirmation) {
    return [=](QWidget& dialog) {
      dialog.findChild<QCheckBox*>("UI_OPEN_PROJECT")->setChecked(true);
      QTest::keyClicks(dialog.findChild<QLineEdit*>("editPassword"), password);
      QTest::keyClicks(dialog.findChild<QLineEdit*>("editConfirm"), confirmation);
      Press(dialog, "OK");
    };
  };
  std::string mismatch, done;
  // The mismatch message opens and closes while OK is being handled and the dialog stays open, so
  // both attempts belong to one answer.
  AnswerDialogs({[&](QWidget& dialog) {
                   enter("s3cret", "other")(dialog);
                   dialog.findChild<QLineEdit*>("editConfirm")->clear();
                   dialog.findChild<QLineEdit*>("editPassword")->clear();
                   enter("s3cret", "s3cret")(dialog);
                 },
                 Message(mismatch), Message(done)});
  Command(CommandId::AccessMode).trigger();
  EXPECT_EQ(mismatch, "Passwords are not matching");
  EXPECT_EQ(done, "The GUI has been set in UI access restrict mode");
  // Just the ticked right remains in restricted mode: opening a project is allowed, changing the
  // options is not.
  EXPECT_TRUE(Command(CommandId::OpenProject).isEnabled());
  EXPECT_FALSE(Command(CommandId::MiscSettings).isEnabled());
  // The password must not be stored as typed.
  EXPECT_THAT(store.Text("UI_Access", "UI_PSW"), Not(HasSubstr("s3cret")));

  const auto leave = [](const char* password) {
    return [=](QWidget& dialog) {
      QTest::keyClicks(dialog.findChild<QLineEdit*>("editPassword"), password);
      Press(dialog, "OK");
    };
  };
  // A wrong password leaves the restriction in place.
  AnswerDialogs({leave("wrong"), Message(mismatch)});
  Command(CommandId::AccessMode).trigger();
  EXPECT_EQ(mismatch, "Invalid password");
  EXPECT_FALSE(Command(CommandId::MiscSettings).isEnabled());

  AnswerDialogs({leave("s3cret"), Message(done)});
  Command(CommandId::AccessMode).trigger();
  EXPECT_EQ(done, "The GUI has been set in UI access normal mode");
  EXPECT_TRUE(Command(CommandId::MiscSettings).isEnabled());
  // Leaving the restricted mode keeps the ticked rights in the store.
  EXPECT_EQ(store.Number("UI_Access", "UI_OPEN_PROJECT", 0), 1);
}

TEST_F(MainWindowTest, OldPlainPasswordBecomesADigest) {
  // A password stored as plain text is still accepted. Using it to leave the restricted mode
  // replaces it with a digest that matches the same password.
  store.SetNumber("UI_Access", "UI_RESTRICT_MODE", 1);
  store.SetText("UI_Access", "UI_PSW", "old");
  Open();
  std::string message;
  AnswerDialogs({[](QWidget& dialog) {
                   QTest::keyClicks(dialog.findChild<QLineEdit*>("editPassword"), "old");
                   Press(dialog, "OK");
                 },
                 Message(message)});
  Command(CommandId::AccessMode).trigger();
  EXPECT_TRUE(IsPasswordDigest(store.Text("UI_Access", "UI_PSW")));
  EXPECT_TRUE(PasswordMatches("old", store.Text("UI_Access", "UI_PSW")));
}

TEST_F(MainWindowTest, ProtectedModeKeepsThePasswordOutOfTheLog) {
  store.SetNumber("Data", "Log_FileEnabled", 1);
  programmer.replies["#sys -o get -p user"] = {"operator", '>'};
  Open();
  std::string message;
  AnswerDialogs({[](QWidget& dialog) {
                   Click(*dialog.findChild<QAbstractButton*>("operatorMode"));
                   // Nineteen characters are typed but the field keeps sixteen, so the entry
                   // equals the confirmation and the dialog accepts it.
                   QTest::keyClicks(dialog.findChild<QLineEdit*>("editPassword"),
                                    "0123456789abcdefXYZ");  // 16 characters are taken
                   QTest::keyClicks(dialog.findChild<QLineEdit*>("editConfirm"),
                                    "0123456789abcdef");
                   Press(dialog, "OK");
                 },
                 Message(message)});
  Command(CommandId::ProtectedMode).trigger();
  EXPECT_EQ(message, "The programmer has been set in operator mode");
  // The programmer gets the password in full, while the log file gets a description in place of
  // the command. Even the first ten characters must not appear there.
  EXPECT_THAT(programmer.commands,
              Contains("#sys -o set -p protection --password 0123456789abcdef --enable yes"));
  const auto text = ReadFile(state.folders.program / "mylog.txt");
  ASSERT_TRUE(text);
  EXPECT_THAT(*text, AllOf(HasSubstr("Set Programmer mode:  operator mode (protection enabled)"),
                           Not(HasSubstr("0123456789"))));
}

TEST_F(MainWindowTest, PingTellsWhetherTheProgrammerAnswers) {
  store.SetText("Data", "Model", "QZ-PRG02A");
  store.SetText("Data", "Comm Port", "LAN");
  Open();
  std::string message;
  AnswerDialogs({Message(message)});
  Command(CommandId::Ping).trigger();
  EXPECT_EQ(message, "Successfull connection with the instrument.");
  // From here the scripted programmer refuses the connection, and the same command must report
  // that instead.
  programmer.connects = false;
  AnswerDialogs({Message(message)});
  Command(CommandId::Ping).trigger();
  EXPECT_THAT(message, HasSubstr("Could not connect with the instrument."));
}

TEST_F(MainWindowTest, LogsOnlyProjectsThatWereLoaded) {
  Open();
  std::vector<std::string> lines;
  // Set after Open(), so it takes over the log lines from then on and leaves out those of the
  // start. A cancelled dialog must add none.
  log.SetWindow([&](LogColour, const std::string& line) { lines.push_back(line); });
  AnswerDialogs({[](QWidget& dialog) { Press(dialog, "Cancel"); }});
  Command(CommandId::OpenProject).trigger();
  EXPECT_THAT(lines, testing::IsEmpty());
}

TEST_F(MainWindowTest, LogWindowStaysForAUserWhoMayNotOpenItAgain) {
  Open();
  // Closing the log without this right would lose it, as the user could not open it again. Both
  // Escape and a direct close must therefore be refused.
  state.rights[UI_LOG] = false;
  QTest::keyClick(window->LogWindow(), Qt::Key_Escape);
  EXPECT_FALSE(window->LogWindow()->close());
  EXPECT_TRUE(window->LogWindow()->isVisible());
  state.rights[UI_LOG] = true;
  QTest::keyClick(window->LogWindow(), Qt::Key_Escape);
  // The log window goes away through the event loop, so events are processed before the pointer is
  // expected to be null.
  QApplication::processEvents();
  EXPECT_FALSE(window->LogWindow());
}

TEST_F(MainWindowTest, OpensAProjectThroughTheFileDialog) {
  const QString file = folder.filePath("a.qzp");
  // Four lines with Windows line ends, the last without one. The comment and the check line count
  // as rows of the script too.
  ASSERT_TRUE(WriteFile(PathFromUtf8(file.toStdString()),
                        "// edited\r\n#load -l tgt_none.qzd -m M -d D\r\n"
                        "#prog -o cmd -c erase flash\r\n/! -W CHK: 1"));
  store.SetText("Data", "Model", "QZ-PRG02A");
  store.SetText("Data", "Comm Port", "LAN");
  Open();
  EXPECT_FALSE(Find<QTableView>("script").isVisible());
  std::string question;
  // Answered with No, the project is still loaded and shown, but the wizard stays closed to it.
  AnswerDialogs({ChooseFile(file), Message(question, "No")});
  QTest::keyClick(window.get(), Qt::Key_O, Qt::ControlModifier);
  EXPECT_THAT(question, HasSubstr("edited outside this program"));
  EXPECT_TRUE(Find<QTableView>("script").isVisible());
  EXPECT_EQ(Find<QTableView>("script").model()->rowCount(), 4);
  EXPECT_TRUE(state.project.wizardDisabled);
  EXPECT_EQ(Find<QLabel>("labelProject").text(), "Project file: " + file);
}

TEST_F(MainWindowTest, LanguageHoldsAtOnceAndAfterAnother) {
  const auto write = [this](const char* name, const char* text) {
    ASSERT_TRUE(WriteFile(state.folders.program / name, text));
  };
  // The file holds the two characters \t, which must become a tab for the key to be split from the
  // text. "Open" is an entry of its own for the short text on the toolbar.
  write(
      "Deutsch.lan",
      "&Open Project\\tCtrl+O=Projekt &öffnen\\tCtrl+O\nReset=Zurücksetzen\n"
      "Quazel! &Terminal\\tCtrl+T=Quazel!-&Terminal\\tCtrl+T\nOpen=Öffnen\nStatistics=Statistik\n");
  write("Italiano.lan", "Reset=Azzera\n");
  // In this edition another product name takes the place of the one in the texts, translated ones
  // included.
  state.edition = 3;
  Open();
  QMenu* languages = window->menuBar()->actions().last()->menu();
  // The built-in English comes first, followed by one entry for each of the two language files.
  ASSERT_EQ(languages->actions().size(), 3);
  std::string question;
  // Declining to exit must not hold back the new language: the texts below have to change at once.
  AnswerDialogs({Message(question, "No")});
  languages->actions()[1]->trigger();
  EXPECT_THAT(question, HasSubstr("exit the program to update the language"));
  EXPECT_EQ(store.Text("Data", "Language"), "Deutsch");
  EXPECT_TRUE(languages->actions()[1]->isChecked());
  EXPECT_FALSE(languages->actions()[0]->isChecked());
  EXPECT_EQ(Command(CommandId::OpenProject).text(), "Projekt &öffnen");
  EXPECT_EQ(Command(CommandId::OpenProject).iconText(), "Öffnen");
  EXPECT_EQ(Command(CommandId::Terminal).text(), "Brixa-&Terminal");
  EXPECT_EQ(Find<QPushButton>("reset").text(), "Zurücksetzen");

  AnswerDialogs({Message(question, "No")});
  // This file translates just one text. The others must go back to English and not keep the German
  // of the language before.
  languages->actions()[2]->trigger();
  EXPECT_EQ(Find<QPushButton>("reset").text(), "Azzera");
  EXPECT_EQ(Command(CommandId::OpenProject).text(), "&Open Project");
}

TEST_F(MainWindowTest, EditionsWithoutManualsKeepTheKey) {
  state.edition = 3;
  Open();
  std::vector<std::string> help;
  // There are no language files in this folder, so the last menu is the help menu.
  for (const QAction* action : window->menuBar()->actions().last()->menu()->actions()) {
    help.push_back(action->text().toStdString());
  }
  EXPECT_THAT(help, ElementsAre("&About"));
  // The toolbar button is off and the menu entry is gone, yet F1 must still work and name the
  // missing file of this edition.
  EXPECT_FALSE(Find<QToolBar>("programmerToolbar").actions().last()->isEnabled());
  std::string message;
  AnswerDialogs({Message(message)});
  QTest::keyClick(window.get(), Qt::Key_F1);
  EXPECT_THAT(message, HasSubstr("Brixa User's Manual.pdf"));
}

TEST_F(MainWindowTest, TellsWhenNothingOpensTheManual) {
  QDir(folder.path()).mkdir("Docs");
  // An empty file is enough: the manual is found, so opening it is what fails.
  QFile manual(folder.filePath("Docs/Quazel! Hardware Manual.pdf"));
  ASSERT_TRUE(manual.open(QIODevice::WriteOnly));
  Open();
  std::string message;
  AnswerDialogs({Message(message)});  // these tests run on a desktop without other programs
  QTest::keyClick(window.get(), Qt::Key_F1);
  EXPECT_THAT(message, HasSubstr("Could not open the manual"));
}

TEST_F(MainWindowTest, ShowsSitesAndTheirErrors) {
  store.SetText("Data", "Model", "QZ-PRG02A");
  store.SetText("Data", "Comm Port", "LAN");
  Open();
  state.project.present = true;
  // Sites are counted from 0 in the state and from 1 in the window, so this is site 2 and its
  // button is info2.
  state.sites[1].status = RunStatus::Failed;
  state.statistics = {3, 1, 2};
  window->Refresh();
  EXPECT_FALSE(Find<QPushButton>("info1").isEnabled());
  EXPECT_TRUE(Find<QPushButton>("info2").isEnabled());
  // Set without a refresh, so the text has to be read from the state when the button is clicked.
  state.sites[1].error = "h40000012 17 \"No answer\"";
  programmer.connects = false;
  std::string unreachable, details;
  // The failed connection is reported first; the error already held in the state must still be
  // shown after it, reduced to the quoted text.
  AnswerDialogs({Message(unreachable), [&](QWidget& dialog) {
                   details =
                       dialog.findChild<QPlainTextEdit*>("errors")->toPlainText().toStdString();
                   Press(dialog, "OK");
                 }});
  Click(Find<QPushButton>("info2"));
  EXPECT_THAT(unreachable, HasSubstr("Could not connect"));
  EXPECT_THAT(details, HasSubstr("errors on site 2:\n\nNo answer"));

  Click(Find<QPushButton>("reset"));
  EXPECT_EQ(Find<QLabel>("valueTotal").text(), "--");
}

TEST_F(MainWindowTest, StaysOpenDuringARunAndRemembersItsPlace) {
  store.SetNumber("Data", "WindowLeft", 40);
  store.SetNumber("Data", "WindowTop", 30);
  // The right and bottom edges belong to the window: from 40 to 40 + 779 makes 780 pixels.
  store.SetNumber("Data", "WindowRight", 40 + 779);
  store.SetNumber("Data", "WindowBottom", 30 + 629);
  Open();
  EXPECT_EQ(window->size(), QSize(780, 630));
  // The window cannot shrink below 750 by 600, so a smaller size is raised to that.
  window->resize(600, 400);
  EXPECT_EQ(window->size(), QSize(750, 600));

  state.running = true;
  window->Refresh();
  EXPECT_FALSE(Command(CommandId::OpenProject).isEnabled());
  // During a run the window refuses to close, whatever asks it to.
  EXPECT_FALSE(window->close());
  state.running = false;
  window->Refresh();
  // Escape and Return would end an ordinary dialog, but the main window must stay.
  for (const auto key : {Qt::Key_Escape, Qt::Key_Return}) QTest::keyClick(window.get(), key);
  EXPECT_TRUE(window->isVisible());

  QTest::keyClick(window.get(), Qt::Key_Q, Qt::ControlModifier);
  EXPECT_FALSE(window->isVisible());
  EXPECT_EQ(store.Number("Data", "WindowLeft", 0), 40);
  // Closing stores the reduced size, again with the edge included: 750 pixels from 40 end at 40 +
  // 749.
  EXPECT_EQ(store.Number("Data", "WindowRight", 0), 40 + 749);
}

TEST_F(MainWindowTest, FitsASmallerScreenThanItWasLeftOn) {
  // Left over from a screen of 2560 by 1440. On a smaller one, the window must be brought wholly
  // inside.
  store.SetNumber("Data", "WindowRight", 2559);
  store.SetNumber("Data", "WindowBottom", 1439);
  Open();
  EXPECT_TRUE(window->screen()->geometry().contains(window->geometry()));
}

}  // namespace
}  // namespace qz
