/* What a host in plain C does with a target driver: it loads the first device that the driver lists
 * and asks for its project lines. */
#include <driver_exports.h>

static int lines;

static int QZ_DRV_CALL Count(const char16_t* line) {
  lines += line[0] == u'#';
  return 1;
}

int main(void) {
  DeviceListRecord device;
  return !(QZ_DRV_GetDeviceList(0, device.manufacturer, device.deviceCode, device.reserved,
                                device.library, device.deviceType) == 1 &&
           QZ_DRV_LoadDevice(device.manufacturer, device.deviceCode, device.library) == 1 &&
           QZ_DRV_DEV_GetPrjSettingStrings(Count) == 1 && lines > 0);
}
