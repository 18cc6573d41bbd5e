// driver_check <driver library> <plain database>: looks for typing mistakes in a driver and its
// device database. Runs whenever a driver was built, and fails the build.
#include <algorithm>
#include <cstdio>
#include <set>
#include <string>

#include "common/dynamic_library.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver_exports.h"
#include "drivers/framework/driver_profile.h"

namespace {

using qz::Format;
using qz::ToUtf16;
using qz::ToUtf8;

#define CALL(function) (library_.Find<decltype(function)>(#function))

int QZ_DRV_CALL AcceptLine(const char16_t*) {
  return 1;
}

class Checker {
 public:
  Checker(const std::string& library, const std::string& database)
      : library_(qz::PathFromUtf8(library), &loadError_),
        profile_(qz::driver::FindProfile(qz::PathFromUtf8(library).stem().string())),
        text_(qz::ReadFile(qz::PathFromUtf8(database)).value_or("")) {}

  int Run() {
    if (!library_ || profile_ == nullptr) {
      Report(loadError_ + ": not a driver with a profile");
    } else {
      CheckText();
      CheckDevices();
    }
    return mistakes_ == 0 ? 0 : 1;
  }

 private:
  using Buffer = char16_t[qz::kDriverAnswerSize];

  void Report(const std::string& mistake) {
    if (++mistakes_ <= 20) std::fprintf(stderr, "error: %s\n", mistake.c_str());
  }

  void CheckText() {
    if (!text_.ends_with('\n')) Report("the last line of the database has no end");
    std::set<std::string> sections;
    for (const std::string_view line : qz::SplitLines(text_)) {
      const std::string shown(line);
      if (line.size() >= profile_->reader) Report("line too long: " + shown);
      if (line.starts_with('[') && !line.ends_with(']')) Report("no section: " + shown);
      if (line.starts_with('[') && !sections.insert(qz::ToLower(line)).second) {
        Report("section stands twice: " + shown);
      }
      const std::size_t equals = line.find('=');
      listed_ += qz::StartsWithIgnoreCase(line, "dev") &&
                 line.find_first_not_of("0123456789", 3) == equals;
    }
  }

  void CheckDevices() {
    qz::DeviceListRecord device{};
    int count = 0;
    while (CALL(QZ_DRV_GetDeviceList)(count, device.manufacturer, device.deviceCode,
                                      device.reserved, device.library, device.deviceType)) {
      ++count;
      device_ = ToUtf8(device.manufacturer) + "-" + ToUtf8(device.deviceCode);
      if (ToUtf8(device.library) != profile_->driver) Report("LIBRARY is not the driver's name");
      if (!CALL(QZ_DRV_LoadDevice)(device.manufacturer, device.deviceCode, device.library)) {
        ReportFailure("loading");
        continue;
      }
      if (!CALL(QZ_DRV_DEV_GetPrjSettingStrings)(AcceptLine)) ReportFailure("setting lines");
      CheckControls();
      CheckCommands();
    }
    if (count != listed_) Report(Format("%d devices in the list, %d counted", listed_, count));
  }

  void ReportFailure(const std::string& what) {
    Buffer error{};
    CALL(QZ_DRV_GetLastErrorMessage)(error, static_cast<int>(std::size(error)));
    Report(Format("%s: %s: %s", device_, what, ToUtf8(error)));
  }

  // Every control belongs to a group and accepts its own value; a page of the host has nine lines.
  void CheckControls() {
    Buffer group{}, name{}, value{};
    for (int i = 0; CALL(QZ_DRV_CONF_GetGroupName)(i, group), group[0] != 0; ++i) {
      int count = 0;
      while (CALL(QZ_DRV_CONF_GetGroupValueList)(group, count, name), name[0] != 0) {
        ++count;
        if (!CALL(QZ_DRV_CONF_GetValue)(name, value) || !CALL(QZ_DRV_CONF_SetValue)(name, value)) {
          ReportFailure("value of " + ToUtf8(name));
        }
      }
      if (count == 0) Report(Format("%s: group without controls: %s", device_, ToUtf8(group)));
      if (count > 9)
        Report(Format("%s: group with %d controls: %s", device_, count, ToUtf8(group)));
    }
  }

  // A host that knows the device's memories writes the lines of most commands itself, and fails
  // when such a command names another memory.
  void CheckCommands() {
    Buffer name{};
    const std::string memories = Ask("GET_MEM_AREA_NAME", u"");
    const auto areas = qz::Tokens(memories, ";");
    if (areas.size() > 10) Report(device_ + ": more than 10 memories");
    std::vector<std::string_view> usable;
    for (const std::string_view area : areas) {
      const std::string runs = Ask("GET_MEM_AREA_SECTOR_RANGE", ToUtf16(area).c_str());
      const auto numbers = qz::Tokens(runs, " ;");  // blocks, start, size and 0 of each run
      const std::size_t count = numbers.size() / 4;
      if (count > 20) Report(Format("%s: %s has %d sector runs", device_, area, count));
      if (count > 0 && numbers[2] != "h0") usable.push_back(area);
    }
    for (int i = 0; CALL(QZ_DRV_PROG_CMD_GetCmdListFromOpGroup)(u"", i, name), name[0] != 0; ++i) {
      CALL(QZ_DRV_PROG_CMD_SetCheck)(name, 1);
      if (!areas.empty()) CheckTag(ToUtf8(name), Ask("GET_TAG_PROGCMD", name), usable);
    }
    if (!CALL(QZ_DRV_PROG_CMD_GetPrjCommandStrings)(AcceptLine)) ReportFailure("command lines");
  }

  void CheckTag(const std::string& command, const std::string& tag,
                const std::vector<std::string_view>& areas) {
    const auto fields = qz::Tokens(tag, ";");
    if (fields.size() != 4) return Report(Format("%s: %s: bad tag %s", device_, command, tag));
    if (fields[0] == "0") return;
    const bool onMemory =
        std::ranges::any_of(std::initializer_list<std::string_view>{"erase", "blankcheck",
                                                                    "program", "verify", "read"},
                            [&](std::string_view keyword) { return fields[1] == keyword; }) &&
        !qz::EqualsIgnoreCase(fields[2], "all");
    const bool known = std::ranges::any_of(
        areas, [&](std::string_view area) { return qz::EqualsIgnoreCase(area, fields[3]); });
    if (onMemory && !known)
      Report(Format("%s: %s: memory unknown or without a size", device_, command));
  }

  std::string Ask(const char* query, const char16_t* argument) {
    Buffer answer{};
    const auto ask = CALL(QZ_DRV_PROG_CMD_GetDeviceInfo);
    if (ask != nullptr && !ask(ToUtf16(query).c_str(), argument, answer)) ReportFailure(query);
    return ToUtf8(answer);
  }

  std::string loadError_;
  qz::DynamicLibrary library_;
  const qz::driver::DriverProfile* profile_;
  std::string text_, device_;
  int listed_ = 0, mistakes_ = 0;
};

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::fputs("driver_check <driver library> <plain database>\n", stderr);
    return 2;
  }
  return Checker(arguments[1], arguments[2]).Run();
}
