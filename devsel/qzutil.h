/* The programmer models and the devices of all target drivers, with the dialogs to choose them.
 * Texts are zero-terminated UTF-16; a null input text counts as empty; every output buffer holds at
 * least kSelectionTextSize characters. Results are 1 for success and 0 for failure.
 *
 * Dialogs need a QApplication in the calling program. Without one they answer 0.
 */
#ifndef QZUTIL_H
#define QZUTIL_H

#ifndef __cplusplus
#include <uchar.h>
#endif

#ifdef __cplusplus
extern "C" {
#endif

#define QZUTIL_API __attribute__((visibility("default")))

enum { kSelectionTextSize = 100 };

/* Product line: 0 own line, 1 second line, any other code the partner line. */
QZUTIL_API int QZ_SetInternalOEMCode(int code);

/* Device selection: set the present device, open the dialog, and after an answer of 1 get the
 * chosen one and the name of its target driver. */
QZUTIL_API int QZ_DevListSetDevice(const char16_t* manufacturer, const char16_t* deviceCode);
QZUTIL_API int QZ_DevListOpenDlg(void);
QZUTIL_API int QZ_DevListGetDevice(char16_t* manufacturer, char16_t* deviceCode);
QZUTIL_API int QZ_DevListGetDriver(char16_t* driver);
/* Always empty texts. */
QZUTIL_API int QZ_DevListGetDeviceSecondary(char16_t* device);
QZUTIL_API int QZ_DevListGetDeviceSocketAdapter(char16_t* socketAdapter);

/* Programmer model: set what is known, open the dialog, and after an answer of 1 get the choice. */
QZUTIL_API int QZ_ModelSetCode(const char16_t* modelCode);
QZUTIL_API int QZ_ModelGetCode(char16_t* modelCode);
QZUTIL_API int QZ_ModelSetExtModule(const char16_t* moduleCode);
QZUTIL_API int QZ_ModelGetExtModule(char16_t* moduleCode);
/* Channel "COM", "LAN" or "USB" with its settings, such as "COM3,115200" or "192.168.1.10:2101". */
QZUTIL_API int QZ_ModelSetCommSettings(const char16_t* channel, const char16_t* settings);
QZUTIL_API int QZ_ModelGetCommSettings(char16_t* channel, char16_t* settings);
/* What the dialog offers for the channels that the settings above don't describe. */
QZUTIL_API int QZ_ModelSetCommDefaultSettings(const char16_t* com, const char16_t* lan,
                                              const char16_t* usb);
QZUTIL_API int QZ_ModelOpenDlg(int unused);

#ifdef __cplusplus
}
#endif

#endif
