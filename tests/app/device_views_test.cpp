// The views of the ISP connections and of the memory map, with a real driver.
#include <QLabel>
#include <QPlainTextEdit>
#include <QTableWidget>

#include "app/core/drivers/connections.h"
#include "app/core/state/project_state.h"
#include "app/windows/connectors_dialog.h"
#include "app/windows/memory_map_dialog.h"
#include "common/text.h"
#include "image/core/image_file.h"
#include "tests/support/test_folder.h"
#include "tests/support/windows.h"

namespace qz {
namespace {

class DeviceViewsTest : public testing::Test {
 protected:
  void SetUp() override {
    state_.settings.model = "QZ-PRG04A";
    state_.project.target = {"TI", "TMS570LS0332", "tgt_cortexr4"};
    ASSERT_TRUE(drivers_.LoadDevice(state_.project.target)) << drivers_.GetLastErrorMessage();
  }
  QStringList LabelTexts(const QWidget& window) const {
    QStringList texts;
    for (const QLabel* label : window.findChildren<QLabel*>()) texts += label->text();
    return texts;
  }

  DriverHost drivers_{QZ_PROGRAM_FOLDER};
  ProjectState state_;
};

TEST_F(DeviceViewsTest, WiringOfOneSite) {
  CQZ_ConnectorsDlg dialog(state_, drivers_, nullptr);
  Show(dialog, "isp_connections");
  EXPECT_EQ(dialog.windowTitle(), "QZ-PRG04A ISP Connections for TI TMS570LS0332 [tgt_cortexr4]");
  const QStringList texts = LabelTexts(dialog);
  EXPECT_TRUE(texts.contains("SxL01"));
  EXPECT_TRUE(texts.contains("SxRLY"));
  EXPECT_FALSE(texts.contains("5V5 OUT"));

  state_.settings.model = "VXC_GP_01";  // of a single site, yet with the names of all others
  EXPECT_TRUE(LabelTexts(CQZ_ConnectorsDlg(state_, drivers_, nullptr)).contains("SxL01"));

  state_.settings.model = "Nimbo1";
  CQZ_ConnectorsDlg small(state_, drivers_, nullptr);
  Show(small, "isp_connections_small");
  EXPECT_TRUE(LabelTexts(small).contains("S1L01"));
  EXPECT_TRUE(LabelTexts(small).contains("5V5 OUT"));
}

TEST_F(DeviceViewsTest, TableOfTheLargeConnectors) {
  const std::string text = ConnectorTable(drivers_);
  const auto lines = Split(text, '\n');
  ASSERT_EQ(lines.size(), 3u + 48 + 1);
  EXPECT_EQ(lines[0].find(" ISP B"), 6u + 39);
  EXPECT_EQ(lines[3].substr(0, 6), " A01: ");
  EXPECT_EQ(lines[50].substr(45, 6), " C16: ");
  CQZ_ConnectorV2Dlg dialog(state_, drivers_, nullptr);
  Show(dialog, "isp_connectors");
}

TEST_F(DeviceViewsTest, MemoryMap) {
  const TestFolder folder;
  const std::string image = (folder / "a.qzi").string();
  const std::vector<std::uint8_t> data(0x800, 0x55);
  const OUTPUTBLOCK blocks[] = {
      {.blockType = BlockType::Data, .start = 0, .end = 0x7FF, .source = data},
      {.blockType = BlockType::Variable, .start = 0x800, .end = 0x803, .reference = 4}};
  ASSERT_EQ(WriteImageFile(image, {.blocks = blocks}), std::nullopt);
  state_.project.imagePath = image;
  MemoryArea flash;
  flash.name = "flash";
  flash.runs = {{.count = 1, .start = 0, .size = 0x1000}};
  state_.project.areas = {flash};

  std::vector<std::uint32_t> viewed;
  CQZ_MemoryMap dialog(
      state_.project, state_, drivers_,
      [&](std::uint32_t start, std::uint32_t length) {
        viewed = {start, length};
      },
      nullptr);
  Show(dialog, "memory_map");
  const auto& areas = *dialog.findChild<QTableWidget*>("areas");
  ASSERT_EQ(areas.rowCount(), 1);
  EXPECT_EQ(areas.item(0, 0)->text(), "FLASH");
  EXPECT_EQ(areas.item(0, 2)->text(), "h00000FFF");
  EXPECT_EQ(areas.item(0, 5)->text(), "2052 (50%)");
  auto& list = *dialog.findChild<QTableWidget*>("blocks");
  EXPECT_EQ(list.item(0, 4)->text(), "FLASH AREA");
  auto& view = *dialog.findChild<QPushButton*>("viewData");
  view.click();
  EXPECT_EQ(viewed, (std::vector<std::uint32_t>{0, 0x800}));
  viewed.clear();
  list.selectRow(1);  // filled in at run time: there is nothing to see
  view.click();
  EXPECT_TRUE(viewed.empty());

  state_.project.areas.clear();
  CQZ_MemoryMap requirements(state_.project, state_, drivers_, {}, nullptr);
  Show(requirements, "memory_map_requirements");
  EXPECT_FALSE(requirements.findChild<QPlainTextEdit*>("requirements")->toPlainText().isEmpty());
}

}  // namespace
}  // namespace qz
