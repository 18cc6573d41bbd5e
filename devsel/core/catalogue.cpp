#include "devsel/core/catalogue.h"

#include <algorithm>
#include <optional>

#include "common/dynamic_library.h"
#include "common/files.h"
#include "common/text.h"
#include "devsel/core/cache_file.h"
#include "drivers/framework/driver_exports.h"

namespace qz {
namespace fs = std::filesystem;
namespace {

// Nothing when the file is no driver.
std::optional<std::vector<CatalogueDevice>> AskDriver(const fs::path& path) {
  const DynamicLibrary driver(path);
  const auto getDeviceList = driver.Find<decltype(QZ_DRV_GetDeviceList)>("QZ_DRV_GetDeviceList");
  if (!getDeviceList) return std::nullopt;
  std::vector<CatalogueDevice> devices;
  DeviceListRecord record{};
  for (int index = 0; getDeviceList(index, record.manufacturer, record.deviceCode, record.reserved,
                                    record.library, record.deviceType) != 0;
       ++index) {
    devices.push_back({ToUtf8(record.manufacturer), ToUtf8(record.deviceCode),
                       ToUtf8(record.library), ToUtf8(record.deviceType)});
  }
  return devices;
}

}  // namespace

DeviceCatalogue::DeviceCatalogue(fs::path driverFolder, fs::path userFolder)
    : driverFolder_(std::move(driverFolder)), userFolder_(std::move(userFolder)) {}

std::vector<fs::path> DeviceCatalogue::DriverFiles() const {
  std::vector<fs::path> files;
  std::error_code error;
  for (fs::directory_iterator entry(driverFolder_, error), end; !error && entry != end;
       entry.increment(error)) {
    const fs::path& path = entry->path();
    // Loading a library runs its code, so no other library of the folder is tried.
    if (StartsWithIgnoreCase(PathToUtf8(path.filename()), "tgt_") &&
        path.extension() == DynamicLibrary::Suffix())
      files.push_back(path);
  }
  std::sort(files.begin(), files.end());
  return files;
}

bool DeviceCatalogue::Load(const Progress& progress) {
  if (!devices_.empty()) return true;
  const std::vector<fs::path> drivers = DriverFiles();
  if (drivers.empty()) return false;

  std::vector<CacheSection> cache;
  for (const fs::path& folder : {driverFolder_, userFolder_}) {
    if (const auto contents = ReadFile(folder / kCacheFileName)) {
      auto sections = ParseCache(*contents);
      std::move(sections.begin(), sections.end(), std::back_inserter(cache));
    }
  }
  for (const fs::path& driver : drivers) {
    if (progress) progress(PathToUtf8(driver.filename()));
    const std::string name = PathToUtf8(driver.stem());
    std::optional<std::uint32_t> fingerprint;
    const auto section = std::find_if(cache.begin(), cache.end(), [&](const CacheSection& one) {
      if (!EqualsIgnoreCase(one.name, name)) return false;
      if (!fingerprint) fingerprint = ComputeDriverFingerprint(driver);
      return one.fingerprint == *fingerprint;
    });
    const auto devices =
        section != cache.end() ? std::optional(section->devices) : AskDriver(driver);
    if (devices) devices_.insert(devices_.end(), devices->begin(), devices->end());
  }
  return true;
}

DeviceCatalogue::Rebuilt DeviceCatalogue::RebuildCache(const Progress& progress) {
  std::string contents;
  for (const fs::path& driver : DriverFiles()) {
    if (progress) progress(PathToUtf8(driver.filename()));
    auto devices = AskDriver(driver);
    if (!devices) continue;
    const std::string name = devices->empty() ? std::string() : devices->front().library;
    contents += CacheSectionBytes({name, ComputeDriverFingerprint(driver), std::move(*devices)});
  }
  if (!WriteFile(driverFolder_ / kCacheFileName, contents)) {
    std::error_code ignored;
    fs::create_directories(userFolder_, ignored);
    if (!WriteFile(userFolder_ / kCacheFileName, contents)) return Rebuilt::NotWritten;
  }
  devices_.clear();
  return Load(progress) ? Rebuilt::Done : Rebuilt::NoDrivers;
}

}  // namespace qz
