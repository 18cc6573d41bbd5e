#include "app/windows/hardware_choice.h"

#include "app/core/state/settings.h"
#include "common/text.h"
#include "devsel/qzutil.h"

namespace qz {
namespace {

constexpr std::size_t kTextSize = 100;  // of every answer of the selection library

}  // namespace

bool ChooseHardware(Settings& settings) {
  const auto wide = [](const std::string& text) { return ToUtf16(text); };
  QZ_ModelSetCode(wide(settings.model).c_str());
  QZ_ModelSetExtModule(wide(settings.extModule).c_str());
  QZ_ModelSetCommSettings(wide(settings.commPort).c_str(), wide(settings.commSettings).c_str());
  QZ_ModelSetCommDefaultSettings(wide(settings.defaultCom).c_str(),
                                 wide(settings.defaultLan).c_str(),
                                 wide(settings.defaultUsb).c_str());
  if (QZ_ModelOpenDlg(1) != 1) return false;

  char16_t first[kTextSize] = {}, second[kTextSize] = {};
  QZ_ModelGetCode(first);
  settings.model = ToUtf8(first);
  QZ_ModelGetExtModule(first);
  settings.extModule = ToUtf8(first);
  QZ_ModelGetCommSettings(first, second);
  settings.commPort = ToUtf8(first);
  settings.commSettings = ToUtf8(second);
  if (settings.commPort == "COM") settings.defaultCom = settings.commSettings;
  if (settings.commPort == "LAN") settings.defaultLan = settings.commSettings;
  if (settings.commPort == "USB") settings.defaultUsb = settings.commSettings;
  return true;
}

}  // namespace qz
