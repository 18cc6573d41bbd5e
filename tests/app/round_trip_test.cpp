// Every driver library that stands in the program's folder, now and later: what the program writes
// with it, it must read back without a question and write again the same.
#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <set>

#include "app/core/drivers/programming_commands.h"
#include "app/core/programmer/volatile_memory.h"
#include "app/core/project/command_lines.h"
#include "app/core/project/programming_steps.h"
#include "app/core/project/project_file.h"
#include "app/core/project/project_image.h"
#include "app/core/project/script_lines.h"
#include "app/core/project/script_writer.h"
#include "common/files.h"
#include "common/number_text.h"
#include "common/text.h"
#include "drivers/framework/driver_exports.h"
#include "scripted_ui.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

const std::filesystem::path kDrivers = QZ_PROGRAM_FOLDER;

std::vector<std::string> DriverNames() {
  std::vector<std::string> names;
  for (const auto& entry : std::filesystem::directory_iterator(kDrivers)) {
    const std::string name = entry.path().stem().string();
    if (name.starts_with("tgt_") && entry.path().extension() == DynamicLibrary::Suffix()) {
      names.push_back(name);
    }
  }
  std::ranges::sort(names);
  return names;
}

// The driver is asked by index, which is the number of devices found so far, until it returns
// false. A library without the export gives an empty list. One record serves for each call, so its
// fields are converted before the next call overwrites them.
std::vector<Target> Devices(const std::string& driver) {
  const DynamicLibrary library(kDrivers / (driver + DynamicLibrary::Suffix()));
  const auto list = library.Find<decltype(QZ_DRV_GetDeviceList)>("QZ_DRV_GetDeviceList");
  std::vector<Target> devices;
  DeviceListRecord record;
  while (list && list(static_cast<int>(devices.size()), record.manufacturer, record.deviceCode,
                      record.reserved, record.library, record.deviceType)) {
    devices.push_back(
        {ToUtf8(record.manufacturer), ToUtf8(record.deviceCode), ToUtf8(record.library)});
  }
  return devices;
}

// Each test gets a folder, a driver host and a scripted user interface of its own. A device must
// be loaded in drivers_ before the helpers are used, since they take commands, options and memory
// areas from that host.
class RoundTrip : public testing::TestWithParam<std::string> {
 protected:
  RoundTrip() { state_.settings.workspace = folder_.string(); }

  Project NewProject(const Target& target) {
    Project project;
    project.path = folder_ / "first.qzp";
    project.target = target;
    project.areas = ExpandMemoryAreas(drivers_);
    return project;
  }

  // Fatal assertions leave just this helper, not the test, so callers wrap it in
  // ASSERT_NO_FATAL_FAILURE. The project goes to first.qzp, is loaded from there and saved as
  // second.qzp; the two files must have the same content.
  void SaveOpenSave(const Project& project) {
    std::string reason;
    ASSERT_TRUE(SaveProject(project, state_, drivers_, reason)) << reason;
    auto loaded = LoadProject(project.path, folder_, state_, drivers_, ui_);
    ASSERT_TRUE(loaded);
    ASSERT_THAT(ui_.messages, testing::ElementsAre());
    loaded->path = folder_ / "second.qzp";
    ASSERT_TRUE(SaveProject(*loaded, state_, drivers_, reason)) << reason;
    EXPECT_EQ(ReadFile(project.path), ReadFile(loaded->path));
  }

  // Without a name, it checks each command that isn't idle. With one, it checks that command and
  // clears the others, so a name that no command bears, such as none, clears them all.
  void Choose(const std::vector<std::string>& commands, const std::string& only = {}) {
    for (const std::string& name : commands) {
      drivers_.ProgCmdSetCheck(name, only.empty() ? !IsIdle(drivers_, name) : name == only);
    }
  }

  // A project line holds a value as one word, or in brackets.
  void ExpectValuesFitALine() {
    for (int c = 0;; ++c) {
      const std::string name = drivers_.ConfGetGroupValueList("", c).value();
      if (name.empty()) break;
      for (int i = 0;; ++i) {
        const std::string value = drivers_.ConfGetControlList(name, i).value().text;
        if (value.empty()) break;
        EXPECT_EQ(GetOptionValue("#conf -o set -v " + value, "-v"), value) << name;
      }
    }
  }

  // As the advanced settings leave them: nothing is as the driver gave it.
  static MemoryAreas WithOwnRanges(const MemoryAreas& areas) {
    std::vector<AreaSettings> settings;
    for (const MemoryArea& area : areas) {
      // The reference holds until the next emplace_back, which may move the elements; it's taken
      // anew for each area.
      MemoryArea& changed = settings.emplace_back(AreaSettings{area, true}).area;
      changed.Step(AreaStep::Erase).sectors = {1};
      AddressRange& range = changed.Step(AreaStep::Program).range;
      // A range of 0 to FFFh becomes FFFh to FFFh, which differs from the driver's unless that one
      // already began at its end.
      range.start = range.end;
      changed.Step(AreaStep::Read).fileName = "own_" + area.name;
    }
    return AcceptSettings(settings);
  }

  // Every result that was read has a place of its own, in the volatile memory or in a file.
  void ExpectResultsStay(const Project& project) {
    struct Result {
      // The end lies one past the last byte: results 0 to 4 and 4 to 8 don't overlap.
      std::uint32_t start, end;
      std::string line;
    };
    std::map<std::string, std::vector<Result>> destinations;
    std::string destination;  // none: where the last run left it
    bool continued = false;   // a checksum that begins with the last result
    // Walks the script in its own order, as a destination holds for the reads after it until
    // another line changes it.
    for (const std::string& line : WriteProjectScript(project, drivers_, "")) {
      if (line.starts_with("#data -o set -c in")) continued = line.ends_with("volatile");
      if (line.starts_with("#data -o set -c out")) {
        destination = line.ends_with("volatile") ? "volatile" : GetOptionValue(line, "-f").value();
      }
      if (!line.starts_with("#prog -o cmd -c read ")) continue;
      // A driver that writes all lines itself may leave it at the programmer's own file.
      ASSERT_TRUE(!destination.empty() || project.areas.empty())
          << "goes where the last read went: " << line;
      const auto number = [&](const char* option) {
        return ParseNumberText(GetOptionValue(line, option).value_or("0")).value();
      };
      // A checksum takes four bytes however long the range is that it covers: from 100h with a
      // length of 1000h it ends at 104h, a plain read at 1100h.
      const bool checksum = line.find(" -v c") != std::string::npos;
      const std::uint32_t start = number("-s"), end = start + (checksum ? 4 : number("-l"));
      ASSERT_TRUE(destination != "volatile" || end <= kVolatileSize) << line;
      std::vector<Result>& results = destinations[destination];
      for (const Result& other : results) {
        ASSERT_TRUE(continued || end <= other.start || other.end <= start)
            << destination << ": " << line << " overwrites the result of " << other.line;
      }
      results.push_back({start, end, line});
    }
    // Reads before the first destination line are kept under the empty name. If the script names a
    // destination later on, a second run would start with that one in force, so the two may not
    // occur together.
    EXPECT_TRUE(destination.empty() || !destinations.contains(""))
        << "the next run's first read goes to " << destination;
  }

  void ChooseReads(const std::vector<std::string>& commands) {
    for (const std::string& name : commands) {
      drivers_.ProgCmdSetCheck(name,
                               name.find("READ") != std::string::npos && !IsIdle(drivers_, name));
    }
  }

  TestFolder temporary_;
  const std::filesystem::path& folder_ = temporary_.Path();
  ProjectState state_;
  DriverHost drivers_{kDrivers};
  ScriptedUi ui_;
};

TEST_P(RoundTrip, FirstDeviceOfEachCommandTable) {
  const auto devices = Devices(GetParam());
  if (devices.empty()) GTEST_SKIP() << "the family's devices are not known yet";
  std::set<std::vector<std::string>> tables;
  for (const Target& target : devices) {
    SCOPED_TRACE(target.manufacturer + "-" + target.device);
    ASSERT_TRUE(drivers_.LoadDevice(target)) << drivers_.GetLastErrorMessage();
    drivers_.ConfSetValue("erpart", "4");  // an emulated EEPROM has no size of its own
    const auto commands = CommandNames(drivers_);
    ASSERT_FALSE(commands.empty());
    for (const std::string& name : commands) {
      EXPECT_FALSE(drivers_.ProgCmdGetCheck(name).value() && IsIdle(drivers_, name)) << name;
    }
    Project project = NewProject(target);
    // Devices with the same commands would repeat the same checks, so after the first of a table
    // just the places of the read results are tested.
    if (!tables.insert(commands).second) {
      ChooseReads(commands);
      ExpectResultsStay(project);
      continue;
    }
    ExpectValuesFitALine();

    ASSERT_NO_FATAL_FAILURE(SaveOpenSave(project));

    ChooseCommandsByImage(project, drivers_);
    EXPECT_THAT(WriteProjectScript(project, drivers_, ""),
                testing::Not(testing::Contains(testing::StartsWith("#prog -o cmd -c program"))))
        << "without an image";

    SetImageFile(project, (folder_ / "images" / "a.qzi").string());
    Choose(commands, "none");
    // The length of the script with no command chosen is the measure: a chosen command has to add
    // at least one line to it.
    const auto disconnection = WriteProjectScript(project, drivers_, "").size();
    for (const std::string& name : commands) {
      if (IsIdle(drivers_, name)) continue;  // of a memory that the device lacks
      Choose(commands, name);
      EXPECT_GT(WriteProjectScript(project, drivers_, "").size(), disconnection) << name;
      ExpectResultsStay(project);
    }
    ChooseReads(commands);
    ExpectResultsStay(project);
    Choose(commands);
    ASSERT_NO_FATAL_FAILURE(SaveOpenSave(project));

    project.areas = WithOwnRanges(project.areas);
    for (const std::string& name : commands) {
      const auto tag = GetCommandTag(drivers_, name);
      // Lines of the driver cover whole memories, and refuse another range. So does a full erase.
      if (tag && (tag->byDriver || tag->option == "all")) drivers_.ProgCmdSetCheck(name, false);
    }
    ASSERT_NO_FATAL_FAILURE(SaveOpenSave(project));
  }
}

// A folder without driver libraries yields no parameters, which googletest would otherwise report
// as a failure.
GTEST_ALLOW_UNINSTANTIATED_PARAMETERIZED_TEST(RoundTrip);
INSTANTIATE_TEST_SUITE_P(Drivers, RoundTrip, testing::ValuesIn(DriverNames()),
                         [](const auto& test) { return test.param; });

}  // namespace
}  // namespace qz
