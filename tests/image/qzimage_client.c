/* What another program in plain C does with qzimage, without windows. */
#include <qzimage.h>
#include <stdio.h>
#include <string.h>

/* Prints only on failure and hands the result on, so that main can collect the checks. */
static int Check(int passed, const char* what) {
  if (!passed) printf("Failed: %s\n", what);
  return passed;
}

int main(void) {
  static const char16_t kName[] = u"a.bin", kError[] = u"No Items Added";
  char16_t text[100];
  /* Comparing sizeof kName bytes includes the terminating zero. */
  int passed = Check(QZIMAGE_GetImageFilename(u"-generate -fileout a.bin", text, 100) == 1 &&
                         memcmp(text, kName, sizeof kName) == 0,
                     "file name");
  passed &= Check(QZIMAGE_CommandLineExecution(u"-generate -fileout a.bin") == 0, "failing recipe");
  /* Has to follow the failing recipe, whose error it reads; 14 counts the characters without the
     zero. */
  passed &= Check(
      QZIMAGE_GetLastErrorMessage(text, 100) == 14 && memcmp(text, kError, sizeof kError) == 0,
      "its error");
  passed &= Check(QZIMAGE_OpenDlg(text, 100) == 0, "no dialog without a QApplication");
  return !passed;
}
