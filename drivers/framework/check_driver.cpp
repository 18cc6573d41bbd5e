// Looks for typing mistakes in a driver and its device database. Every driver is linked with it
// once and checked whenever it was built; a mistake fails the build.
#include <algorithm>
#include <charconv>
#include <cstdint>
#include <cstdio>
#include <exception>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <system_error>
#include <vector>

#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver.h"

// From database.S.in.
extern "C" const char qz_driver_name[], qz_device_database[], qz_device_database_end[];

namespace qz::driver {
namespace {

int mistakes = 0;

void Report(const std::string& mistake) {
  if (++mistakes <= 20) std::fprintf(stderr, "error: %s\n", mistake.c_str());
}

// "h1F" or "31", of 32 bits at most. "-" and "h-" are what a device doesn't have.
bool IsNumber(std::string_view text) {
  const bool hexadecimal = text.starts_with('h') || text.starts_with('H');
  if (hexadecimal) text.remove_prefix(1);
  if (text == "-") return true;
  std::uint32_t number = 0;
  const char* end = text.data() + text.size();
  const auto [rest, error] = std::from_chars(text.data(), end, number, hexadecimal ? 16 : 10);
  return error == std::errc() && rest == end;
}

bool LooksLike(char type, std::string_view value) {
  switch (type) {
    case 'L':
    case 'W':
    case 'B':
      return IsNumber(value);
    case 'F':
      return EqualsIgnoreCase(value, "True") || EqualsIgnoreCase(value, "False");
    case 'A':
      return std::ranges::all_of(Tokens(value, ","), IsNumber);
    default:
      return true;
  }
}

bool IsDigit(char c) {
  return c >= '0' && c <= '9';
}

// All memories have the same keys, though a driver may leave out some of what it doesn't need.
std::string KindOfKey(std::string_view key) {
  std::string name = ToLower(key);
  if (name.starts_with("mem")) std::ranges::replace_if(name, IsDigit, '0');
  return name;
}

// Looks at the values that the driver reads, and remembers the keys. What a device lacks is 0, so
// that the driver goes on to its next key.
class WatchedDatabase : public DeviceDatabase {
 public:
  using DeviceDatabase::DeviceDatabase;

  std::string Read(std::string_view section, std::string_view key, char type) const override {
    std::string value = DeviceDatabase::Read(section, key, type);
    if (!value.empty() && !LooksLike(type, value)) {
      Report(Format("%s: %s=%s: not a value for this key", section, key, value));
    }
    lastRead = Format("%s=%s", key, value);
    readKeys.insert(KindOfKey(key));
    if (value.empty() && type != kMayBeMissing) {
      missing += (missing.empty() ? "" : ", ") + std::string(key);
      value = "0";
    }
    return value;
  }

  mutable std::string lastRead, missing;
  mutable std::set<std::string> readKeys;
};

class Checker {
 public:
  void Run() {
    CheckDefinition();
    CheckText();
    CheckDevices();
    CheckKeys();
  }

 private:
  void CheckDefinition() {
    const DriverDefinition definition = DefineDriver();
    const DeviceAnswers& answers = definition.answers;
    if (profile_.memoryInfo == NoMemoryInfo && definition.requirements.IsGiven()) {
      Report("the driver has a requirements text but, by its profile, no export for it");
    }
    if (profile_.deviceInfo == NoDeviceInfo &&
        (!answers.groups.empty() || answers.names.AreGiven())) {
      Report("the driver has answers about its memories but, by its profile, no export for them");
    }
  }

  void CheckText() {
    std::set<std::string> sections;
    for (const std::string_view line : SplitLines(text_)) {
      const std::string shown(line);
      if (line.size() >= profile_.reader) Report("line too long: " + shown);
      if (line.starts_with('[') && !line.ends_with(']')) Report("no section: " + shown);
      if (line.starts_with('[') && !sections.insert(ToLower(line)).second) {
        Report("section stands twice: " + shown);
      }
    }
  }

  void CheckDevices() {
    for (int i = 0; const auto device = driver_.DeviceAt(i); ++i) {
      device_ = device->manufacturer + "-" + device->deviceCode;
      if (device->library != profile_.driver) Report("LIBRARY is not the driver's name");
      try {
        CheckDevice(*device);
      } catch (const std::exception& failure) {
        Report(device_ + ": " + failure.what());
      }
    }
  }

  void CheckDevice(const ListedDevice& device) {
    database_->missing.clear();
    if (!driver_.LoadDevice(device.manufacturer, device.deviceCode)) {
      const std::string& missing = database_->missing;
      const std::string reason =
          missing.empty() ? "a value doesn't fit; the last one read is " + database_->lastRead
                          : "no value for " + missing;
      return Report(Format("%s: %s: %s", device_, driver_.lastError, reason));
    }
    isAnyLoaded_ = true;
    const LineSink accept = [](const std::string&) { return true; };
    if (!Session().EmitSettings(accept, error_)) Report(device_ + ": " + error_);
    CheckControls();
    CheckCommands();
    if (!Session().EmitCommands(accept)) Report(device_ + ": command lines");
    ReadConnectorLines();
  }

  // Every control belongs to a group and accepts its own value; a page of the host has nine lines.
  void CheckControls() {
    for (const ControlGroup* group : Session().Groups()) {
      int count = 0;
      for (const Control* control : Session().Controls()) {
        if (!EqualsIgnoreCase(control->group, group->name)) continue;
        ++count;
        if (!Session().SetControl(control->name, Session().ControlValue(*control), error_)) {
          Report(Format("%s: value of %s: %s", device_, control->name, error_));
        }
      }
      if (count == 0) Report(Format("%s: group without controls: %s", device_, group->name));
      if (count > 9) Report(Format("%s: group with %d controls: %s", device_, count, group->name));
    }
  }

  // A host that knows the device's memories writes the lines of most commands itself, and fails
  // when such a command names another memory.
  void CheckCommands() {
    const std::string memories = Ask("GET_MEM_AREA_NAME", "");
    const auto areas = Tokens(memories, ";");
    if (areas.size() > 10) Report(device_ + ": more than 10 memories");
    std::vector<std::string_view> usable;
    for (const std::string_view area : areas) {
      const std::string runs = Ask("GET_MEM_AREA_SECTOR_RANGE", std::string(area));
      const auto numbers = Tokens(runs, " ;");  // blocks, start, size and 0 of each run
      const std::size_t count = numbers.size() / 4;
      if (count > 20) Report(Format("%s: %s has %d sector runs", device_, area, count));
      if (count > 0 && numbers[2] != "h0") usable.push_back(area);
    }
    for (const DriverSession::Command& command : Session().Commands()) {
      Session().FindCommand(command.row->name, error_)->checked = 1;
      if (!areas.empty()) {
        CheckTag(command.row->name, Ask("GET_TAG_PROGCMD", command.row->name), usable);
      }
    }
  }

  void CheckTag(const std::string& command, const std::string& tag,
                const std::vector<std::string_view>& areas) {
    const auto fields = Tokens(tag, ";");
    if (fields.size() != 4) return Report(Format("%s: %s: bad tag %s", device_, command, tag));
    if (fields[0] == "0") return;
    const bool onMemory =
        std::ranges::any_of(std::initializer_list<std::string_view>{"erase", "blankcheck",
                                                                    "program", "verify", "read"},
                            [&](std::string_view keyword) { return fields[1] == keyword; }) &&
        !EqualsIgnoreCase(fields[2], "all");
    const bool known = std::ranges::any_of(
        areas, [&](std::string_view area) { return EqualsIgnoreCase(area, fields[3]); });
    if (onMemory && !known)
      Report(Format("%s: %s: memory unknown or without a size", device_, command));
  }

  std::string Ask(std::string_view query, const std::string& argument) {
    std::string answer;
    if (profile_.deviceInfo == HasDeviceInfo &&
        !Session().AnswerQuery(query, argument, answer, error_)) {
      Report(Format("%s: %s: %s", device_, query, error_));
    }
    return answer;
  }

  // With every protocol: each may have keys of its own.
  void ReadConnectorLines() {
    const auto readAll = [this] {
      for (const char* line :
           {"SxL01", "SxL02", "SxL03", "SxL04", "SxL05", "SxL06", "SxL07", "SxPPS", "SxNote"}) {
        std::string name, description;
        Session().DescribeSignal(line, name, description, error_);
      }
    };
    readAll();
    const Control* protocol = Session().FindControl("protocol", error_);
    if (protocol == nullptr) return;
    for (const std::string& choice : Session().ControlChoices(*protocol)) {
      if (Session().SetControl("protocol", choice, error_)) readAll();
    }
  }

  // A misspelt key has no effect: the driver reads it for no device.
  void CheckKeys() {
    if (!isAnyLoaded_) return;  // nearly all keys would be reported
    // What people read, and a key that is derived for all drivers.
    std::set<std::string> known = {"datastatus",     "dienumber",      "lock",
                                   "protocol_name",  "protocol1_name", "protocol2_name",
                                   "protocol3_name", "tmsdr",          "mem0_mtech_erasetimeout"};
    known.merge(database_->readKeys);
    bool isRead = false;  // other sections are for people, or what devices are based on
    for (const std::string_view line : SplitLines(text_)) {
      const std::size_t equals = line.find('=');
      if (line.starts_with('[')) {
        isRead = line.find('-') != std::string_view::npos || EqualsIgnoreCase(line, "[DEFAULTS]");
      }
      if (!isRead || equals == std::string_view::npos) continue;
      if (known.insert(KindOfKey(line.substr(0, equals))).second) {
        Report(Format("%s: the driver reads no such key", line));
      }
    }
  }

  // A device that lacks keys isn't loaded, but its section is read to the end first.
  DriverDefinition Define() const {
    DriverDefinition definition = DefineDriver();
    definition.accept = [this, accept = definition.accept](Device& device) {
      return database_->missing.empty() && (!accept || accept(device));
    };
    return definition;
  }

  DriverSession& Session() { return driver_.Session(); }

  const DriverProfile& profile_ = *FindProfile(qz_driver_name);
  const std::string_view text_{qz_device_database, qz_device_database_end};
  const std::shared_ptr<const WatchedDatabase> database_ =
      std::make_shared<WatchedDatabase>(text_, profile_.reader);
  Driver driver_{profile_, [this] { return Define(); }, database_};
  std::string device_, error_;
  bool isAnyLoaded_ = false;
};

}  // namespace
}  // namespace qz::driver

int main() {
  qz::driver::Checker().Run();
  return qz::driver::mistakes == 0 ? 0 : 1;
}
