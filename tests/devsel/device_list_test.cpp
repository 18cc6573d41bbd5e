/*
 * Sorts and filters four devices in a DeviceList and compares the device codes of its rows.
 */
#include "devsel/core/device_list.h"

#include <gtest/gtest.h>

namespace qz {
namespace {

std::vector<std::string> Codes(const DeviceList& list) {
  std::vector<std::string> codes;
  for (const CatalogueDevice* device : list.Rows()) codes.push_back(device->deviceCode);
  return codes;
}

using Names = std::vector<std::string>;

class DeviceListTest : public testing::Test {
 protected:
  void SetUp() override {
    // Two manufacturers differ in letter case alone, to show that sorting, filtering and the list
    // of manufacturers ignore it.
    list_.SetDevices({{"ti", "b1", "x", "MCU"},
                      {"TI", "A2", "x", "CPLD"},
                      {"Acme", "24LS04", "x", "MCU"},
                      {"Texas Instruments", "c3", "x", "MCU"}});
  }
  DeviceList list_;
};

TEST_F(DeviceListTest, SortsByEveryColumnBothWays) {
  // The list starts out sorted by manufacturer, with equal ones sorted by device. Choosing that
  // column again therefore reverses it at once.
  EXPECT_EQ(Codes(list_), (Names{"24LS04", "c3", "A2", "b1"}));
  list_.SortBy(DeviceColumn::Manufacturer);
  EXPECT_EQ(Codes(list_), (Names{"b1", "A2", "c3", "24LS04"}));
  list_.SortBy(DeviceColumn::Device);
  EXPECT_EQ(Codes(list_), (Names{"24LS04", "A2", "b1", "c3"}));
  list_.SortBy(DeviceColumn::Device);
  EXPECT_EQ(Codes(list_), (Names{"c3", "b1", "A2", "24LS04"}));
  list_.SortBy(DeviceColumn::Type);
  // CPLD comes before MCU. Devices of the same type follow by manufacturer, not in the order of
  // the sorting before.
  EXPECT_EQ(Codes(list_), (Names{"A2", "24LS04", "c3", "b1"}));
  list_.SortBy(DeviceColumn::Type);
  EXPECT_EQ(Codes(list_), (Names{"b1", "c3", "24LS04", "A2"}));
  list_.SetDevices({{"b", "1", "x", ""}, {"a", "2", "x", ""}});
  EXPECT_EQ(list_.Manufacturers(), (Names{"a", "b"}));
}

TEST_F(DeviceListTest, Filters) {
  // The manufacturer has to match as a whole, so "Texas Instruments" is left out.
  list_.Filter("TI", "");
  EXPECT_EQ(Codes(list_), (Names{"A2", "b1"}));
  // The device text is trimmed and may stand anywhere in the code.
  list_.Filter("", "  LS04 ");
  EXPECT_EQ(Codes(list_), (Names{"24LS04"}));
  EXPECT_EQ(list_.Manufacturers(), (Names{"Acme", "Texas Instruments", "TI"}));
}

}  // namespace
}  // namespace qz
