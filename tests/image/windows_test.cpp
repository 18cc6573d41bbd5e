#include <gtest/gtest.h>

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDialogButtonBox>
#include <QFileDialog>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QTableWidget>
#include <QTimer>
#include <filesystem>

#include "common/files.h"
#include "common/windows/style.h"
#include "image/core/image_context.h"
#include "image/windows/creation_dialog.h"
#include "image/windows/file_dialogs.h"
#include "image/windows/range_dialogs.h"
#include "tests/test_folder.h"

namespace qz {
namespace {
namespace fs = std::filesystem;

// With QZ_SCREENSHOTS=folder the windows are saved there as pictures, to be looked at.
void Picture(QWidget& window, const char* name) {
  QApplication::processEvents();
  if (const QString folder = qEnvironmentVariable("QZ_SCREENSHOTS"); !folder.isEmpty())
    window.grab().save(folder + '/' + name + ".png");
}

// Does `action` in the next modal dialog that opens.
template <typename Action>
void InNextDialog(Action action) {
  QTimer::singleShot(0, [action] {
    auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget());
    ASSERT_TRUE(dialog);
    action(*dialog);
  });
}

class CreationDialogTest : public testing::Test {
 protected:
  void SetUp() override {
    WriteFile(folder_ / "fw.hex", ":0401000001020304F1\n:00000001FF\n");
    context_.errorSink = [this](const std::string& text, const std::string&) {
      errors_.push_back(text);
    };
  }

  void ChooseFile(const fs::path& path) {
    InNextDialog([path](QDialog& dialog) {
      auto& files = dynamic_cast<QFileDialog&>(dialog);
      files.selectFile(QString::fromStdString(path.string()));
      static_cast<QDialog&>(files).done(QDialog::Accepted);
    });
  }

  TestFolder temporary_;
  const fs::path& folder_ = temporary_.Path();
  ImageContext context_;
  std::vector<std::string> errors_;
};

TEST_F(CreationDialogTest, BuildsAnImageFromAFileAndAPattern) {
  CFFMdlg dialog(context_, "", "Flash  h0 - hFFFF");
  dialog.show();
  auto* const ok = dialog.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok);
  EXPECT_FALSE(ok->isEnabled());

  InNextDialog([&](QDialog& kinds) {
    Picture(kinds, "image_add_data");
    InNextDialog([&](QDialog& add) {
      EXPECT_EQ(add.findChild<QComboBox*>("format")->currentText(), "Intel Hex");
      EXPECT_FALSE(add.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->isEnabled());
      ChooseFile(folder_ / "fw.hex");
      add.findChild<QPushButton*>("browse")->click();
      Picture(add, "image_add_file");
      EXPECT_TRUE(add.findChild<QDialogButtonBox*>()->button(QDialogButtonBox::Ok)->isEnabled());
      add.accept();
    });
    kinds.accept();
  });
  dialog.findChild<QPushButton*>("add")->click();

  InNextDialog([&](QDialog& kinds) {
    kinds.findChild<QRadioButton*>("Constant data pattern")->setChecked(true);
    InNextDialog([&](QDialog& add) {
      Picture(add, "image_add_constant");
      const auto fields = add.findChildren<QLineEdit*>();
      fields[0]->setText("H102");
      fields[1]->setText("H101");
      InNextDialog([](QDialog& warning) { warning.accept(); });
      add.accept();
      EXPECT_EQ(errors_, std::vector<std::string>{"Invalid start/end address range."});
      fields[1]->setText("H103");
      fields[2]->setText("H55");
      add.accept();
    });
    kinds.accept();
  });
  dialog.findChild<QPushButton*>("add")->click();

  auto* const items = dialog.findChild<QTableWidget*>("items");
  ASSERT_EQ(items->rowCount(), 2);
  EXPECT_EQ(items->item(0, 1)->text(), "fw.hex, IHEX, 00000100-00000103");
  EXPECT_EQ(items->item(1, 2)->text(), "00000102-00000103");

  dialog.findChild<QComboBox*>("format")->setCurrentText("Binary");
  ChooseFile(folder_ / "out.bin");
  dialog.findChild<QPushButton*>("browse")->click();
  EXPECT_TRUE(ok->isEnabled());
  EXPECT_TRUE(dialog.findChild<QPlainTextEdit*>("commandLine")
                  ->toPlainText()
                  .startsWith("qzimgcli.exe -load"));
  items->selectRow(0);
  Picture(dialog, "image_creation");

  dialog.findChild<QLineEdit*>("fillByte")->setText("256");
  ok->click();
  EXPECT_TRUE(dialog.isVisible());
  EXPECT_EQ(errors_.back(), "Out of range. Please enter a value between 0 and FF.");
  dialog.findChild<QLineEdit*>("fillByte")->setText("H00");
  ok->click();
  EXPECT_FALSE(dialog.isVisible());
  EXPECT_EQ(ReadFile(folder_ / "out.bin"), std::string(0x100, '\0') + "\1\2\x55\x55");

  // The recipe brings the same items and settings back.
  const std::string recipe = dialog.Recipe();
  context_.FreeAllItems();
  CFFMdlg again(context_, recipe, "");
  EXPECT_EQ(again.findChild<QTableWidget*>("items")->rowCount(), 2);
  EXPECT_EQ(again.findChild<QComboBox*>("format")->currentText(), "Binary");
  EXPECT_TRUE(again.findChild<QPlainTextEdit*>("information")->isHidden());
  EXPECT_EQ(context_.BuildImageRecipe(), recipe);
}

TEST_F(CreationDialogTest, EditingKeepsAFileAtOffsetZeroWhole) {
  DATAITEM* const item = context_.LoadSourceFile("IHEX", (folder_ / "fw.hex").string());
  ASSERT_TRUE(item && context_.SetItemOutputOffset(*item, 0));
  CEditFileDlg dialog(context_, *item, nullptr);
  dialog.accept();
  ASSERT_TRUE(dialog.Apply(*item));
  EXPECT_EQ(item->OutputEnd(), 3u);
}

TEST_F(CreationDialogTest, RefusesAnOutputNameWithABlank) {
  CFFMdlg dialog(context_, "", "");
  dialog.show();
  QTimer::singleShot(0, [&] {
    auto* const files = qobject_cast<QFileDialog*>(QApplication::activeModalWidget());
    ASSERT_TRUE(files);
    InNextDialog([](QDialog& message) { message.accept(); });
    files->selectFile(QString::fromStdString((folder_ / "my image.bin").string()));
    static_cast<QDialog*>(files)->done(QDialog::Accepted);
  });
  dialog.findChild<QPushButton*>("browse")->click();
  EXPECT_EQ(dialog.findChild<QLineEdit*>("fileName")->text(), "");
}

TEST(FileDialogFilterTest, SystemForm) {
  EXPECT_EQ(FileDialogFilter("XCFG file (*.xcf)|*.xcfg|All files (*.*)|*.*||"),
            "XCFG file (*.xcfg);;All files (*)");
  EXPECT_EQ(FileDialogFilter("Richtek ROM File(*.rrf)|*.rrf||"), "Richtek ROM File (*.rrf)");
}

}  // namespace
}  // namespace qz

int main(int argc, char** argv) {
  testing::InitGoogleTest(&argc, argv);
  QApplication application(argc, argv);
  qz::ApplyStyle(application,
                 qEnvironmentVariableIsSet("QZ_DARK") ? qz::Theme::Dark : qz::Theme::Light);
  return RUN_ALL_TESTS();
}
