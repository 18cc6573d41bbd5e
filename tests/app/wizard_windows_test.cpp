// The road of a new project as an engineer takes it, in the real windows. The program's folder is
// the one of the test drivers.
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QScrollArea>
#include <QTabBar>
#include <QTableView>

#include "common/windows/style.h"
#include "tests/app/main_window_fixture.h"

namespace qz {
namespace {

using testing::HasSubstr;

constexpr int kNewProject = 10002, kProjectWizard = 32806;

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

class WizardWindowsTest : public MainWindowTest {
 protected:
  WizardWindowsTest() {
    drivers = DriverHost(PathFromUtf8(QApplication::applicationDirPath().toStdString()));
    store.SetText("Data", "Workspace", folder.path().toStdString());
    store.SetText("Data", "Model", "QZ-PRG04A");
    store.SetText("Data", "Comm Port", "LAN");
    Open();
  }

  QString Path(const char* name) const { return folder.filePath(name); }

  // Each function answers one window of the wizard.
  static void Name(QWidget& dialog) {
    EXPECT_FALSE(dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->isEnabled());
    Type(dialog, "editName", "Board_1");
    Press(dialog, "OK");
  }

  // In the catalogue two drivers have the device.
  static void Device(QWidget& dialog) {
    Type(dialog, "deviceFilter", "D1");
    auto* const devices = dialog.findChild<QTableView*>("devices");
    ASSERT_EQ(devices->model()->rowCount(), 2);
    QTest::mouseClick(devices->viewport(), Qt::LeftButton, {},
                      devices->visualRect(devices->model()->index(0, 1)).center());
    Press(dialog, "OK");
  }

  static DialogAnswers::Answer ChooseFile(const QString& file) {
    return [file](QWidget& dialog) {
      qobject_cast<QFileDialog*>(&dialog)->selectFile(file);
      QMetaObject::invokeMethod(&dialog, "accept");
    };
  }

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

  static void ImageCreator(QWidget& dialog) {
    EXPECT_THAT(dialog.findChild<QPlainTextEdit*>("information")->toPlainText().toStdString(),
                HasSubstr("FLASH           h00008000-h00008FFF"));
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
};

// 32 bytes at h9000.
constexpr char kHexFile[] =
    ":10900000000102030405060708090A0B0C0D0E0FE8\n"
    ":10901000101112131415161718191A1B1C1D1E1FD8\n"
    ":00000001FF\n";

TEST_F(WizardWindowsTest, NewProjectFromStartToFinish) {
  ASSERT_TRUE(WriteFile(state.folders.program / "fw.hex", kHexFile));
  const auto values = [](QWidget& dialog) {
    auto* const voltage = dialog.findChild<QScrollArea*>("scroll")->findChild<QLineEdit*>();
    voltage->setFocus();
    voltage->selectAll();
    QTest::keyClicks(voltage, "5000");
    Click(Button(dialog, "next"));
  };
  const auto ranges = [](QWidget& dialog) {
    Type(dialog, "programStart", "h9000");
    Type(dialog, "programEnd", "h901F");
    Type(dialog, "programSource", "h9000");
    Type(dialog, "runTime", "2500");
    Press(dialog, "OK");
  };
  const auto steps = [&](QWidget& dialog) {
    Click(*dialog.findChild<QCheckBox*>("BLANKCHECK_FLASH"));
    Click(*dialog.findChild<QCheckBox*>("RUN"));
    Click(Button(dialog, "advanced"));
    Click(Button(dialog, "finish"));
  };
  auto answers = ToTheValues();
  answers.insert(answers.end(), {values, steps, ranges});
  AnswerDialogs(answers);
  QTest::keyClick(window.get(), Qt::Key_N, Qt::ControlModifier);

  EXPECT_EQ(ReadFile(state.folders.program / "projects" / "Board_1.qzp"),
            ReadFile(PathFromUtf8(QZ_TEST_PROJECTS) / "wizard.qzp"));
  EXPECT_TRUE(QFile::exists(Path("images/fw.qzi")));
  EXPECT_EQ(Find<QTableView>("script").model()->rowCount(),
            static_cast<int>(state.project.lines.size()));
  EXPECT_EQ(Find<QLabel>("labelProject").text(), "Project file: " + Path("projects/Board_1.qzp"));
  EXPECT_TRUE(Command(32856).isEnabled());   // program
  EXPECT_FALSE(Command(32854).isEnabled());  // blank check
}

}  // namespace
}  // namespace qz

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  QApplication::setAttribute(Qt::AA_DontUseNativeDialogs);
  QApplication application(argc, argv);
  QApplication::setApplicationName("QZ_ProjGen");
  qz::ApplyStyle(application);
  return RUN_ALL_TESTS();
}
