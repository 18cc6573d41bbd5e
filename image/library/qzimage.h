/* The image file creator as a shared library. Texts are UTF-16; sizes count characters with the
 * terminating zero. Results are 1 for success and 0 for failure. One caller at a time.
 *
 * Dialogs need a QApplication in the calling program. Without one QZIMAGE_OpenDlg fails, and errors
 * aren't shown: QZIMAGE_GetLastErrorMessage tells them.
 */
#ifndef QZIMAGE_H
#define QZIMAGE_H

#ifndef __cplusplus
#include <uchar.h>
#endif

#ifdef __cplusplus
extern "C" {
#endif

#define QZIMAGE_API __attribute__((visibility("default")))

/* The dialog. `recipe` may be null or empty; after OK it holds the recipe of the image written. */
QZIMAGE_API int QZIMAGE_OpenDlg(char16_t* recipe, int size);
QZIMAGE_API int QZIMAGE_OpenDlg_V2(char16_t* recipe, int size, const char16_t* information);

/* Asked about each source file that is added, and about the output file before it is written. With
 * 0 the file isn't taken and the dialog stays; the caller has told why. */
typedef int (*QZIMAGE_FILECHECK)(void* context, const char16_t* path, int isOutput);
QZIMAGE_API int QZIMAGE_OpenDlg_V3(char16_t* recipe, int size, const char16_t* information,
                                   QZIMAGE_FILECHECK check, void* context);

/* The folder that the dialog offers first for the output file. */
QZIMAGE_API int QZIMAGE_SetDefaultImagePath(const char16_t* folder);

/* The output file that a recipe names. Always 1; the text is empty when an error comes first. */
QZIMAGE_API int QZIMAGE_GetImageFilename(const char16_t* recipe, char16_t* buffer, int size);

/* Runs a recipe without the dialog. */
QZIMAGE_API int QZIMAGE_CommandLineExecution(const char16_t* recipe);

/* The number of characters written, or -1 when the text had to be cut. */
QZIMAGE_API int QZIMAGE_GetLastErrorMessage(char16_t* buffer, int size);

#ifdef __cplusplus
}
#endif

#endif
