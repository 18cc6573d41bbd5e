/* What another program in plain C does with qzutil, without windows. */
#include <qzutil.h>
#include <string.h>

int main(void) {
  static const char16_t kSettings[] = u"192.168.1.20:2101";
  char16_t channel[kSelectionTextSize], settings[kSelectionTextSize];
  return !(QZ_ModelSetCommSettings(u"LAN", kSettings) == 1 &&
           QZ_ModelGetCommSettings(channel, settings) == 1 &&
           memcmp(settings, kSettings, sizeof kSettings) == 0 && QZ_ModelOpenDlg(1) == 0 &&
           QZ_DevListOpenDlg() == 0); /* there is no QApplication */
}
