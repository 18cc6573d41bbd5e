// The list of every device of every target driver.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <vector>

namespace qz {

struct CatalogueDevice {
  std::string manufacturer, deviceCode, library, deviceType;
  bool operator==(const CatalogueDevice&) const = default;
};

class DeviceCatalogue {
 public:
  // Called with the file name before each driver, so that a window can show it.
  using Progress = std::function<void(const std::string& fileName)>;

  // `driverFolder` holds the target drivers and, where it can be written to, their cache file;
  // otherwise the cache file stands in `userFolder`.
  DeviceCatalogue(std::filesystem::path driverFolder, std::filesystem::path userFolder);

  // Takes each driver's devices from the cache file, or from the driver itself when it has no
  // section there or is another build than that section's. Does nothing once devices are loaded.
  // False when the folder holds no driver.
  bool Load(const Progress& progress);

  // Writes the cache file anew from all drivers, then loads from it. When the file can't be
  // written, the old one and the loaded devices stay.
  enum class Rebuilt { Done, NoDrivers, NotWritten };
  Rebuilt RebuildCache(const Progress& progress);

  const std::vector<CatalogueDevice>& Devices() const { return devices_; }

 private:
  std::vector<std::filesystem::path> DriverFiles() const;

  std::filesystem::path driverFolder_, userFolder_;
  std::vector<CatalogueDevice> devices_;
};

}  // namespace qz
