#pragma once

#include <QDialog>
#include <memory>
#include <string>

#include "devsel/core/device_list.h"

namespace Ui {
class DeviceDialog;
}

namespace qz {

struct ChosenDevice {
  std::string manufacturer, deviceCode, driver;
};

// Device selection: the whole catalogue, narrowed by manufacturer and by a piece of the device
// code.
class CDevSelDlg : public QDialog {
  Q_OBJECT

 public:
  // `device` is the present choice and, with every selected row, becomes the new one.
  CDevSelDlg(DeviceCatalogue& catalogue, ChosenDevice& device, QWidget* parent = nullptr);
  ~CDevSelDlg() override;

  void accept() override;
  bool eventFilter(QObject* object, QEvent* event) override;

 private:
  class Model;

  void ShowCatalogue();
  void RefilterDeviceList();
  void SelectDevice();
  void UpdateDeviceSelection();
  void RebuildDeviceCache();

  DeviceCatalogue& catalogue_;
  ChosenDevice& device_;
  DeviceList list_;
  std::unique_ptr<::Ui::DeviceDialog> ui_;
  Model* model_;
};

}  // namespace qz
