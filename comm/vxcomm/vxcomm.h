/* vxcomm: drives a programmer over a serial port or the LAN.
 *
 * Functions ending in W take UTF-16 texts, those ending in A 8-bit texts: local paths as the
 * system has them, in UTF-8; commands, answers and paths on the programmer in Windows-1252.
 *
 * All block until they are done or have failed. Results: 0 for success, otherwise an error code
 * from 1 to 27, whose text VX_GetLastErrorMessage gives. Use one handle in one thread at a time.
 *
 * Sizes of text buffers are in characters, with the terminating zero. Where no answer is wanted,
 * its buffer may be null. Time-outs are in milliseconds; -1 means none.
 *
 * After a time-out or a broken transfer, and on a serial port that was just opened, a call that
 * sends a command first sees to it that no older answer can follow. When the programmer is too busy
 * for that, the call fails and the command isn't sent.
 */
#ifndef VXCOMM_H
#define VXCOMM_H

#include <stdint.h>
#ifndef __cplusplus
#include <uchar.h>
#endif

#ifdef __cplusplus
extern "C" {
#endif

#define VX_API __attribute__((visibility("default")))

typedef struct VX_Link* VX_HANDLE;

/* Both counts are scaled down alike where they would not fit. Closing the handle in it cancels the
 * transfer, which then fails. */
typedef void (*VX_ProgressCallback)(int totalBytes, int bytesDone);
/* Called with 0 before each line of an answer is read. */
typedef void (*VX_WaitCallback)(int zero);

/* The text of the last failure, of whatever handle. Answers 80 when it had to be cut, else 0. */
VX_API int VX_GetLastErrorMessageW(char16_t* text, int size);
VX_API int VX_GetLastErrorMessageA(char* text, int size);

/* Channel "COM" with settings such as "COM3,115200" (or a device, "/dev/ttyUSB0,115200"), or
 * channel "LAN" with settings such as "192.168.1.20:2101". Answers null after a failure. */
VX_API VX_HANDLE VX_OpenCommPortW(const char16_t* channel, const char16_t* settings);
VX_API VX_HANDLE VX_OpenCommPortA(const char* channel, const char* settings);
VX_API int VX_CloseCommPortW(VX_HANDLE handle);
VX_API int VX_CloseCommPortA(VX_HANDLE handle);

/* Sends a command line without reading its answer. Here and below, line ends behind a command are
 * dropped; one within it fails the call, and nothing is sent. */
VX_API int VX_SendFrameW(VX_HANDLE handle, const char16_t* line);
VX_API int VX_SendFrameA(VX_HANDLE handle, const char* line);

/* Reads one answer. Its last character tells: '>' done, '!' failed, '*' more answers follow. When
 * the time is up, the next call goes on with what came. */
VX_API int VX_GetFrameW(VX_HANDLE handle, char16_t* answer, int size, int timeout);
VX_API int VX_GetFrameA(VX_HANDLE handle, char* answer, int size, int timeout);

/* Sends a command and reads answers until one is final or the time is up; each replaces the one
 * before. `status` gets the last one's final character, '>' or '!', which `answer` then lacks, or
 * 0 when more answers follow.
 *
 * Each answer must come within 10 seconds, also when `timeout` is -1. For a command that may be
 * silent for longer, use VX_SendFrame and VX_GetFrame. */
VX_API int VX_ExeCommandW(VX_HANDLE handle, const char16_t* command, char16_t* answer, int size,
                          int timeout, int* status);
VX_API int VX_ExeCommandA(VX_HANDLE handle, const char* command, char* answer, int size,
                          int timeout, int* status);
VX_API int VX_ExeCommand_CBW(VX_HANDLE handle, const char16_t* command, char16_t* answer, int size,
                             int timeout, int* status, VX_WaitCallback wait);
VX_API int VX_ExeCommand_CBA(VX_HANDLE handle, const char* command, char* answer, int size,
                             int timeout, int* status, VX_WaitCallback wait);

/* Transfers with the protocol "ymodem", the only one. Paths on the programmer are written with "\"
 * and hold no blank. A file that the other side has already is transferred only when `force` is not
 * 0. Before it is sent, the programmer may take long to compare all of it. `progress` may be null.
 */
VX_API int VX_SendFileW(VX_HANDLE handle, const char16_t* protocol, const char16_t* localFile,
                        const char16_t* programmerFolder, int force, VX_ProgressCallback progress);
VX_API int VX_SendFileA(VX_HANDLE handle, const char* protocol, const char* localFile,
                        const char* programmerFolder, int force, VX_ProgressCallback progress);
VX_API int VX_SendBufferW(VX_HANDLE handle, const char16_t* protocol, const void* buffer,
                          uint32_t size, const char16_t* programmerFile,
                          VX_ProgressCallback progress);
VX_API int VX_SendBufferA(VX_HANDLE handle, const char* protocol, const void* buffer, uint32_t size,
                          const char* programmerFile, VX_ProgressCallback progress);
VX_API int VX_ReceiveFileW(VX_HANDLE handle, const char16_t* protocol,
                           const char16_t* programmerFile, const char16_t* localFolder, int force,
                           VX_ProgressCallback progress);
VX_API int VX_ReceiveFileA(VX_HANDLE handle, const char* protocol, const char* programmerFile,
                           const char* localFolder, int force, VX_ProgressCallback progress);

#ifdef __cplusplus
}
#endif

#endif
