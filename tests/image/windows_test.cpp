/*
 * Drives the dialogs for creating an image as a user would, then compares the widgets, the
 * reported errors and the written files with what is expected. The fixture gives each test its own
 * folder with a small Intel Hex file, its own context and a list that collects the context's
 * errors. Where a click opens further dialogs, their answers are handed to AnswerDialogs before
 * that click, in the order in which the dialogs appear. Several tests go round in a circle: a
 * recipe fills a dialog, and the dialog's own recipe or command line has to give the same image
 * again.
 */
#include <gmock/gmock.h>

#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QProgressDialog>
#include <QRadioButton>
#include <QTableWidget>
#include <filesystem>

#include "common/files.h"
#include "common/windows/qt_text.h"
#include "image/core/image_context.h"
#include "image/windows/creation_dialog.h"
#include "image/windows/file_dialog.h"
#include "image/windows/progress_scope.h"
#include "image/windows/range_dialogs.h"
#include "tests/support/test_folder.h"
#include "tests/support/windows.h"

namespace qz {
namespace {
namespace fs = std::filesystem;

// Hidden windows are among the top level widgets too, so a result says nothing about visibility
// and callers have to ask for it. Null when there is no progress window.
QProgressDialog* FindProgress() {
  for (QWidget* const window : QApplication::topLevelWidgets())
    if (auto* const progress = qobject_cast<QProgressDialog*>(window)) return progress;
  return nullptr;
}

class CreationDialogTest : public testing::Test {
 protected:
  void SetUp() override {
    // One record with the four bytes 01 02 03 04 at address 0100, then the end record. The
    // addresses 100 to 103 in the tests below come from here.
    WriteFile(folder_ / "fw.hex", ":0401000001020304F1\n:00000001FF\n");
    // Replaces the sink for the whole test: errors end up in errors_, without the second argument.
    context_.errorSink = [this](const std::string& text, const std::string&) {
      errors_.push_back(text);
    };
  }

  QString Path(const char* name) const { return ToQString((folder_ / name).string()); }

  TestFolder temporary_;
  // Refers into temporary_, which therefore has to be declared, and so constructed, before it.
  const fs::path& folder_ = temporary_.Path();
  ImageContext context_;
  std::vector<std::string> errors_;
};

TEST_F(CreationDialogTest, BuildsAnImageFromAFileAndAPattern) {
  CFFMdlg dialog(context_, "", "Flash  h0 - hFFFF");
  dialog.show();
  auto* const ok = dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
  // There is neither an item nor an output file yet.
  EXPECT_FALSE(ok->isEnabled());

  // The file chooser stands last although the second answer needs it: that answer's click on
  // "browse" opens it, while the second dialog is still open.
  AnswerDialogs({[](QWidget& kinds) {
                   Show(kinds, "image_add_data");
                   Press(kinds, "OK");
                 },
                 [](QWidget& add) {
                   EXPECT_EQ(add.findChild<QComboBox*>("format")->currentText(), "Intel Hex");
                   auto* const buttons = add.findChild<QDialogButtonBox*>();
                   EXPECT_FALSE(buttons->button(QDialogButtonBox::Ok)->isEnabled());
                   Click(*add.findChild<QPushButton*>("browse"));
                   Show(add, "image_add_file");
                   Press(add, "OK");
                 },
                 ChooseFile(Path("fw.hex"))});
  Click(*dialog.findChild<QPushButton*>("add"));

  std::string warning;
  AnswerDialogs({[](QWidget& kinds) {
                   Click(*kinds.findChild<QRadioButton*>("Constant data pattern"));
                   Press(kinds, "OK");
                 },
                 [this](QWidget& add) {
                   Show(add, "image_add_constant");
                   const auto fields = add.findChildren<QLineEdit*>();
                   // The start H102 lies behind the end H101, so the first OK is refused and the
                   // dialog stays open for the corrected end.
                   fields[0]->setText("H102");
                   fields[1]->setText("H101");
                   Press(add, "OK");
                   EXPECT_EQ(errors_, std::vector<std::string>{"Invalid start/end address range."});
                   fields[1]->setText("H103");
                   fields[2]->setText("H55");
                   Press(add, "OK");
                 },
                 Message(warning)});
  Click(*dialog.findChild<QPushButton*>("add"));
  EXPECT_EQ(warning, errors_.front());

  auto* const items = dialog.findChild<QTableWidget*>("items");
  ASSERT_EQ(items->rowCount(), 2);
  EXPECT_EQ(items->item(0, 1)->text(), "fw.hex, IHEX, 00000100-00000103");
  // The pattern covers the last two bytes of the file, 102 and 103. The overlap is accepted, and
  // the written image shows below which item wins.
  EXPECT_EQ(items->item(1, 2)->text(), "00000102-00000103");

  dialog.findChild<QComboBox*>("format")->setCurrentText("Binary");
  AnswerDialogs({ChooseFile(Path("out.bin"))});
  Click(*dialog.findChild<QPushButton*>("browse"));
  EXPECT_TRUE(ok->isEnabled());
  QString line = dialog.findChild<QPlainTextEdit*>("commandLine")->toPlainText();
  // With the quotes gone, the next check holds whether or not the path needed them.
  line.remove('\'');  // around a program path with a blank
  EXPECT_TRUE(line.contains("qzimgcli -load"));
  items->selectRow(0);
  Show(dialog, "image_creation");
  EXPECT_LT(dialog.height(), dialog.screen()->availableSize().height());
  // Cancelling has to leave the row selected, which the enabled "edit" button shows.
  AnswerDialogs({[](QWidget& edit) { Press(edit, "Cancel"); }});
  Click(*dialog.findChild<QPushButton*>("edit"));
  EXPECT_TRUE(dialog.findChild<QPushButton*>("edit")->isEnabled());

  // Decimal 256 is h100, one more than a byte holds. The dialog has to stay open and write nothing
  // yet.
  dialog.findChild<QLineEdit*>("fillByte")->setText("256");
  ok->click();
  EXPECT_TRUE(dialog.isVisible());
  EXPECT_EQ(errors_.back(), "Out of range. Please enter a value between 0 and FF.");
  dialog.findChild<QLineEdit*>("fillByte")->setText("H00");
  ok->click();
  EXPECT_FALSE(dialog.isVisible());
  // Addresses 0 to FF hold no data and get the fill byte 00. Then come 01 02 from the file, and 55
  // 55 from the pattern, which was added later and replaces the file's 03 04.
  EXPECT_EQ(ReadFile(folder_ / "out.bin"), std::string(0x100, '\0') + "\1\2\x55\x55");

  // The recipe brings the same items and settings back.
  const std::string recipe = dialog.Recipe();
  // Empties the context, so that the items of the second dialog can come from the recipe alone.
  context_.FreeAllItems();
  CFFMdlg again(context_, recipe, "");
  EXPECT_EQ(again.findChild<QTableWidget*>("items")->rowCount(), 2);
  EXPECT_EQ(again.findChild<QComboBox*>("format")->currentText(), "Binary");
  EXPECT_TRUE(again.findChild<QPlainTextEdit*>("information")->isHidden());
  Show(again, "image_creation_without_information");
  // Without the information box the table gets the room, more than twice its former height.
  EXPECT_GT(again.findChild<QTableWidget*>("items")->height(), 2 * items->height());
  EXPECT_EQ(context_.BuildImageRecipe(), recipe);
}

// Runs the displayed command line in a real shell. The file name has a quote, a blank and a dollar
// sign, which the shell would change or split if the dialog didn't quote them.
TEST_F(CreationDialogTest, TheCommandLineWorksInAShell) {
  fs::rename(folder_ / "fw.hex", folder_ / "it's $HOME.hex");
  const std::string recipe = "-load FILE -filein \"" + (folder_ / "it's $HOME.hex").string() +
                             "\" -format IHEX -load CONST -data \"$0A $04\" -out_range H0-H1 "
                             "-generate -fileout \"" +
                             (folder_ / "out.bin").string() + "\" -format BIN -fillout H00";
  CFFMdlg dialog(context_, recipe, "");
  QString line = dialog.findChild<QPlainTextEdit*>("commandLine")->toPlainText();
  // The dialog expects the converter beside the running program, which here is the test, so the
  // path of the converter to be tested takes its place.
  line.replace(QCoreApplication::applicationDirPath() + "/qzimgcli", QZ_CONVERTER);
  EXPECT_EQ(std::system(line.toStdString().c_str()), 0) << line.toStdString();
  // The pattern fills addresses 0 and 1, then FE fill bytes lead up to 100, where the four bytes
  // of the file begin: 2 + 254 = 256.
  EXPECT_EQ(ReadFile(folder_ / "out.bin"), "\x0A\x04" + std::string(0xFE, '\0') + "\1\2\3\4");
}

TEST_F(CreationDialogTest, TheCommandLineHoldsNoForeignCommand) {
  const std::string generate = "-load EXCLUDE -generate -fileout a.bin -format BIN -fillout ";
  CFFMdlg dialog(context_, generate + "H00;$(x)", "");
  // The semicolon and the $(x) have to stay inside single quotes, where a shell takes them as
  // plain text of one argument.
  EXPECT_THAT(dialog.findChild<QPlainTextEdit*>("commandLine")->toPlainText().toStdString(),
              testing::HasSubstr(" -fillout 'H00;$(x)' "));
}

// Both dialogs share one context. The second recipe fails on its missing source, and its dialog
// must show b.qzi, not the a.qzi that the first one left there.
TEST_F(CreationDialogTest, ARecipeThatFailsShowsItsOwnOutputFile) {
  const auto recipe = [this](const char* source, const char* output) {
    return "-load FILE -filein \"" + (folder_ / source).string() +
           "\" -format IHEX -generate -fileout \"" + (folder_ / output).string() +
           "\" -format QZI -fillout HFF -fillmode enable";
  };
  for (const char* output : {"a.qzi", "b.qzi"}) {
    CFFMdlg dialog(context_, recipe(output[0] == 'a' ? "fw.hex" : "gone.hex", output), "");
    EXPECT_EQ(dialog.findChild<QLineEdit*>("fileName")->text(), Path(output));
  }
  // Just the missing file reports an error; the first recipe loads.
  EXPECT_EQ(errors_.size(), 1u);
}

// Accepts the dialog without a change. Offset 0 is a real offset, and four bytes from there end at
// 3.
TEST_F(CreationDialogTest, EditingKeepsAFileAtOffsetZeroWhole) {
  DATAITEM* const item = context_.LoadSourceFile("IHEX", (folder_ / "fw.hex").string());
  ASSERT_TRUE(item && context_.SetItemOutputOffset(*item, 0));
  CEditFileDlg dialog(context_, *item, nullptr);
  dialog.accept();
  dialog.Apply(*item);
  EXPECT_EQ(item->OutputEnd(), 3u);
}

TEST_F(CreationDialogTest, AFileIsNotCutByItsBufferRange) {
  DATAITEM* const item = context_.LoadSourceFile("IHEX", (folder_ / "fw.hex").string());
  ASSERT_TRUE(item);
  CEditFileDlg dialog(context_, *item, nullptr);
  dialog.show();
  const auto fields = dialog.findChildren<QLineEdit*>();
  fields[4]->setText("H101");  // the start of the buffer range alone
  dialog.accept();
  EXPECT_TRUE(dialog.isVisible());
  EXPECT_EQ(errors_, std::vector<std::string>{"Invalid output range"});
  // The file has four bytes. A range from H101 to H1FF has 255, so it fits, whereas moving the
  // start alone was refused.
  fields[5]->setText("H1FF");
  dialog.accept();
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
}

TEST_F(CreationDialogTest, AnEmptiedEndLeavesNoSingleByteOfAFile) {
  // Raw bytes this time: four characters, thus four bytes with the offsets 0 to 3.
  WriteFile(folder_ / "fw.bin", "1234");
  DATAITEM* const item = context_.LoadSourceFile("BIN", (folder_ / "fw.bin").string());
  ASSERT_TRUE(item);
  CEditFileDlg dialog(context_, *item, nullptr);
  dialog.show();
  const auto fields = dialog.findChildren<QLineEdit*>();
  // An emptied end of the file range is an error, whereas the emptied end of the buffer range
  // further down is accepted and follows from the file's length.
  fields[3]->clear();
  dialog.accept();
  EXPECT_TRUE(dialog.isVisible());
  EXPECT_EQ(errors_, std::vector<std::string>{"Invalid number"});
  fields[3]->setText("H3");
  fields[5]->clear();  // as long as the file range
  dialog.accept();
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  dialog.Apply(*item);
  EXPECT_EQ(item->OutputEnd(), 3u);
}

TEST_F(CreationDialogTest, AsksBeforeARecipeReplacesAForeignFile) {
  const fs::path images = folder_ / "images";
  fs::create_directory(images);
  context_.defaultImagePath = images.string();
  std::string made;
  // Puts old files in place of the image and its report, runs the recipe through a dialog and
  // returns what the image file then holds: "AA" when it was replaced, "old" when it was kept. The
  // dialog's own recipe stays in `made`.
  const auto run = [&](const fs::path& output, const char* options) {
    WriteFile(output, "old");
    // Works on a copy of the path, because replace_extension changes the path it is called on.
    WriteFile(fs::path(output).replace_extension("TXT"), "old");
    const std::string recipe = "-load CONST -data H41 -out_range 0-1 -generate -fileout \"" +
                               output.string() + "\" -format BIN -fillout HFF -fillmode enable";
    CFFMdlg dialog(context_, recipe + options, "");
    dialog.show();
    dialog.accept();
    made = dialog.Recipe();
    return ReadFile(output).value();
  };
  // No answer is prepared here: files in the default image folder are replaced without a question.
  // H41 at addresses 0 and 1 gives "AA".
  EXPECT_EQ(run(images / "a.bin", " -report on"), "AA");

  // Begins with the image folder but leads out of it, so a mere comparison of the beginning
  // wouldn't do.
  const fs::path foreign = images / "../key.bin";
  std::string question, reportQuestion;
  AnswerDialogs({Message(question, "No")});
  EXPECT_EQ(run(foreign, ""), "old");
  EXPECT_EQ(question, foreign.string() + " already exists.\nDo you want to replace it?");
  // The image and the report are two files, and each gets its own question.
  AnswerDialogs({Message(question, "Yes"), Message(reportQuestion, "Yes")});
  EXPECT_EQ(run(foreign, " -report on"), "AA");
  EXPECT_THAT(reportQuestion, testing::HasSubstr("key.TXT already exists."));

  // Once is enough for a recipe, but another one may be somebody else's.
  EXPECT_EQ(run(foreign, " -report on"), "AA");
  // Uses the recipe as the dialog wrote it, which counts as known like the text it was made from.
  CFFMdlg again(context_, made, "");
  again.accept();
  EXPECT_EQ(again.result(), QDialog::Accepted);
  // Cleared, so that the last check proves that a new question came. The added fill byte makes
  // this another recipe.
  question.clear();
  AnswerDialogs({Message(question, "No")});
  EXPECT_EQ(run(foreign, " -report on -fillout H00"), "old");
  EXPECT_NE(question, "");
}

TEST_F(CreationDialogTest, ShowsWhatTakesLong) {
  ProgressScope scope(context_, nullptr);
  auto* const window = FindProgress();
  ASSERT_TRUE(window);
  context_.progress("Reading fw.hex", 1);
  EXPECT_FALSE(window->isVisible());
  // This sleep handles no events, so the window can't appear before the next progress report.
  QThread::msleep(510);
  context_.progress("Reading fw.hex", 30);
  EXPECT_EQ(window->labelText(), "Reading fw.hex");
  EXPECT_EQ(window->value(), 30);
  EXPECT_TRUE(window->isVisible());
  Show(*window, "image_progress");
}

TEST_F(CreationDialogTest, NoProgressShowsWhileAnErrorWaits) {
  context_.errorSink = [](const std::string&, const std::string&) {
    // Unlike a plain sleep, this handles events, so a progress window that waits for its timer
    // would get its chance to appear over the error.
    QTest::qWait(600);
    auto* const progress = FindProgress();
    EXPECT_FALSE(progress && progress->isVisible());
  };
  CFFMdlg dialog(context_, "-load FILE -filein none -format BIN", "");
}

TEST_F(CreationDialogTest, RefusesAnOutputNameWithABlank) {
  CFFMdlg dialog(context_, "", "");
  dialog.show();
  std::string message;
  AnswerDialogs({ChooseFile(Path("my image.bin")), Message(message)});
  Click(*dialog.findChild<QPushButton*>("browse"));
  EXPECT_EQ(message, "The filename contains invalid characters.");
  // The refused name must not reach the field, which stays empty as before.
  EXPECT_EQ(dialog.findChild<QLineEdit*>("fileName")->text(), "");
}

TEST_F(CreationDialogTest, AnImageGetsItsSuffix) {
  WriteFile(folder_ / "fw_1.2.qzi", "old");
  CFFMdlg dialog(context_, "", "");
  dialog.show();
  // The file chooser comes first; further answers are for questions that the chosen name brings
  // up.
  const auto browse = [&](const char* name, std::vector<DialogAnswers::Answer> answers = {}) {
    answers.insert(answers.begin(), ChooseFile(Path(name)));
    AnswerDialogs(answers);
    Click(*dialog.findChild<QPushButton*>("browse"));
    return dialog.findChild<QLineEdit*>("fileName")->text();
  };
  std::string question;
  EXPECT_EQ(browse("a"), Path("a.qzi"));
  EXPECT_EQ(browse("b.QZI"), Path("b.QZI"));
  // The ".2" doesn't count as a suffix, so ".qzi" is added. Only the completed name exists, hence
  // the question has to come after the completion, and "No" keeps the earlier name.
  EXPECT_EQ(browse("fw_1.2", {Message(question, "No")}), Path("b.QZI"));
  EXPECT_THAT(question, testing::HasSubstr("fw_1.2.qzi already exists."));
  EXPECT_EQ(browse("fw_1.2", {Message(question, "Yes")}), Path("fw_1.2.qzi"));
  dialog.findChild<QComboBox*>("format")->setCurrentText("Binary");
  // For a binary file the name stays as it was chosen.
  EXPECT_EQ(browse("a"), Path("a"));
}

TEST(FileDialogFilterTest, SystemForm) {
  // The pattern in the label is rebuilt from the real one: "*.xcf" becomes "*.xcfg". "*.*" turns
  // into "*", since Qt would otherwise ask for a dot in the name.
  EXPECT_EQ(FileDialogFilter("XCFG file (*.xcf)|*.xcfg|All files (*.*)|*.*||"),
            "XCFG file (*.xcfg);;All files (*)");
  EXPECT_EQ(FileDialogFilter("Richtek ROM File(*.rrf)|*.rrf||"), "Richtek ROM File (*.rrf)");
}

}  // namespace
}  // namespace qz
