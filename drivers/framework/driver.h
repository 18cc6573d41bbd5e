// A driver library as a whole: its device database and, once one was loaded, its device.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>

#include "drivers/framework/driver_session.h"

namespace qz::driver {

struct ListedDevice {
  std::string manufacturer, deviceCode, library, deviceType;
};

class Driver {
 public:
  Driver(const DriverProfile& profile, std::function<DriverDefinition()> define,
         std::shared_ptr<const DeviceDatabase> database);

  // The loaded device; until there is one, a device without controls and commands.
  DriverSession& Session();
  const DriverProfile& Profile() const { return profile_; }

  // A failed load leaves the device that was loaded before.
  bool LoadDevice(const std::string& manufacturer, const std::string& deviceCode);
  // Nothing past the end of the list.
  std::optional<ListedDevice> DeviceAt(int index);

  // The reason of the last failure; a success doesn't clear it.
  std::string lastError;

 private:
  const DriverProfile& profile_;
  std::function<DriverDefinition()> define_;
  std::shared_ptr<const DeviceDatabase> database_;
  std::unique_ptr<const DriverDefinition> definition_;
  std::optional<DriverSession> session_;
};

}  // namespace qz::driver
