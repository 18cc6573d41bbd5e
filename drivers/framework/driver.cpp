#include "drivers/framework/driver.h"

#include <stdexcept>

#include "common/text.h"

namespace qz::driver {

Driver::Driver(const DriverProfile& profile, std::function<DriverDefinition()> define,
               std::string_view database)
    : profile_(profile), define_(std::move(define)), text_(database) {}

const std::shared_ptr<const DeviceDatabase>& Driver::Database() {
  if (!database_) database_ = std::make_shared<DeviceDatabase>(text_, profile_.reader);
  return database_;
}

DriverSession& Driver::Session() {
  static const DriverDefinition kNoDevice{
      .groups = {}, .requirements = {.build = [](const Device&) { return std::string(); }}};
  if (!session_) session_ = DriverSession::Load(kNoDevice, Device(profile_, Database(), ""));
  return *session_;
}

bool Driver::LoadDevice(const std::string& manufacturer, const std::string& deviceCode) {
  Device device(profile_, Database(), manufacturer + "-" + deviceCode);
  const std::string code = Database()->Read(device.Section(), "DeviceCode");
  if (!EqualsIgnoreCase(Database()->Read(device.Section(), "Manufacturer"), manufacturer)) {
    lastError = manufacturer + ": Manufacturer not supported";
    return false;
  }
  if (!EqualsIgnoreCase(code, deviceCode)) {
    lastError = deviceCode + ": Device not supported";
    return false;
  }
  if (!definition_) {
    auto definition = std::make_unique<DriverDefinition>(define_());
    if (profile_.signals == SignalsByRule && !definition->signals.IsGiven()) {
      throw std::logic_error("the driver's definition needs a rule for its signals");
    }
    definition_ = std::move(definition);
  }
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
  const DeviceDatabase& database = *Database();
  const std::string section = database.Read("DEVICE_LIST_A", "dev" + std::to_string(index));
  if (section.empty()) return std::nullopt;
  return ListedDevice{database.Read(section, "Manufacturer"), database.Read(section, "DeviceCode"),
                      database.Read("GENERAL", "LIBRARY"), database.Read("GENERAL", "DEVICE_TYPE")};
}

}  // namespace qz::driver
