/*
 * A small driver library with two devices: it reports the one at the given index and returns 1, or
 * 0 past the end.
 */
#include <algorithm>
#include <iterator>

#include "common/text.h"

extern "C" __attribute__((visibility("default"))) int QZ_DRV_GetDeviceList(
    int index, char16_t* manufacturer, char16_t* deviceCode, char16_t* reserved, char16_t* library,
    char16_t* deviceType) {
  constexpr const char* kDevices[] = {"B-200", "A-100"};
  // Empties every text first, so those not filled below are valid too.
  for (char16_t* const text : {manufacturer, deviceCode, reserved, library, deviceType}) *text = 0;
  if (index >= std::ssize(kDevices)) return 0;
  qz::CopyToBuffer("Acme", manufacturer, 20);
  qz::CopyToBuffer(kDevices[index], deviceCode, 40);
  qz::CopyToBuffer("tgt_listed", library, 20);
  qz::CopyToBuffer("MCU", deviceType, 20);
  return 1;
}
