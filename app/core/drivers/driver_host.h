// The one target driver that the program works with.
#pragma once

#include <filesystem>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/drivers/target.h"
#include "common/dynamic_library.h"

namespace qz {

// Forwards each call to the driver's export of the same name ("QZ_DRV_" in front). An answer is
// nothing when the driver refuses or has no such export; GetLastErrorMessage may tell why. The four
// exports that a driver may leave out answer with a default instead.
class DriverHost {
 public:
  using Text = std::optional<std::string>;
  using Lines = std::optional<std::vector<std::string>>;

  explicit DriverHost(std::filesystem::path folder) : folder_(std::move(folder)) {}

  // Frees the driver before, also when the new one can't be loaded. A driver that refuses the
  // device stays loaded, so that it can tell why.
  bool LoadDevice(const Target& target);
  bool CloseDevice();
  const Target& LoadedTarget() const { return target_; }  // empty until a driver accepts a device

  std::string GetLastErrorMessage() const;

  // Configuration. An empty name or value ends each listing.
  Text ConfGetGroupName(int index) const;
  Text ConfGetGroupNotes(std::string_view group) const;
  Text ConfGetGroupValueList(std::string_view group, int index) const;
  Text ConfGetCaption(std::string_view name) const;
  Text ConfGetNotes(std::string_view name) const;
  Text ConfGetValue(std::string_view name) const;
  bool ConfSetValue(std::string_view name, std::string_view value) const;
  enum class ControlType { Edit = 0, List = 1 };
  std::optional<ControlType> ConfGetControlType(std::string_view name) const;
  struct ListValue {
    std::string text;
    bool freeText = false;  // other values are allowed too
  };
  std::optional<ListValue> ConfGetControlList(std::string_view name, int index) const;

  // Programming commands. programming_commands.h lists them.
  Text ProgCmdGetCmdListFromOpGroup(std::string_view group, int index) const;
  Text ProgCmdGetCaption(std::string_view command) const;
  std::optional<bool> ProgCmdGetCheck(std::string_view command) const;
  bool ProgCmdSetCheck(std::string_view command, bool checked) const;

  // The driver's own lines of a project file.
  Lines DevGetPrjSettingStrings() const;
  Lines ProgCmdGetPrjCommandStrings() const;

  struct Signal {
    std::string name, description;
  };
  Signal CntGetSignal(std::string_view line) const;

  // Optional exports.
  std::optional<int> CntGetLayout() const;    // 0 without the export
  std::optional<int> CntGetMaxSites() const;  // 8
  Text DevGetMemoryInfo() const;              // empty
  Text ProgCmdGetDeviceInfo(std::string_view query, std::string_view argument) const;  // empty

 private:
  std::filesystem::path folder_;
  DynamicLibrary library_;
  Target target_;
};

// What a driver refused to answer; the text is its own, for the user.
class DriverError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

// An answer that can't be done without. Throws DriverError.
template <typename Answer>
Answer Need(std::optional<Answer> answer, const DriverHost& drivers) {
  if (!answer) throw DriverError(drivers.GetLastErrorMessage());
  return *std::move(answer);
}

}  // namespace qz
