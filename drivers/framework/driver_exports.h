/* The interface between a target driver and the programs that load it. A host finds each function
 * by its name: library.Find<decltype(QZ_DRV_LoadDevice)>("QZ_DRV_LoadDevice").
 *
 * Texts are UTF-16 and zero-terminated; output texts go into buffers of the caller. An export that
 * is told no size writes at most kDriverTextSize characters, notes kDriverNotesSize and answers of
 * QZ_DRV_PROG_CMD_GetDeviceInfo kDriverAnswerSize, each with its terminating zero. Results are 1
 * for success and 0 for failure, with the reason in QZ_DRV_GetLastErrorMessage. A driver has one
 * state and serves one thread.
 */
#ifndef QZ_DRIVER_EXPORTS_H
#define QZ_DRIVER_EXPORTS_H

#ifndef __cplusplus
#include <uchar.h>
#endif

#if defined(_WIN32)
#define QZ_DRV_CALL __stdcall
#else
#define QZ_DRV_CALL
#endif

#ifdef __cplusplus
extern "C" {
#endif

enum { kDriverTextSize = 500, kDriverNotesSize = 1000, kDriverAnswerSize = 1000 };

/* Takes one project line without its line end; nonzero: go on, 0: stop. */
typedef int(QZ_DRV_CALL* ProjectLineCallback)(const char16_t* line);

/* One device as the selection library keeps it; the fields are the buffers that
 * QZ_DRV_GetDeviceList fills. */
typedef struct DeviceListRecord {
  char16_t manufacturer[20];
  char16_t reserved[30]; /* always empty */
  char16_t deviceCode[40];
  char16_t library[20];
  char16_t deviceType[20];
} DeviceListRecord;

/* Answers the number of characters copied, or -1 when the text had to be cut. */
int QZ_DRV_CALL QZ_DRV_GetLastErrorMessage(char16_t* out, int size);
int QZ_DRV_CALL QZ_DRV_LoadDevice(const char16_t* manufacturer, const char16_t* deviceCode,
                                  const char16_t* library);
int QZ_DRV_CALL QZ_DRV_CloseDevice(void);
/* Needs no loaded device. 0 after the last device. */
int QZ_DRV_CALL QZ_DRV_GetDeviceList(int index, char16_t* manufacturer, char16_t* deviceCode,
                                     char16_t* reserved, char16_t* library, char16_t* deviceType);

int QZ_DRV_CALL QZ_DRV_DEV_GetPrjSettingStrings(ProjectLineCallback emit);
int QZ_DRV_CALL QZ_DRV_DEV_GetMemoryInfo(char16_t* out, int size); /* optional */

int QZ_DRV_CALL QZ_DRV_CONF_GetGroupName(int index, char16_t* out);
int QZ_DRV_CALL QZ_DRV_CONF_GetGroupNotes(const char16_t* group, char16_t* out);
int QZ_DRV_CALL QZ_DRV_CONF_GetGroupValueList(const char16_t* group, int index, char16_t* out);
int QZ_DRV_CALL QZ_DRV_CONF_SetValue(const char16_t* confName, const char16_t* value);
int QZ_DRV_CALL QZ_DRV_CONF_GetValue(const char16_t* confName, char16_t* out);
int QZ_DRV_CALL QZ_DRV_CONF_GetCaption(const char16_t* confName, char16_t* out);
int QZ_DRV_CALL QZ_DRV_CONF_GetNotes(const char16_t* confName, char16_t* out);
int QZ_DRV_CALL QZ_DRV_CONF_GetControlType(const char16_t* confName, int* controlType);
int QZ_DRV_CALL QZ_DRV_CONF_GetControlList(const char16_t* confName, int index, char16_t* out,
                                           int* freeText);

int QZ_DRV_CALL QZ_DRV_PROG_CMD_GetCmdListFromOpGroup(const char16_t* opGroup, int index,
                                                      char16_t* out);
int QZ_DRV_CALL QZ_DRV_PROG_CMD_GetCmdListFromMemGroup(const char16_t* memGroup, int index,
                                                       char16_t* out);
int QZ_DRV_CALL QZ_DRV_PROG_CMD_SetCheck(const char16_t* cmdName, int checked);
int QZ_DRV_CALL QZ_DRV_PROG_CMD_GetCheck(const char16_t* cmdName, int* checked);
int QZ_DRV_CALL QZ_DRV_PROG_CMD_GetCaption(const char16_t* cmdName, char16_t* out);
int QZ_DRV_CALL QZ_DRV_PROG_CMD_GetPrjCommandStrings(ProjectLineCallback emit);
int QZ_DRV_CALL QZ_DRV_PROG_CMD_GetDeviceInfo(const char16_t* query, const char16_t* argument,
                                              char16_t* out); /* optional */

int QZ_DRV_CALL QZ_DRV_CNT_GetSignal(const char16_t* signal, char16_t* name, char16_t* description);
int QZ_DRV_CALL QZ_DRV_CNT_GetLayout(int* layout);     /* optional; without it: 0 */
int QZ_DRV_CALL QZ_DRV_CNT_GetMaxSites(int* maxSites); /* optional; without it: 8 */

#ifdef __cplusplus
}
#endif

#endif
