#include "drivers/framework/driver.h"

#include "common/text.h"

namespace qz::driver {

Driver::Driver(const DriverProfile& profile, std::function<DriverDefinition()> define,
               std::shared_ptr<const DeviceDatabase> database)
    : profile_(profile), define_(std::move(define)), database_(std::move(database)) {}

DriverSession& Driver::Session() {
  static const DriverDefinition kNoDevice{.groups = {}};
  if (!session_) session_ = DriverSession::Load(kNoDevice, Device(profile_, database_, ""));
  return *session_;
}

bool Driver::LoadDevice(const std::string& manufacturer, const std::string& deviceCode) {
  Device device(profile_, database_, manufacturer + "-" + deviceCode);
  const std::string code = database_->Read(device.Section(), "DeviceCode");
  if (!EqualsIgnoreCase(database_->Read(device.Section(), "Manufacturer"), manufacturer)) {
    lastError = manufacturer + ": Manufacturer not supported";
    return false;
  }
  if (!EqualsIgnoreCase(code, deviceCode)) {
    lastError = deviceCode + ": Device not supported";
    return false;
  }
  if (!definition_) definition_ = std::make_unique<const DriverDefinition>(define_());
  device.Set("DeviceCode", code);
  auto loaded = DriverSession::Load(*definition_, std::move(device));
  if (!loaded) {
    lastError = deviceCode + ": Device not initialized";
    return false;
  }
  session_ = std::move(loaded);
  return true;
}

std::optional<ListedDevice> Driver::DeviceAt(int index) {
  const std::string section = database_->Read("DEVICE_LIST_A", "dev" + std::to_string(index));
  if (section.empty()) return std::nullopt;
  return ListedDevice{database_->Read(section, "Manufacturer"),
                      database_->Read(section, "DeviceCode"), database_->Read("GENERAL", "LIBRARY"),
                      database_->Read("GENERAL", "DEVICE_TYPE")};
}

}  // namespace qz::driver
