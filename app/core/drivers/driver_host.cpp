#include "app/core/drivers/driver_host.h"

#include <array>

#include "common/files.h"
#include "common/text.h"
#include "drivers/framework/driver_exports.h"

// The export's address in the loaded driver, or a null pointer.
#define QZ_EXPORT(name) library_.Find<decltype(name)>(#name)

namespace qz {

namespace {

// Longer than any answer of a driver, so that none is cut here.
constexpr int kBufferSize = 10000;

class Buffer {
 public:
  char16_t* Data() { return text_.data(); }
  std::string Text() {
    text_.back() = 0;
    return ToUtf8(text_.data());
  }

 private:
  std::array<char16_t, kBufferSize> text_{};
};

// Calls an export whose last argument is its output text.
template <typename Function, typename... Arguments>
DriverHost::Text Ask(Function* function, const Arguments&... arguments) {
  Buffer out;
  if (!function || !function(arguments..., out.Data())) return std::nullopt;
  return out.Text();
}

// Drivers pass their lines to a plain function, so the list they go to can't be an argument.
std::vector<std::string>* collectedLines = nullptr;

int QZ_DRV_CALL CollectLine(const char16_t* line) {
  collectedLines->push_back(ToUtf8(line));
  return 1;
}

DriverHost::Lines CollectLines(int(QZ_DRV_CALL* function)(ProjectLineCallback)) {
  if (!function) return std::nullopt;
  std::vector<std::string> lines;
  collectedLines = &lines;
  const bool done = function(CollectLine) != 0;
  collectedLines = nullptr;
  if (!done) return std::nullopt;
  return lines;
}

}  // namespace

bool DriverHost::LoadDevice(const Target& target) {
  library_ = {};
  target_ = {};
  // A name from a project file must not lead out of the drivers' folder.
  const std::string name = std::string(LastPathComponent(target.driver)) + DynamicLibrary::Suffix();
  const auto path = FindIgnoringCase(folder_, name);
  if (!path) return false;
  library_ = DynamicLibrary(*path);
  const auto load = QZ_EXPORT(QZ_DRV_LoadDevice);
  if (!load || !load(ToUtf16(target.manufacturer).c_str(), ToUtf16(target.device).c_str(),
                     ToUtf16(target.driver).c_str())) {
    return false;
  }
  target_ = target;
  return true;
}

bool DriverHost::CloseDevice() {
  const auto close = QZ_EXPORT(QZ_DRV_CloseDevice);
  if (!close) return false;
  close();
  library_ = {};
  target_ = {};
  return true;
}

std::string DriverHost::GetLastErrorMessage() const {
  Buffer out;
  if (const auto get = QZ_EXPORT(QZ_DRV_GetLastErrorMessage)) get(out.Data(), kBufferSize);
  return out.Text();
}

DriverHost::Text DriverHost::ConfGetGroupName(int index) const {
  return Ask(QZ_EXPORT(QZ_DRV_CONF_GetGroupName), index);
}

DriverHost::Text DriverHost::ConfGetGroupNotes(std::string_view group) const {
  return Ask(QZ_EXPORT(QZ_DRV_CONF_GetGroupNotes), ToUtf16(group).c_str());
}

DriverHost::Text DriverHost::ConfGetGroupValueList(std::string_view group, int index) const {
  return Ask(QZ_EXPORT(QZ_DRV_CONF_GetGroupValueList), ToUtf16(group).c_str(), index);
}

DriverHost::Text DriverHost::ConfGetCaption(std::string_view name) const {
  return Ask(QZ_EXPORT(QZ_DRV_CONF_GetCaption), ToUtf16(name).c_str());
}

DriverHost::Text DriverHost::ConfGetNotes(std::string_view name) const {
  return Ask(QZ_EXPORT(QZ_DRV_CONF_GetNotes), ToUtf16(name).c_str());
}

DriverHost::Text DriverHost::ConfGetValue(std::string_view name) const {
  return Ask(QZ_EXPORT(QZ_DRV_CONF_GetValue), ToUtf16(name).c_str());
}

bool DriverHost::ConfSetValue(std::string_view name, std::string_view value) const {
  const auto set = QZ_EXPORT(QZ_DRV_CONF_SetValue);
  return set && set(ToUtf16(name).c_str(), ToUtf16(value).c_str());
}

std::optional<DriverHost::ControlType> DriverHost::ConfGetControlType(std::string_view name) const {
  const auto get = QZ_EXPORT(QZ_DRV_CONF_GetControlType);
  int type = 0;
  if (!get || !get(ToUtf16(name).c_str(), &type)) return std::nullopt;
  return type == 0 ? ControlType::Edit : ControlType::List;
}

std::optional<DriverHost::ListValue> DriverHost::ConfGetControlList(std::string_view name,
                                                                    int index) const {
  const auto get = QZ_EXPORT(QZ_DRV_CONF_GetControlList);
  Buffer out;
  int freeText = 0;
  if (!get || !get(ToUtf16(name).c_str(), index, out.Data(), &freeText)) return std::nullopt;
  return ListValue{out.Text(), freeText != 0};
}

DriverHost::Text DriverHost::ProgCmdGetCmdListFromOpGroup(std::string_view group, int index) const {
  return Ask(QZ_EXPORT(QZ_DRV_PROG_CMD_GetCmdListFromOpGroup), ToUtf16(group).c_str(), index);
}

DriverHost::Text DriverHost::ProgCmdGetCaption(std::string_view command) const {
  return Ask(QZ_EXPORT(QZ_DRV_PROG_CMD_GetCaption), ToUtf16(command).c_str());
}

std::optional<bool> DriverHost::ProgCmdGetCheck(std::string_view command) const {
  const auto get = QZ_EXPORT(QZ_DRV_PROG_CMD_GetCheck);
  int checked = 0;
  if (!get || !get(ToUtf16(command).c_str(), &checked)) return std::nullopt;
  return checked != 0;
}

bool DriverHost::ProgCmdSetCheck(std::string_view command, bool checked) const {
  const auto set = QZ_EXPORT(QZ_DRV_PROG_CMD_SetCheck);
  return set && set(ToUtf16(command).c_str(), checked);
}

DriverHost::Lines DriverHost::DevGetPrjSettingStrings() const {
  return CollectLines(QZ_EXPORT(QZ_DRV_DEV_GetPrjSettingStrings));
}

DriverHost::Lines DriverHost::ProgCmdGetPrjCommandStrings() const {
  return CollectLines(QZ_EXPORT(QZ_DRV_PROG_CMD_GetPrjCommandStrings));
}

DriverHost::Signal DriverHost::CntGetSignal(std::string_view line) const {
  Buffer name, description;
  // Drivers fill the texts for a line that they don't know, too.
  if (const auto get = QZ_EXPORT(QZ_DRV_CNT_GetSignal)) {
    get(ToUtf16(line).c_str(), name.Data(), description.Data());
  }
  return {name.Text(), description.Text()};
}

std::optional<int> DriverHost::CntGetLayout() const {
  const auto get = QZ_EXPORT(QZ_DRV_CNT_GetLayout);
  int layout = 0;
  if (get && !get(&layout)) return std::nullopt;
  return layout;
}

std::optional<int> DriverHost::CntGetMaxSites() const {
  const auto get = QZ_EXPORT(QZ_DRV_CNT_GetMaxSites);
  int sites = 8;
  if (get && !get(&sites)) return std::nullopt;
  return sites;
}

DriverHost::Text DriverHost::DevGetMemoryInfo() const {
  const auto get = QZ_EXPORT(QZ_DRV_DEV_GetMemoryInfo);
  Buffer out;
  if (get && !get(out.Data(), kBufferSize)) return std::nullopt;
  return out.Text();
}

DriverHost::Text DriverHost::ProgCmdGetDeviceInfo(std::string_view query,
                                                  std::string_view argument) const {
  const auto get = QZ_EXPORT(QZ_DRV_PROG_CMD_GetDeviceInfo);
  if (!get) return std::string();
  return Ask(get, ToUtf16(query).c_str(), ToUtf16(argument).c_str());
}

}  // namespace qz
