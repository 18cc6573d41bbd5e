/*
 * Loads the hardware of the settings into the devsel selection, runs its dialog, and copies the
 * choice back as UTF-8. The setters must run before the dialog opens, and the getters after it.
 */
#include "app/windows/hardware_choice.h"

#include "app/core/state/settings.h"
#include "common/text.h"
#include "devsel/qzutil.h"

namespace qz {

bool ChooseHardware(Settings& settings) {
  QZ_ModelSetCode(ToUtf16(settings.model).c_str());
  QZ_ModelSetExtModule(ToUtf16(settings.extModule).c_str());
  QZ_ModelSetCommSettings(ToUtf16(settings.commPort).c_str(),
                          ToUtf16(settings.commSettings).c_str());
  QZ_ModelSetCommDefaultSettings(ToUtf16(settings.defaultCom).c_str(),
                                 ToUtf16(settings.defaultLan).c_str(),
                                 ToUtf16(settings.defaultUsb).c_str());
  // Leaving here, before the first write to the settings, keeps them unchanged.
  if (QZ_ModelOpenDlg(1) != 1) return false;

  char16_t first[kSelectionTextSize] = {}, second[kSelectionTextSize] = {};
  QZ_ModelGetCode(first);
  settings.model = ToUtf8(first);
  QZ_ModelGetExtModule(first);
  settings.extModule = ToUtf8(first);
  QZ_ModelGetCommSettings(first, second);
  settings.commPort = ToUtf8(first);
  settings.commSettings = ToUtf8(second);
  // The chosen link's settings also become the default of its kind: "LAN" changes defaultLan and
  // leaves the other two.
  if (settings.commPort == "COM") settings.defaultCom = settings.commSettings;
  if (settings.commPort == "LAN") settings.defaultLan = settings.commSettings;
  if (settings.commPort == "USB") settings.defaultUsb = settings.commSettings;
  return true;
}

}  // namespace qz
