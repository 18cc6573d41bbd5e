/*
 * Offers the two selection dialogs through plain C calls. The setters turn UTF-16 texts into UTF-8
 * and store them in the globals below, the dialogs work on these same globals by reference, and
 * the getters copy them out again. The state lasts between calls, so a caller sets, opens and then
 * gets.
 */
#include <QApplication>
#include <QStandardPaths>

#include "common/dynamic_library.h"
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

// Runs the body of an export: nothing that is thrown may cross the library's border.
template <typename Body>
int Guarded(const Body& body) {
  try {
    return body();
  } catch (...) {
    // A caller can't tell this 0 from that of a cancelled dialog.
    return 0;
  }
}

int Give(const std::string& text, char16_t* buffer) {
  return Guarded([&] {
    CopyToBuffer(text, buffer, kSelectionTextSize);
    return 1;
  });
}

int Take(std::initializer_list<std::pair<std::string*, const char16_t*>> texts) {
  return Guarded([&] {
    for (const auto& [target, text] : texts) *target = ToUtf8(text);
    return 1;
  });
}

// The drivers stand beside this library, whichever program uses it.
DeviceCatalogue& Catalogue() {
  // Built at the first call and kept, so later dialogs share one catalogue. That first call comes
  // from inside Guarded: if the construction throws, the export answers 0 and the next call tries
  // again.
  static DeviceCatalogue catalogue(
      DynamicLibrary::FileOf([] {}).parent_path(),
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
  // The driver from an earlier choice stays. The dialog prefers a row with that driver and
  // otherwise takes one that matches in manufacturer and code.
  return Take({{&theDevice.manufacturer, manufacturer}, {&theDevice.deviceCode, deviceCode}});
}

int QZ_DevListOpenDlg() {
  // Tested before any widget is made: Qt aborts the program for a widget without QApplication, and
  // Guarded can't catch that.
  if (!qApp) return 0;
  return Guarded([] {
    // The dialog writes each selected row into theDevice at once, even if it is cancelled later.
    // The getters therefore give a confirmed choice only after an answer of 1.
    CDevSelDlg dialog(Catalogue(), theDevice, QApplication::activeWindow());
    return dialog.exec() == QDialog::Accepted ? 1 : 0;
  });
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
  return Take({{&theModel.model, modelCode}});
}

int QZ_ModelGetCode(char16_t* modelCode) {
  return Give(theModel.model, modelCode);
}

int QZ_ModelSetExtModule(const char16_t* moduleCode) {
  return Take({{&theModel.module, moduleCode}});
}

int QZ_ModelGetExtModule(char16_t* moduleCode) {
  return Give(theModel.module, moduleCode);
}

int QZ_ModelSetCommSettings(const char16_t* channel, const char16_t* settings) {
  return Take({{&theModel.channel, channel}, {&theModel.settings, settings}});
}

int QZ_ModelGetCommSettings(char16_t* channel, char16_t* settings) {
  Give(theModel.channel, channel);
  return Give(theModel.settings, settings);
}

int QZ_ModelSetCommDefaultSettings(const char16_t* com, const char16_t* lan, const char16_t* usb) {
  return Take(
      {{&theModel.comDefault, com}, {&theModel.lanDefault, lan}, {&theModel.usbDefault, usb}});
}

int QZ_ModelOpenDlg(int) {
  if (!qApp) return 0;
  return Guarded([] {
    // The line is looked up at each opening, so a new product line code counts from the next
    // dialog on.
    CModelSelDlg dialog(FindProductLine(theProductLine), theModel, QApplication::activeWindow());
    return dialog.exec() == QDialog::Accepted ? 1 : 0;
  });
}
