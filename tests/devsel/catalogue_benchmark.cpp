// catalogue_benchmark: how long the device selection keeps its user waiting, with 17,000 devices of
// 140 drivers. Run it in a release build, without a screen: QT_QPA_PLATFORM=offscreen.
#include <QApplication>
#include <QLineEdit>
#include <QTemporaryDir>
#include <algorithm>
#include <chrono>
#include <cstdio>

#include "common/files.h"
#include "common/format.h"
#include "devsel/core/cache_file.h"
#include "devsel/windows/device_dialog.h"

namespace {

// The numbers do not divide evenly: a driver gets 121 or 122 devices.
constexpr int kDrivers = 140, kDevices = 17000;
constexpr std::size_t kDriverSize = 512 * 1024;

// Runs the work once and returns the time it took, by a clock that does not jump when the system
// time is set.
template <typename Work>
double Milliseconds(Work work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start)
      .count();
}

// Files in place of the drivers, and a cache file that lists devices for each of them.
void MakeDrivers(const std::filesystem::path& folder) {
  std::string cache;
  int device = 0;
  for (int driver = 0; driver < kDrivers; ++driver) {
    const std::string name = qz::Format("tgt_%d", driver);
    const std::filesystem::path file = folder / (name + ".so");
    // Each file is filled with its driver's number, so no two have the same contents.
    qz::WriteFile(file, std::string(kDriverSize, static_cast<char>(driver)));
    // The fingerprint has to be taken after the file is written, or the section would not match
    // its driver.
    qz::CacheSection section{name, qz::ComputeDriverFingerprint(file), {}};
    // The device number runs on from driver to driver. Each bound is worked out from the total, so
    // rounding loses none: the first ends at 121, the second at 242, the last at exactly 17000.
    for (; device < kDevices * (driver + 1) / kDrivers; ++device)
      section.devices.push_back({qz::Format("Maker%d", device % 59),
                                 qz::Format("STM32F%dVGT%d", 100 + device % 900, device), name,
                                 "MCU"});
    cache += CacheSectionBytes(section);
  }
  qz::WriteFile(folder / qz::kCacheFileName, cache);
}

}  // namespace

int main(int argc, char** argv) {
  QApplication application(argc, argv);
  const QTemporaryDir temporary;
  const std::filesystem::path folder = qz::PathFromUtf8(temporary.path().toStdString());
  MakeDrivers(folder);

  qz::DeviceCatalogue catalogue(folder, folder);
  const double loading = Milliseconds([&] { catalogue.Load({}); });
  std::printf("load %zu devices from the cache: %.1f ms\n", catalogue.Devices().size(), loading);

  qz::ChosenDevice device;
  std::unique_ptr<qz::CDevSelDlg> dialog;
  // Handling the waiting events is part of the measured time, so drawing the window counts as well
  // as building it.
  const double opening = Milliseconds([&] {
    dialog = std::make_unique<qz::CDevSelDlg>(catalogue, device);
    dialog->show();
    QApplication::processEvents();
  });
  std::printf("open the device selection: %.1f ms\n", opening);

  // Must be the object name that the dialog gives its filter field.
  auto* const filter = dialog->findChild<QLineEdit*>("deviceFilter");
  double slowest = 0;
  // A device code typed to its end, a digit that many codes contain, and a text that none
  // contains.
  for (const QString text : {"stm32f407vgt", "9", "zz"}) {
    // Starts with the empty text, so going back to the full list is measured too.
    for (int length = 0; length <= text.size(); ++length) {
      slowest = std::max(slowest, Milliseconds([&] {
                           filter->setText(text.left(length));
                           QApplication::processEvents();
                         }));
    }
  }
  std::printf("filter and show the list, slowest keystroke: %.1f ms\n", slowest);
  // The driver files are no libraries, so devices can come from the cache alone. A wrong count
  // means that the cache was not accepted and the times say nothing.
  return catalogue.Devices().size() == kDevices ? 0 : 1;
}
