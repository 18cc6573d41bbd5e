// driver_benchmark <driver library>: how long a host waits for a driver.
#include <chrono>
#include <cstdio>
#include <string>

#include "common/dynamic_library.h"
#include "common/files.h"
#include "common/format.h"
#include "drivers/framework/driver.h"
#include "drivers/framework/driver_exports.h"

namespace {

// Milliseconds that the work takes, as the mean of some rounds.
template <typename Work>
double Time(Work work) {
  constexpr int kRounds = 20;
  const auto start = std::chrono::steady_clock::now();
  for (int i = 0; i < kRounds; ++i) work();
  const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
  return time.count() / kRounds;
}

int ListDevices(const char* path) {
  const qz::DynamicLibrary library(qz::PathFromUtf8(path));
  const auto list = library.Find<decltype(QZ_DRV_GetDeviceList)>("QZ_DRV_GetDeviceList");
  if (list == nullptr) return 0;
  DeviceListRecord device;
  int count = 0;
  while (list(count, device.manufacturer, device.deviceCode, device.reserved, device.library,
              device.deviceType)) {
    ++count;
  }
  return count;
}

// A database of 2,000 devices, 100 keys each.
std::string LargeDatabase() {
  std::string text;
  for (int device = 0; device < 2000; ++device) {
    text += qz::Format("[QZ-%d]\r\nManufacturer=QZ\r\nDeviceCode=%d\r\n", device, device);
    for (int key = 0; key < 100; ++key) text += qz::Format("Some_Longer_Key_%d=h12345678\r\n", key);
  }
  return text;
}

qz::driver::DriverDefinition ReadAllKeys() {
  qz::driver::DriverDefinition driver;
  driver.keys = {{'L', {"Some_Longer_Key_%d"}, {}, 100}};
  return driver;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 2) {
    std::fputs("driver_benchmark <driver library>\n", stderr);
    return 2;
  }
  int devices = 0;
  const double listing = Time([&] { devices = ListDevices(arguments[1]); });
  std::printf("load the library and list %d devices: %.2f ms\n", devices, listing);

  const std::string database = LargeDatabase();
  const auto& profile = qz::driver::Profiles().front();
  bool loaded = false;
  const double loading = Time([&] {
    loaded =
        qz::driver::Driver(profile, ReadAllKeys,
                           std::make_shared<qz::driver::DeviceDatabase>(database, profile.reader))
            .LoadDevice("QZ", "1999");
  });
  std::printf("load the last of 2000 devices: %.2f ms\n", loading);
  return devices > 0 && loaded ? 0 : 1;
}
