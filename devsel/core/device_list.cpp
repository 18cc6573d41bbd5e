/*
 * Keeps a copy of each device with lower-case keys, and the rows to show as pointers into those
 * copies. SetDevices and SortBy go through Sort, and Sort and Filter end in UpdateRows, so the
 * pointers are rebuilt whenever the entries move. A pointer from Rows() holds only until the next
 * SetDevices or SortBy.
 */
#include "devsel/core/device_list.h"

#include <algorithm>
#include <tuple>
#include <unordered_set>

#include "common/text.h"

namespace qz {

void DeviceList::SetDevices(const std::vector<CatalogueDevice>& devices) {
  order_ = {};
  entries_.clear();
  entries_.reserve(devices.size());
  for (const CatalogueDevice& device : devices)
    entries_.push_back({device, ToLower(device.manufacturer), ToLower(device.deviceCode),
                        ToLower(device.deviceType)});
  Sort();
}

void DeviceList::SortBy(DeviceColumn column) {
  // The right side still reads the old order: Device upwards turns to Device downwards, then
  // upwards again.
  order_ = {column, order_.column == column && !order_.descending};
  Sort();
}

void DeviceList::Sort() {
  const auto key = [this](const Entry& entry) {
    const std::string& manufacturer = entry.manufacturerKey;
    const std::string& device = entry.deviceKey;
    // Static because std::tie keeps references, which outlive this call of the lambda.
    static const std::string kNone;
    switch (order_.column) {
      case DeviceColumn::Manufacturer:
        return std::tie(manufacturer, device, kNone);
      case DeviceColumn::Device:
        return std::tie(device, manufacturer, kNone);
      case DeviceColumn::Type:
        break;
    }
    return std::tie(entry.typeKey, manufacturer, device);
  };
  std::stable_sort(entries_.begin(), entries_.end(), [&](const Entry& a, const Entry& b) {
    // Swapped operands, unlike a negated result, leave equal entries equal, as stable_sort
    // requires.
    return order_.descending ? key(b) < key(a) : key(a) < key(b);
  });
  UpdateRows();
}

void DeviceList::Filter(std::string_view manufacturer, std::string_view deviceText) {
  manufacturer_ = ToLower(manufacturer);
  deviceText_ = ToLower(Trim(deviceText));
  UpdateRows();
}

void DeviceList::UpdateRows() {
  rows_.clear();
  for (const Entry& entry : entries_) {
    if ((manufacturer_.empty() || entry.manufacturerKey == manufacturer_) &&
        entry.deviceKey.find(deviceText_) != std::string::npos)
      rows_.push_back(&entry.device);
  }
}

std::vector<std::string> DeviceList::Manufacturers() const {
  std::vector<std::string> names;
  // Names that differ only in case count once, in the spelling of the first entry.
  std::unordered_set<std::string_view> seen;
  for (const Entry& entry : entries_)
    if (seen.insert(entry.manufacturerKey).second) names.push_back(entry.device.manufacturer);
  return names;
}

}  // namespace qz
