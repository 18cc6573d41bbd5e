#include <QApplication>
#include <QStandardPaths>

#include "common/files.h"
#include "common/text.h"
#include "devsel/qzutil.h"
#include "devsel/windows/device_dialog.h"
#include "devsel/windows/model_dialog.h"

namespace {

using namespace qz;

int theProductLine = 0;
ChosenDevice theDevice;
ChosenModel theModel;

int Give(const std::string& text, char16_t* buffer) {
  CopyToBuffer(text, buffer, kSelectionTextSize);
  return 1;
}

DeviceCatalogue& Catalogue() {
  static DeviceCatalogue catalogue(
      PathFromUtf8(QCoreApplication::applicationDirPath().toStdString()),
      PathFromUtf8(
          QStandardPaths::writableLocation(QStandardPaths::GenericCacheLocation).toStdString()) /
          "qzutil");
  return catalogue;
}

}  // namespace

int QZ_SetInternalOEMCode(int code) {
  theProductLine = code;
  return 1;
}

int QZ_DevListSetDevice(const char16_t* manufacturer, const char16_t* deviceCode) {
  theDevice.manufacturer = ToUtf8(manufacturer);
  theDevice.deviceCode = ToUtf8(deviceCode);
  return 1;
}

int QZ_DevListOpenDlg() {
  if (!qApp) return 0;
  CDevSelDlg dialog(Catalogue(), theDevice, QApplication::activeWindow());
  return dialog.exec() == QDialog::Accepted;
}

int QZ_DevListGetDevice(char16_t* manufacturer, char16_t* deviceCode) {
  Give(theDevice.manufacturer, manufacturer);
  return Give(theDevice.deviceCode, deviceCode);
}

int QZ_DevListGetDriver(char16_t* driver) {
  return Give(theDevice.driver, driver);
}
int QZ_DevListGetDeviceSecondary(char16_t* device) {
  return Give("", device);
}
int QZ_DevListGetDeviceSocketAdapter(char16_t* socketAdapter) {
  return Give("", socketAdapter);
}

int QZ_ModelSetCode(const char16_t* modelCode) {
  theModel.model = ToUtf8(modelCode);
  return 1;
}

int QZ_ModelGetCode(char16_t* modelCode) {
  return Give(theModel.model, modelCode);
}

int QZ_ModelSetExtModule(const char16_t* moduleCode) {
  theModel.module = ToUtf8(moduleCode);
  return 1;
}

int QZ_ModelGetExtModule(char16_t* moduleCode) {
  return Give(theModel.module, moduleCode);
}

int QZ_ModelSetCommSettings(const char16_t* channel, const char16_t* settings) {
  theModel.channel = ToUtf8(channel);
  theModel.settings = ToUtf8(settings);
  return 1;
}

int QZ_ModelGetCommSettings(char16_t* channel, char16_t* settings) {
  Give(theModel.channel, channel);
  return Give(theModel.settings, settings);
}

int QZ_ModelSetCommDefaultSettings(const char16_t* com, const char16_t* lan, const char16_t* usb) {
  theModel.comDefault = ToUtf8(com);
  theModel.lanDefault = ToUtf8(lan);
  theModel.usbDefault = ToUtf8(usb);
  return 1;
}

int QZ_ModelOpenDlg(int) {
  if (!qApp) return 0;
  CModelSelDlg dialog(FindProductLine(theProductLine), theModel, QApplication::activeWindow());
  return dialog.exec() == QDialog::Accepted;
}
