// The road of a new project as an engineer takes it, in the real windows. The program's folder is
// the one of the test drivers.
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QScrollArea>
#include <QTabBar>
#include <QTableView>
#include <QTableWidget>
#include <QTextDocument>
#include <QTextTable>

#include "app/core/project/project_image.h"
#include "app/windows/messages.h"
#include "app/windows/wizard/advanced_settings_dialog.h"
#include "app/windows/wizard/driver_settings_dialog.h"
#include "app/windows/wizard/project_name_dialog.h"
#include "app/windows/wizard/steps_dialog.h"
#include "app/windows/wizard/target_dialog.h"
#include "tests/app/main_window_fixture.h"

namespace qz {
namespace {

using testing::HasSubstr;

const Target kDevice{"Maker", "D1", "tgt_testarea"};
constexpr CommandId kNewProject = CommandId::NewProject, kProjectWizard = CommandId::EditProject;

// Sends real key events, so validators and the signals of editing take part, unlike with setText.
// The old text is selected first and is replaced by the first key.
void Type(QWidget& dialog, const char* field, const QString& text) {
  auto* const edit = dialog.findChild<QLineEdit*>(field);
  ASSERT_NE(edit, nullptr) << field;
  edit->setFocus();
  edit->selectAll();
  QTest::keyClicks(edit, text);
}

QPushButton& Button(QWidget& dialog, const char* name) {
  return *dialog.findChild<QPushButton*>(name);
}

// The first value of the first tab.
QLineEdit& Voltage(QWidget& dialog) {
  // findChild without a name takes the first line edit it meets in the scroll area. After a change
  // of tab it is therefore the first field of that tab, whatever it holds.
  return *dialog.findChild<QScrollArea*>("scroll")->findChild<QLineEdit*>();
}

void SetVoltage(QWidget& dialog, const char* value) {
  Voltage(dialog).setFocus();
  Voltage(dialog).selectAll();
  QTest::keyClicks(&Voltage(dialog), value);
}

class WizardWindowsTest : public MainWindowTest {
 protected:
  WizardWindowsTest() {
    drivers = DriverHost(PathFromUtf8(QApplication::applicationDirPath().toStdString()));
    // The settings are put into the store before Open(), so that the main window finds the
    // workspace and the programmer when it starts.
    store.SetText("Data", "Workspace", folder.path().toStdString());
    store.SetText("Data", "Model", "QZ-PRG04A");
    store.SetText("Data", "Comm Port", "LAN");
    Open();
  }

  QString Path(const char* name) const { return folder.filePath(name); }

  // Each function answers one window of the wizard.
  static void Name(QWidget& dialog) {
    // As long as no name has been typed, OK must be off.
    EXPECT_FALSE(dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->isEnabled());
    Type(dialog, "editName", "Board_1");
    Press(dialog, "OK");
  }

  // In the catalogue two drivers have the device.
  static void Device(QWidget& dialog) {
    Type(dialog, "deviceFilter", "D1");
    auto* const devices = dialog.findChild<QTableView*>("devices");
    ASSERT_EQ(devices->model()->rowCount(), 2);
    // An item view handles the mouse in its viewport, so the click goes there, to the middle of
    // the cell in the first row and second column.
    QTest::mouseClick(devices->viewport(), Qt::LeftButton, {},
                      devices->visualRect(devices->model()->index(0, 1)).center());
    Press(dialog, "OK");
  }

  // The clicks on editDevice and editImage open further windows and return when these are closed.
  // Next must stay off until both the device and the image are there.
  static void Target(QWidget& dialog) {
    EXPECT_FALSE(Button(dialog, "next").isEnabled());
    Click(Button(dialog, "editDevice"));
    EXPECT_EQ(dialog.findChild<QLabel*>("device")->text(), "D1");
    EXPECT_FALSE(Button(dialog, "next").isEnabled());
    Click(Button(dialog, "editImage"));
    EXPECT_THAT(dialog.findChild<QPlainTextEdit*>("integrity")->toPlainText().toStdString(),
                HasSubstr("CRC32\t= h"));
    Click(Button(dialog, "next"));
  }

  // The radio button takes the place of the image: with it and a device, Next can be used.
  static void TargetWithoutImage(QWidget& dialog) {
    Click(Button(dialog, "editDevice"));
    Click(*dialog.findChild<QRadioButton*>("withoutImage"));
    Click(Button(dialog, "next"));
  }

  static void ImageCreator(QWidget& dialog) {
    EXPECT_THAT(dialog.findChild<QPlainTextEdit*>("information")->toPlainText().toStdString(),
                HasSubstr("FLASH           h00008000-h00008FFF"));
    // Add opens the choice of the kind and then the source file; browse asks where the image is to
    // be written.
    Click(Button(dialog, "add"));
    Click(Button(dialog, "browse"));
    Press(dialog, "OK");
  }

  static void SourceFile(QWidget& dialog) {
    EXPECT_THAT(dialog.findChild<QComboBox*>("format")->currentText().toStdString(),
                HasSubstr("Intel"));
    Click(Button(dialog, "browse"));
    Press(dialog, "OK");
  }

  // All windows up to the second step, in the order in which they open.
  std::vector<DialogAnswers::Answer> ToTheValues() {
    // Windows are nested, so an answer may still be running while later ones are used. Target
    // opens Device and then ImageCreator, which opens the choice of kinds, SourceFile with its
    // file dialog, and last the dialog for the output file.
    return {Name,
            Target,
            Device,
            ImageCreator,
            [](QWidget& kinds) { Press(kinds, "OK"); },
            SourceFile,
            ChooseFile(Path("fw.hex")),
            ChooseFile(Path("images/fw.qzi"))};
  }

  static DialogAnswers::Answer Push(const char* button) {
    return [button](QWidget& dialog) { Click(Button(dialog, button)); };
  }

  void MakeProject() {
    // Device follows TargetWithoutImage because it is opened from within that page. The last two
    // answers are for the values and for the commands.
    AnswerDialogs({Name, TargetWithoutImage, Device, Push("next"), Push("finish")});
    Command(kNewProject).trigger();
    ASSERT_TRUE(state.project.present);
  }
};

// 32 bytes at h9000.
constexpr char kHexFile[] =
    ":10900000000102030405060708090A0B0C0D0E0FE8\n"
    ":10901000101112131415161718191A1B1C1D1E1FD8\n"
    ":00000001FF\n";

TEST_F(WizardWindowsTest, NewProjectFromStartToFinish) {
  // Two records of 16 bytes, at h9000 and h9010, so the last byte lies at h901F; the range typed
  // below is exactly this one.
  ASSERT_TRUE(WriteFile(state.folders.program / "fw.hex", kHexFile));
  const auto values = [](QWidget& dialog) {
    SetVoltage(dialog, "5000");
    Click(Button(dialog, "next"));
  };
  const auto ranges = [](QWidget& dialog) {
    Type(dialog, "programStart", "h9000");
    Type(dialog, "programEnd", "h901F");
    Type(dialog, "programSource", "h9000");
    Type(dialog, "runTime", "2500");
    Press(dialog, "OK");
  };
  // A click toggles a box, so the outcome depends on what the driver had chosen. RUN comes before
  // the advanced window, where the run time is typed; that field can be disabled.
  const auto steps = [&](QWidget& dialog) {
    Click(*dialog.findChild<QCheckBox*>("BLANKCHECK_FLASH"));
    Click(*dialog.findChild<QCheckBox*>("RUN"));
    Click(Button(dialog, "advanced"));
    Click(Button(dialog, "finish"));
  };
  auto answers = ToTheValues();
  // The answer for the ranges stands last because the steps page opens the advanced window while
  // its own answer is still running.
  answers.insert(answers.end(), {values, steps, ranges});
  AnswerDialogs(answers);
  QTest::keyClick(window.get(), Qt::Key_N, Qt::ControlModifier);

  EXPECT_EQ(ReadFile(state.folders.program / "projects" / "Board_1.qzp"),
            ReadFile(PathFromUtf8(QZ_TEST_PROJECTS) / "wizard.qzp"));
  EXPECT_TRUE(QFile::exists(Path("images/fw.qzi")));

  // Opened again without a change, it is written as it was.
  const auto file = ReadFile(state.project.path);
  // The view of the image is opened from the first page, so Push("exit") closes it before that
  // page goes on to Next.
  AnswerDialogs({[](QWidget& dialog) {
                   Click(Button(dialog, "viewImage"));
                   Click(Button(dialog, "next"));
                 },
                 Push("exit"), Push("next"), Push("finish")});
  Command(kProjectWizard).trigger();
  EXPECT_EQ(ReadFile(state.project.path), file);

  EXPECT_EQ(Find<QTableView>("script").model()->rowCount(),
            static_cast<int>(state.project.lines.size()));
  EXPECT_EQ(Find<QLabel>("labelProject").text(), "Project file: " + Path("projects/Board_1.qzp"));
  EXPECT_TRUE(Command(CommandId::Program).isEnabled());      // program
  EXPECT_FALSE(Command(CommandId::BlankCheck).isEnabled());  // blank check
}

TEST_F(WizardWindowsTest, CancelLeavesEverythingAsItWas) {
  MakeProject();
  const auto file = ReadFile(state.project.path);
  // The voltage is changed in the driver before Cancel, so both the file and the driver have to
  // show the old value afterwards.
  const auto cancelAfterChange = [](QWidget& dialog) {
    SetVoltage(dialog, "5000");
    Click(Button(dialog, "cancel"));
  };

  AnswerDialogs({Push("next"), cancelAfterChange});
  Command(kProjectWizard).trigger();
  EXPECT_EQ(ReadFile(state.project.path), file);
  EXPECT_EQ(drivers.ConfGetValue("vddio"), "3300");

  const auto name = [](QWidget& dialog) {
    Type(dialog, "editName", "Other");
    Press(dialog, "OK");
  };
  // Cancelled on the page of the values, which is before the first save: no file of the new
  // project may be left, and the old project has to be shown again.
  AnswerDialogs({name, TargetWithoutImage, Device, cancelAfterChange});
  Command(kNewProject).trigger();
  EXPECT_FALSE(QFile::exists(Path("projects/Other.qzp")));
  EXPECT_EQ(Find<QLabel>("labelProject").text(), "Project file: " + Path("projects/Board_1.qzp"));
  EXPECT_TRUE(Find<QTableView>("script").isVisible());
  EXPECT_EQ(drivers.ConfGetValue("vddio"), "3300");
}

TEST_F(WizardWindowsTest, ProjectNames) {
  ASSERT_TRUE(QDir(folder.path()).mkpath("projects"));
  ASSERT_TRUE(WriteFile(state.folders.program / "projects" / "old.qzp", "old"));
  CQZ_PrjNameDlg dialog(state);
  dialog.show();
  std::string message;
  // The answer is queued before the key is pressed, since the message opens within Press() and
  // waits there for it.
  AnswerDialogs({Message(message)});
  Type(dialog, "editName", "a b");
  Press(dialog, "OK");
  EXPECT_EQ(message, "The project name contains invalid characters.");
  AnswerDialogs({Message(message)});
  // The limit counts bytes and not letters: 25 letters fit into the field but make 50 bytes in
  // UTF-8.
  dialog.findChild<QLineEdit*>("editName")->setText(QString(25, QChar(0x416)));  // of two bytes
  Press(dialog, "OK");
  EXPECT_EQ(message, "The project name is too long for the programmer.");
  AnswerDialogs({Message(message, "No")});
  Type(dialog, "editName", "old");
  Press(dialog, "OK");
  EXPECT_EQ(message, "A project with this name already exists. Overwrite it?");
  EXPECT_TRUE(dialog.isVisible());
  // The field itself stops at 35 characters, so the last of the 36 is lost and no message comes.
  Type(dialog, "editName", QString(36, 'n'));
  Press(dialog, "OK");
  EXPECT_EQ(dialog.ProjectPath().stem(), std::string(35, 'n'));
}

TEST_F(WizardWindowsTest, RefusedValueKeepsThePage) {
  ASSERT_TRUE(drivers.LoadDevice(kDevice));
  CQZ_ISPSettingsDlg dialog(state, drivers, nullptr);
  dialog.show();
  std::string message;
  AnswerDialogs({Message(message)});
  SetVoltage(dialog, "6000");
  Click(Button(dialog, "next"));
  EXPECT_EQ(message, "6000: Out of range");
  EXPECT_TRUE(dialog.isVisible());
  // A refused value is replaced by the one the driver still has.
  EXPECT_EQ(Voltage(dialog).text(), "3300");

  auto* const tabs = dialog.findChild<QTabBar*>("tabs");
  const auto clickTab = [tabs](int tab) {
    QTest::mouseClick(tabs, Qt::LeftButton, {}, tabs->tabRect(tab).center());
  };
  // Leaving the tab checks the value just as Next does. After a refusal the first tab must stay
  // the current one, or the user would not see the field in question.
  AnswerDialogs({Message(message)});
  SetVoltage(dialog, "7000");
  clickTab(1);
  EXPECT_EQ(message, "7000: Out of range");
  EXPECT_EQ(tabs->currentIndex(), 0);

  // Leaving a field is noticed through its loss of focus, which needs an active window; the
  // message box may have taken that from the dialog.
  dialog.activateWindow();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
  SetVoltage(dialog, "5000");
  // Tab out of the field is enough to hand the value to the driver; no button is pressed.
  QTest::keyClick(&Voltage(dialog), Qt::Key_Tab);
  QApplication::processEvents();
  EXPECT_EQ(drivers.ConfGetValue("vddio"), "5000");

  clickTab(1);
  auto* const protocol = dialog.findChild<QScrollArea*>("scroll")->findChild<QComboBox*>();
  ASSERT_TRUE(protocol->isVisible());
  QTest::keyClick(protocol, Qt::Key_Down);
  // Neither key may close the page, because a wizard page is left through its own buttons.
  for (const auto key : {Qt::Key_Escape, Qt::Key_Return}) QTest::keyClick(&dialog, key);
  EXPECT_TRUE(dialog.isVisible());
  Click(Button(dialog, "previous"));
  EXPECT_EQ(drivers.ConfGetValue("protocol"), "swd");
  // The result of the dialog is the WizardResult as a number, by which the wizard knows the
  // direction.
  EXPECT_EQ(dialog.result(), static_cast<int>(WizardResult::Previous));
}

TEST_F(WizardWindowsTest, NotesWithTablesKeepTheirColumns) {
  std::string message;
  AnswerDialogs({Message(message)});
  // Tabs separate the columns and several in a row count as one, so N after three tabs is still in
  // column 1. The dashes take row 1, which puts Boot in row 2. The angle brackets must survive as
  // text and not be read as a tag.
  ShowMessage(nullptr, "Erased at <level>\t0\t1\n---\nBoot\t\t\tN\tY", "Notes",
              MessageIcon::Information);
  QTextDocument document;
  document.setHtml(QString::fromStdString(message));
  // The first frame below the root is the table; the cast gives null if it is something else.
  const auto* const table = qobject_cast<QTextTable*>(document.rootFrame()->childFrames().at(0));
  const auto cell = [table](int row, int column) {
    return table->cellAt(row, column).firstCursorPosition().block().text();
  };
  EXPECT_EQ(cell(0, 0), "Erased at <level>");
  EXPECT_EQ(cell(0, 2), "1");
  EXPECT_EQ(cell(2, 1), "N");
  EXPECT_EQ(cell(2, 2), "Y");
}

// An older project may have one all the same.
TEST_F(WizardWindowsTest, NoPasswordIsEmptied) {
  DriverHost driver(QZ_PROGRAM_FOLDER);
  ASSERT_TRUE(driver.LoadDevice({"Infineon", "TLE987X", "tgt_tle"}));
  const char* password = "protection_set_bsl_passw";
  // Builds a new page each time, empties the first field of the fourth tab and presses Next. The
  // result is true if the page could be left.
  const auto leave = [&] {
    CQZ_ISPSettingsDlg dialog(state, driver, nullptr);
    dialog.show();
    dialog.findChild<QTabBar*>("tabs")->setCurrentIndex(3);
    Voltage(dialog).clear();
    Click(Button(dialog, "next"));
    return !dialog.isVisible();
  };
  // With a password set, emptying the field is refused and the driver keeps the old one. If there
  // was none to begin with, the empty field is accepted and no message is expected.
  ASSERT_TRUE(driver.ConfSetValue(password, "h12"));
  std::string message;
  AnswerDialogs({Message(message)});
  EXPECT_FALSE(leave());
  EXPECT_EQ(message, "The password is missing.");
  EXPECT_EQ(driver.ConfGetValue(password), "h12");
  ASSERT_TRUE(driver.ConfSetValue(password, ""));
  EXPECT_TRUE(leave());
}

TEST_F(WizardWindowsTest, TabGoesThroughTheValuesToTheButtons) {
  ASSERT_TRUE(drivers.LoadDevice(kDevice));
  CQZ_ISPSettingsDlg dialog(state, drivers, nullptr);
  dialog.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
  // The casts give the list one common type, which its deduction needs. The first tab has one
  // value, so the second Tab already reaches the buttons.
  for (const QWidget* next : {static_cast<QWidget*>(&Voltage(dialog)),
                              static_cast<QWidget*>(&Button(dialog, "previous"))}) {
    // The key goes to whichever widget has the focus at that moment, so every round starts where
    // the last one ended.
    QTest::keyClick(dialog.focusWidget(), Qt::Key_Tab);
    EXPECT_EQ(dialog.focusWidget(), next);
  }
}

TEST_F(WizardWindowsTest, ALongRecipeStaysWhole) {
  std::string recipe;
  // 31 characters each time make 124000 in all. OK in the image creator has to hand back the same
  // text, without cutting it anywhere on the way.
  for (int i = 0; i < 4000; ++i) recipe += "-load EXCLUDE -out_range H0-H1 ";
  recipe += "-generate -fileout \"" + Path("a.qzi").toStdString() +
            "\" -format QZI -fillout HFF -fillmode enable -report off";
  Project project;
  SetImageRecipe(project, recipe);
  CQZ_SelectTargetDlg page(project, state, drivers, *window, nullptr);
  page.show();
  AnswerDialogs({[](QWidget& creator) { Press(creator, "OK"); }});
  Click(Button(page, "editImage"));
  EXPECT_EQ(UsableRecipe(project), recipe);
  EXPECT_TRUE(QFile::exists(Path("a.qzi")));
}

TEST_F(WizardWindowsTest, AnotherProjectsImageIsReplacedOnlyAfterAQuestion) {
  ASSERT_TRUE(QDir(folder.path()).mkpath("projects") && QDir(folder.path()).mkpath("images"));
  const std::string image = Path("images/fw.qzi").toStdString();
  const std::string recipe = "-load CONST -data 1 -out_range H0-H1 -generate -fileout \"" + image +
                             "\" -format QZI -fillout HFF -fillmode enable -report off";
  ASSERT_TRUE(WriteFile(PathFromUtf8(image), "old"));
  // This other project uses the same image, so its name has to appear in the question.
  ASSERT_TRUE(WriteFile(PathFromUtf8(Path("projects/Pump.qzp").toStdString()),
                        "#data -o set -c in -t file -f \\images\\fw.qzi\r\n"
                        "/! -W CMDLINE -generate -fileout \".\\images\\fw.qzi\"\r\n"));
  Project project;
  SetImageRecipe(project, recipe);
  CQZ_SelectTargetDlg page(project, state, drivers, *window, nullptr);
  page.show();
  std::string question;
  // The first OK brings the question that is answered with No: the creator stays open and the old
  // image is untouched. The second OK brings it again, and Yes writes the file.
  AnswerDialogs({[&](QWidget& creator) {
                   Press(creator, "OK");
                   EXPECT_TRUE(creator.isVisible());
                   EXPECT_EQ(ReadFile(PathFromUtf8(image)), "old");
                   Press(creator, "OK");
                 },
                 Message(question, "No"), Message(question, "Yes")});
  Click(Button(page, "editImage"));
  EXPECT_THAT(question, HasSubstr("\nPump\n"));
  EXPECT_NE(ReadFile(PathFromUtf8(image)), "old");
  // No answer for a question is queued here, since the same image is written again without one.
  AnswerDialogs({[](QWidget& creator) { Press(creator, "OK"); }});  // the user knows
  Click(Button(page, "editImage"));
}

TEST_F(WizardWindowsTest, AProjectTakesNoFileWhosePathItCannotHold) {
  const QString outside = Path("Sta\u017Een\u00E9");
  ASSERT_TRUE(QDir(folder.path()).mkpath(outside));
  const QString source = outside + "/fw.bin", image = outside + "/fw.qzi";
  for (const QString& file : {source, image})
    ASSERT_TRUE(WriteFile(PathFromUtf8(file.toStdString()), "x"));
  // The workspace becomes a folder beside the files, so they lie outside it and would need their
  // full path, with its special letters, in the project.
  state.settings.workspace = Path("workspace").toStdString();
  Project project;
  CQZ_SelectTargetDlg page(project, state, drivers, *window, nullptr);
  page.show();
  std::string message;
  AnswerDialogs({ChooseFile(image), Message(message)});
  Click(Button(page, "browse"));
  EXPECT_THAT(message, HasSubstr("Move the file into the workspace"));
  EXPECT_EQ(project.imagePath, "");

  // Emptied, so that the text checked below can't be left over from the first part.
  message.clear();
  // Add opens the kinds, then the source file with its file dialog, and ends in the message. Only
  // then does this answer go on, finding that no row was added.
  AnswerDialogs({[](QWidget& creator) {
                   Click(Button(creator, "add"));
                   EXPECT_EQ(creator.findChild<QTableWidget*>("items")->rowCount(), 0);
                   Press(creator, "Cancel");
                 },
                 [](QWidget& kinds) { Press(kinds, "OK"); }, SourceFile, ChooseFile(source),
                 Message(message)});
  Click(Button(page, "editImage"));
  EXPECT_THAT(message, HasSubstr(source.toStdString()));
}

TEST_F(WizardWindowsTest, AdvancedSettings) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kDevice, {}, {}}, state, drivers, *window));
  // With false as the second argument, the field for the run time is off.
  QZ_AdvPrjSettingsDlg dialog(project, false, state, drivers, nullptr);
  dialog.show();
  EXPECT_FALSE(dialog.findChild<QLineEdit*>("runTime")->isEnabled());
  auto* const areas = dialog.findChild<QComboBox*>("areas");
  auto* const sectors = dialog.findChild<QListWidget*>("sectors");

  std::string message;
  AnswerDialogs({Message(message)});
  Type(dialog, "readEnd", "hXY");
  // The number is checked before the other area is shown. As it is invalid, the choice must jump
  // back to the first area, where the text can be mended.
  areas->setCurrentIndex(1);
  EXPECT_EQ(message, "Invalid Number");
  EXPECT_EQ(areas->currentIndex(), 0);
  Type(dialog, "readEnd", "h8001");

  AnswerDialogs({Message(message)});
  Click(*dialog.findChild<QRadioButton*>("individual"));
  Press(dialog, "OK");
  EXPECT_THAT(message, HasSubstr("Select at least one sector"));
  // The first item is sector 1. Inverting the selection unchecks it and checks the other five, 2
  // to 6, which are the ones expected at the end.
  sectors->item(0)->setCheckState(Qt::Checked);
  Click(Button(dialog, "invert"));

  areas->setCurrentIndex(1);
  EXPECT_FALSE(sectors->isVisible());
  // One address beyond the end of EE. The change of area lets it pass, as it is a valid number; OK
  // checks the range, reports it and shows the area at fault again.
  Type(dialog, "programEnd", "h1800");
  areas->setCurrentIndex(0);
  AnswerDialogs({Message(message)});
  Press(dialog, "OK");
  EXPECT_EQ(message, " EE End Address: Out of device memory range");
  EXPECT_EQ(areas->currentIndex(), 1);
  Type(dialog, "programEnd", "h17FF");
  Press(dialog, "OK");

  ASSERT_EQ(dialog.result(), QDialog::Accepted);
  const MemoryArea flash = dialog.Areas()[0];
  // Nothing was set for BlankCheck itself; it gets the sectors selected for the erase.
  EXPECT_THAT(flash.Step(AreaStep::BlankCheck).sectors, testing::ElementsAre(2, 3, 4, 5, 6));
  EXPECT_EQ(flash.Step(AreaStep::Read).range.end, 0x8001u);
}

TEST_F(WizardWindowsTest, NoAddressIsTakenThatWasNotSeen) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kDevice, {}, {}}, state, drivers, *window));
  QZ_AdvPrjSettingsDlg dialog(project, true, state, drivers, nullptr);
  dialog.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
  const auto text = [&](const char* field) {
    return dialog.findChild<QLineEdit*>(field)->text().toStdString();
  };

  // Without an h the number is decimal: 32800 is 32768 + 32, or h8020. Leaving the field rewrites
  // it in that form, so the user sees the address that will be used.
  Type(dialog, "programStart", "32800");
  QTest::keyClick(dialog.focusWidget(), Qt::Key_Tab);
  QApplication::processEvents();
  EXPECT_EQ(text("programStart"), "H00008020");

  for (const char* left : {"", "H"}) {
    std::string message;
    Type(dialog, "programEnd", left);
    // Typing "" sends no keys and leaves the old text selected; this key then removes it. After
    // "H" the cursor is at the end and the key has no effect.
    QTest::keyClick(dialog.focusWidget(), Qt::Key_Delete);
    AnswerDialogs({Message(message)});
    Press(dialog, "OK");
    EXPECT_EQ(message, "Invalid Number") << left;
  }

  Type(dialog, "programEnd", "33000");
  // The first Return only shows the decimal 33000 as H000080E8 and keeps the dialog open, so that
  // the address is seen before it is taken. One typed in hex is accepted at once, as the next
  // Return shows.
  QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
  EXPECT_TRUE(dialog.isVisible());
  EXPECT_EQ(text("programEnd"), "H000080E8");
  Type(dialog, "readEnd", "h8100");  // needs no second look
  QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
  ASSERT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(dialog.Areas()[0].Step(AreaStep::Program).range,
            (AddressRange{0x8020, 0x80E8, 0x8000}));
}

TEST_F(WizardWindowsTest, RestrictedInterface) {
  Project project;
  ASSERT_TRUE(ChangeTarget(project, {kDevice, {}, {}}, state, drivers, *window));
  // All rights are taken away and one is given back before the pages are built. With it the
  // voltage can still be changed, but not the protocol, the device, the image or the commands.
  state.rights = {};
  state.rights[UI_TARGET_IO] = true;
  CQZ_SelectTargetDlg target(project, state, drivers, *window, nullptr);
  for (const char* name : {"editDevice", "browse", "editImage"}) {
    EXPECT_FALSE(Button(target, name).isEnabled()) << name;
  }
  EXPECT_TRUE(target.findChild<QRadioButton*>("withoutImage")->isEnabled());
  SetImageFile(project, Path("a.qzi").toStdString());
  // A second page for the project that now has an image: going without one would drop it, so that
  // choice is off, while the page above still allowed it.
  CQZ_SelectTargetDlg withImage(project, state, drivers, *window, nullptr);
  EXPECT_FALSE(withImage.findChild<QRadioButton*>("withoutImage")->isEnabled());
  CQZ_ISPSettingsDlg values(state, drivers, nullptr);
  EXPECT_TRUE(Voltage(values).isEnabled());
  values.findChild<QTabBar*>("tabs")->setCurrentIndex(1);
  EXPECT_FALSE(values.findChild<QScrollArea*>("scroll")->findChild<QComboBox*>()->isEnabled());
  CQZ_StepsDlg steps(project, state, drivers, nullptr);
  EXPECT_FALSE(Button(steps, "advanced").isEnabled());
  EXPECT_FALSE(steps.findChild<QCheckBox*>("CONNECT")->isEnabled());
}

}  // namespace
}  // namespace qz
