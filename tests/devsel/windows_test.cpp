#include <QComboBox>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QRadioButton>
#include <QTableView>

#include "common/files.h"
#include "devsel/core/cache_file.h"
#include "devsel/windows/device_dialog.h"
#include "devsel/windows/model_dialog.h"
#include "tests/support/test_folder.h"
#include "tests/support/windows.h"

namespace qz {
namespace {
namespace fs = std::filesystem;

class DeviceDialogTest : public testing::Test {
 protected:
  void SetUp() override {
    const fs::path driver = folder_ / "tgt_cached.so";
    WriteFile(driver, "x");
    std::vector<CatalogueDevice> devices;
    for (int i = 0; i < 500; ++i)
      devices.push_back(
          {i % 2 ? "TI" : "Infineon", "DEV" + std::to_string(1000 + i), "tgt_cached", "MCU"});
    devices.push_back({"TI", "DEV1001", "tgt_other", "MCU"});
    WriteFile(folder_ / kCacheFileName,
              CacheSectionBytes({"tgt_cached", ComputeDriverFingerprint(driver), devices}));
  }

  TestFolder temporary_;
  const fs::path& folder_ = temporary_.Path();
};

TEST_F(DeviceDialogTest, FindsAndChoosesADevice) {
  DeviceCatalogue catalogue(folder_, folder_);
  ChosenDevice device{"Infineon", "DEV1498", ""};
  CDevSelDlg dialog(catalogue, device);
  Show(dialog, "device_selection");
  EXPECT_EQ(dialog.findChild<QLabel*>("device")->text(), "DEV1498");
  EXPECT_EQ(device.driver, "tgt_cached");

  dialog.findChild<QComboBox*>("manufacturerFilter")->setCurrentText("TI");
  dialog.findChild<QLineEdit*>("deviceFilter")->setText(" dev1001 ");
  EXPECT_EQ(dialog.findChild<QLabel*>("found")->text(), "2 devices found");
  EXPECT_EQ(dialog.findChild<QLabel*>("device")->text(), "--");

  // Two drivers list this device: the chosen row decides.
  dialog.findChild<QTableView*>("devices")->selectRow(1);
  dialog.accept();
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(device.deviceCode, "DEV1001");
  EXPECT_EQ(device.driver, "tgt_other");
}

TEST_F(DeviceDialogTest, TakesOnlyADeviceThatTheListShows) {
  DeviceCatalogue catalogue(folder_, folder_);
  ChosenDevice device{"Infineon", "DEV1498", ""};
  CDevSelDlg dialog(catalogue, device);
  dialog.show();
  auto* const filter = dialog.findChild<QLineEdit*>("deviceFilter");
  const auto* const shown = dialog.findChild<QLabel*>("device");

  // The order may change around the chosen device.
  emit dialog.findChild<QTableView*>("devices")->horizontalHeader()->sectionClicked(1);
  EXPECT_EQ(shown->text(), "DEV1498");

  filter->setText("dev10");
  EXPECT_EQ(shown->text(), "--");
  std::string message;
  AnswerDialogs({Message(message)});
  dialog.accept();
  EXPECT_EQ(message, "No device has been selected.");

  filter->setText("dev1007");
  EXPECT_EQ(shown->text(), "DEV1007");
  QTest::keyClick(filter, Qt::Key_Return);
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(device.deviceCode, "DEV1007");
}

TEST_F(DeviceDialogTest, KeysReachTheFirstDevice) {
  DeviceCatalogue catalogue(folder_, folder_);
  ChosenDevice device;
  CDevSelDlg dialog(catalogue, device);
  dialog.show();
  ASSERT_TRUE(QTest::qWaitForWindowActive(&dialog));
  QTest::keyClicks(dialog.focusWidget(), "dev1007");
  QTest::keyClick(dialog.focusWidget(), Qt::Key_Down);
  QTest::keyClick(dialog.focusWidget(), Qt::Key_Return);
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(device.deviceCode, "DEV1007");
}

TEST_F(DeviceDialogTest, RefusesADeviceThatNoDriverLists) {
  DeviceCatalogue catalogue(folder_, folder_);
  ChosenDevice device{"Infineon", "GONE", "tgt_of_before"};
  CDevSelDlg dialog(catalogue, device);
  dialog.show();
  std::string message;
  AnswerDialogs({Message(message)});
  dialog.accept();
  EXPECT_EQ(message, "No device has been selected.");
  EXPECT_TRUE(dialog.isVisible());
}

TEST(ModelDialogTest, KeepsWhatFits) {
  ChosenModel choice{"QZ-PRG02A", "QZ-REB04A", "LAN", "10.0.0.5:3000", "COM7,9600", "", ""};
  CModelSelDlg dialog(FindProductLine(0), choice);
  Show(dialog, "model_selection");
  auto* const model = dialog.findChild<QComboBox*>("model");
  auto* const module = dialog.findChild<QComboBox*>("module");
  EXPECT_EQ(dialog.findChild<QLineEdit*>("address")->text(), "10.0.0.5");
  EXPECT_EQ(dialog.findChild<QComboBox*>("port")->currentText(), "COM7");
  EXPECT_FALSE(dialog.findChild<QComboBox*>("port")->isEnabled());
  model->setCurrentText("QZ-PRG04A");
  EXPECT_EQ(module->currentText(), "QZ-REB04A");
  model->setCurrentText("QZ-PRG08A");
  EXPECT_EQ(module->currentText(), "NONE");
  EXPECT_EQ(choice.model, "QZ-PRG02A");
  dialog.findChild<QLineEdit*>("address")->setText("10.0.7.5");
  dialog.accept();
  EXPECT_EQ(choice.model, "QZ-PRG08A");
  EXPECT_EQ(choice.settings, "10.0.7.5:3000");
}

TEST(ModelDialogTest, TakesAWholeAddressOnly) {
  ChosenModel choice{"", "", "LAN", "192.168.001.020:2101", "", "", ""};
  CModelSelDlg dialog(FindProductLine(0), choice);
  dialog.show();
  auto* const address = dialog.findChild<QLineEdit*>("address");
  EXPECT_EQ(address->text(), "192.168.1.20");
  for (const char* const wrong : {"192.168.300.020", "192.168.1", "192.168..1", ""}) {
    std::string message;
    AnswerDialogs({Message(message)});
    address->setText(wrong);
    dialog.accept();
    EXPECT_EQ(message, "Invalid IP address.") << wrong;
    EXPECT_TRUE(dialog.isVisible());
  }
  address->selectAll();
  QTest::keyClicks(address, "192.168.001.021");
  dialog.accept();
  EXPECT_EQ(choice.settings, "192.168.1.21:2101");
}

TEST(ModelDialogTest, RefusesAPortNameThatItsCallerWouldGetCut) {
  ChosenModel choice{"", "", "USB", "/dev/serial/by-id/" + std::string(82, 'x'), "", "", ""};
  CModelSelDlg dialog(FindProductLine(0), choice);
  dialog.show();
  std::string message;
  AnswerDialogs({Message(message)});
  dialog.accept();
  EXPECT_NE(message, "");
  EXPECT_TRUE(dialog.isVisible());
  dialog.findChild<QComboBox*>("virtualPort")->setCurrentText("/dev/" + QString(94, 'x'));
  dialog.accept();
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
}

TEST(ModelDialogTest, LinkTexts) {
  const struct {
    const char *channel, *settings, *comDefault;
    const char *radio, *resultChannel, *result;
  } cases[] = {
      {"COM", "COM12", "COM3,57600", "com", "COM", "COM12,57600"},
      {"COM", "COM12,9600", "", "com", "COM", "COM12,9600"},
      {"lan", "10.0.0.5:3000", "", "lan", "LAN", "192.168.1.10:2101"},
      {"USB", "ttyACM0", "", "usb", "USB", "ttyACM0"},
      {"USB", "ttyACM0", "COM3", "com", "COM", "COM3,115200"},
  };
  for (const auto& c : cases) {
    ChosenModel choice{"", "", c.channel, c.settings, c.comDefault, "", ""};
    CModelSelDlg dialog(FindProductLine(3), choice);
    dialog.findChild<QRadioButton*>(c.radio)->setChecked(true);
    dialog.accept();
    EXPECT_EQ(choice.model, "BRIXA08");
    EXPECT_EQ(choice.channel, c.resultChannel);
    EXPECT_EQ(choice.settings, c.result);
  }
}

TEST(ModelDialog, OffersOnlyModelsOnSale) {
  ChosenModel choice;
  CModelSelDlg dialog(FindProductLine(1), choice);
  auto* const model = dialog.findChild<QComboBox*>("model");
  EXPECT_EQ(model->count(), 3);
  EXPECT_EQ(model->findText("VXC_GP_01"), -1);  // known to the program all the same
  EXPECT_EQ(FindModel("VXC_GP_01").sites, 1);
}

}  // namespace
}  // namespace qz
