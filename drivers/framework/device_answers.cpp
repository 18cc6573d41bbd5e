#include "drivers/framework/device_answers.h"

#include <algorithm>

#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver_exports.h"
#include "drivers/framework/driver_session.h"

namespace qz::driver {
namespace {

bool IsUsed(const Memory& memory) {
  return !memory.name.empty() && memory.name != "-" && memory.name != "NONE";
}

std::string Joined(const std::vector<std::string>& names) {
  std::string text;
  for (const std::string& name : names) text += (text.empty() ? "" : ";") + name;
  return text;
}

std::string ListedNames(const DeviceAnswers& answers, const Device& device) {
  if (answers.names.AreGiven()) return Joined(answers.names(device));
  std::vector<std::string> names;
  for (const MemoryGroup& group : answers.groups) {
    if (Holds(group.when, device)) names.push_back(group.name(device));
  }
  return Joined(names);
}

std::string Runs(const MemoryGroup& group, const DeviceAnswers& answers, const Device& device) {
  std::string text;
  if (!group.runs) return text;
  const std::string end = group.runEnd.value_or(answers.runEnd)(device);
  for (const SectorRun& run : group.runs(device)) {
    text += Format("h%X h%X h%X h00", run.blocks, run.start, run.blockSize) + end;
  }
  const std::optional<Text>& lastEnd = group.lastRunEnd ? group.lastRunEnd : answers.lastRunEnd;
  if (lastEnd && !text.empty())
    text.replace(text.size() - end.size(), end.size(), (*lastEnd)(device));
  return text;
}

}  // namespace

MemoryGroup GroupOf(const CommandMemory& memory, Text description, Text bitSize) {
  return {.name = memory.word,
          .runs = RunsOf(memory.ranges),
          .description = std::move(description),
          .bitSize = std::move(bitSize),
          .when = memory.when};
}

MemoryGroup GroupInImage(const CommandMemory& memory, Text description, Text bitSize) {
  MemoryGroup group = GroupOf(memory, std::move(description), std::move(bitSize));
  group.sourceAddress = SourceAddress(memory.ranges);
  return group;
}

Choices SlotNames(std::size_t count) {
  return [count](const Device& device) {
    std::vector<std::string> names;
    for (std::size_t slot = 0; slot < count; ++slot) {
      if (IsUsed(device.Slot(slot))) names.push_back(device.Slot(slot).name);
    }
    return names;
  };
}

Text SourceAddress(RangeList ranges) {
  return [ranges = std::move(ranges)](const Device& device) {
    const std::vector<SectorRange> found = ranges(device);
    return found.empty() ? std::string() : Format("h%X", found.front().source);
  };
}

Text HexText(Value value) {
  return [value](const Device& device) { return Format("h%X", value(device)); };
}

std::string DriverSession::AnswerMemoryQuery(std::string_view query,
                                             const std::string& argument) const {
  const DeviceAnswers& answers = definition_->answers;
  const std::vector<MemoryGroup>& groups = answers.groups;
  const auto is = [query](const char* name) { return EqualsIgnoreCase(query, name); };
  if (is("GET_MEM_AREA_NAME")) return ListedNames(answers, device_);

  auto group = std::find_if(groups.begin(), groups.end(), [&](const MemoryGroup& candidate) {
    return EqualsIgnoreCase(candidate.name(device_), argument);
  });
  const bool runs = is("GET_MEM_AREA_SECTOR_RANGE"), bitSize = is("GET_MEM_AREA_BITSIZE");
  if ((runs && answers.anyNameHasRuns) || (bitSize && answers.anyNameHasBitSize)) {
    if (group == groups.end()) group = groups.begin();
  }
  if (is("GET_MEM_AREA_CHECKSUM") && (group == groups.end() || !group->checksum.IsGiven())) {
    return answers.otherChecksum;
  }
  if (group == groups.end()) return {};
  if (runs) return Runs(*group, answers, device_);
  if (bitSize) return group->bitSize(device_);
  if (is("GET_MEM_AREA_SOURCE_ADDRESS")) return group->sourceAddress(device_);
  if (is("GET_MEM_AREA_CHECKSUM")) return group->checksum(device_);
  if (is("GET_MEM_AREA_DESCRIPTION")) {
    std::u16string text = ToUtf16(group->description(device_));
    text.resize(std::min<std::size_t>(text.size(), kDriverTextSize - 1));
    return ToUtf8(text);
  }
  return {};
}

bool DriverSession::AnswerCommandLines(const CommandRow& row, std::string& answer,
                                       std::string& error) {
  const bool complete = EmitLines(row.lines, [&answer](const std::string& line) {
    answer += line + "\n";
    return true;
  });
  if (complete && ToUtf16(answer).size() < kDriverAnswerSize) return true;
  error = row.name + (complete ? ": Too many command lines" : ": Command lines not available");
  answer.clear();
  return false;
}

bool DriverSession::AnswerQuery(std::string_view query, const std::string& argument,
                                std::string& answer, std::string& error) {
  answer.clear();
  if (definition_->answers.none) return true;
  const bool tag = EqualsIgnoreCase(query, "GET_TAG_PROGCMD");
  const bool lines = EqualsIgnoreCase(query, "EXE_TAG_PROGCMD");
  if (!tag && !lines) {
    answer = AnswerMemoryQuery(query, argument);
    if (ToUtf16(answer).size() < kDriverAnswerSize) return true;
    error = std::string(query) + ": Answer too long";  // half a number would be a wrong one
    answer.clear();
    return false;
  }
  std::string unknown;  // a command that the device lacks has an empty answer
  const Command* command = FindCommand(argument, unknown);
  if (command == nullptr) return true;
  const CommandRow& row = *command->row;
  if (tag) {
    answer = Format("%d;%s;%s;%s;", row.hostWrites(device_), row.keyword, row.option, row.memory);
    return true;
  }
  return !definition_->answers.commandLines || AnswerCommandLines(row, answer, error);
}

}  // namespace qz::driver
