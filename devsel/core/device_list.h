// What the device dialog lists: the catalogue's devices, sorted and filtered.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "devsel/core/catalogue.h"

namespace qz {

enum class DeviceColumn { Manufacturer, Device, Type };

struct DeviceOrder {
  DeviceColumn column = DeviceColumn::Manufacturer;
  bool descending = false;
};

class DeviceList {
 public:
  // Starts with all devices, sorted by manufacturer.
  void SetDevices(const std::vector<CatalogueDevice>& devices);

  // Turns the order round when the column is the current one, else sorts it upwards.
  void SortBy(DeviceColumn column);
  DeviceOrder Order() const { return order_; }

  // An empty manufacturer stands for all. The device text may stand anywhere in the device code.
  // Letter case counts in neither.
  void Filter(std::string_view manufacturer, std::string_view deviceText);

  const std::vector<const CatalogueDevice*>& Rows() const { return rows_; }
  std::vector<std::string> Manufacturers() const;  // each once, in list order

 private:
  struct Entry {
    CatalogueDevice device;
    std::string manufacturerKey, deviceKey, typeKey;  // in lower case
  };
  void Sort();
  void UpdateRows();

  std::vector<Entry> entries_;
  DeviceOrder order_;
  std::string manufacturer_, deviceText_;
  std::vector<const CatalogueDevice*> rows_;
};

}  // namespace qz
