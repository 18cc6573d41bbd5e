#include "drivers/framework/commands.h"

#include <algorithm>
#include <stdexcept>
#include <string_view>
#include <utility>

#include "common/format.h"
#include "common/text.h"

namespace qz::driver {
namespace {

bool EmitRanges(const CommandContext& context, const std::string& keyword,
                const std::string& memory, const std::vector<SectorRange>& ranges, Source source,
                int digits) {
  for (const SectorRange& range : ranges) {
    std::string line = Format("#prog -o cmd -c %s -m %s", keyword, ToLower(memory));
    if (source.kind != Source::None) {
      const bool fixed = source.kind == Source::Fixed;
      line += Format(" -s h%0*x", digits, fixed ? source.address : range.source);
    }
    line += Format(" -t h%0*x -l h%0*x", digits, range.start, digits, range.end - range.start + 1);
    if (!context.emit(line)) return false;
  }
  return true;
}

}  // namespace

CommandLines::CommandLines(const char* line)
    : emit([line = std::string(line)](const CommandContext& context) {
        return context.emit(line);
      }) {}

CommandLines Command(std::string rest) {
  return CommandLines(("#prog -o cmd -c " + rest).c_str());
}

CommandLines PowerOn() {
  return CommandLines([](const CommandContext& context) {
    if (!context.emit("#prog -o cmd -c pps -v on")) return false;
    context.state.powerIsOn = true;
    return true;
  });
}

CommandLines When(Condition condition, Lines lines) {
  return CommandLines([=](const CommandContext& context) {
    return !Holds(condition, context.device) ||
           std::all_of(lines.begin(), lines.end(),
                       [&](const CommandLines& part) { return part.emit(context); });
  });
}

CommandLines Ranges(std::string keyword, Text memory, RangeList ranges, Source source, int digits) {
  return CommandLines([=](const CommandContext& context) {
    return EmitRanges(context, keyword, memory(context.device), ranges(context.device), source,
                      digits);
  });
}

Lines PowerOnLines() {
  return {"// Power Supply on", PowerOn()};
}

Lines ConnectLines() {
  return {CommandLines([](const CommandContext& context) {
            const bool small = context.device.Profile().connectText == SmallConnection;
            return context.emit(small ? "// Target connection" : "// Target Connection");
          }),
          Command("connect")};
}

Lines ConnectTestLines() {
  return {"// Target connection and communication test", Command("connect --level 1")};
}

Lines EraseAllLines(const char* comment) {
  return {comment, Command("erase -m all")};
}

Lines ReadIntoFile(const std::string& file) {
  return {("// Set " + file + " file as destination of the programming data").c_str(),
          ("#data -o set -c out -t file -f \\images\\" + file).c_str()};
}

CommandLines SwitchOutput(bool toVolatile) {
  return CommandLines([toVolatile](const CommandContext& context) {
    if (context.state.volatileOutput == toVolatile) return true;
    if (!context.emit(toVolatile ? kVolatileOut
                                 : "#data -o set -c out -t file -f \\images\\dump.bin")) {
      return false;
    }
    context.state.volatileOutput = toVolatile;
    context.state.resultOffset = 0;
    return true;
  });
}

const MemoryStep kErase = {{"// Erases %s memory"}, "erase", NoSource};
const MemoryStep kBlankCheck = {{"// Blank Check %s memory"}, "blankcheck", NoSource};
const MemoryStep kProgram = {{"// Programs %s memory"}, "program", WithSource};
// The programmers' projects have always had this comment with its lone bracket.
const MemoryStep kVerify = {
    {"// Verifies %s memory read out method)"}, "verify -v read", WithSource};
const MemoryStep kRead = {{"// Reads back %s memory"}, "read", WithSource};
const MemoryStep kVerifyChecksum = {
    {"// Verifies %s memory CHK (Checksum method)"}, "verify -v chks", WithSource};
const MemoryStep kReadCrc = {{"// Reads %s memory (crc method)"}, "read -v crc", WithSource};

const MemoryStep kPlainBlankCheck = {{"// Blank Check memory"}, "blankcheck", NoSource};
const MemoryStep kPlainProgram = {{"// Programs memory"}, "program", WithSource};
const MemoryStep kPlainVerify = {
    {"// Verifies memory (readout method)"}, "verify -v read", WithSource};
const MemoryStep kPlainRead = {{"// Reads back memory"}, "read", WithSource};

CommandMemory::CommandMemory(const char* memory, SlotId slot)
    : word(memory),
      name([slot](const Device& device) { return device.Slot(slot).name; }),
      ranges(SlotBlocks(slot)) {}

Lines On(const MemoryStep& step, const CommandMemory& memory) {
  Lines lines;
  for (const std::string& comment : step.comments) {
    lines.push_back(CommandLines([comment, name = memory.name](const CommandContext& context) {
      const std::size_t place = comment.find("%s");
      std::string line = comment;
      if (place != std::string::npos) line.replace(place, 2, name(context.device));
      return context.emit(line);
    }));
  }
  lines.push_back(Ranges(step.keyword, memory.name, memory.ranges, step.source, step.digits));
  return lines;
}

CommandRow Row(std::string name, const MemoryStep& step, const CommandMemory& memory, Text caption,
               bool checked, Condition when) {
  constexpr std::pair<const char*, Operation> kOperations[] = {{"erase", kEraseGroup},
                                                               {"blankcheck", kBlankCheckGroup},
                                                               {"program", kProgramGroup},
                                                               {"verify", kVerifyGroup},
                                                               {"read", kReadGroup}};
  const std::string keyword = step.keyword.substr(0, step.keyword.find(' '));
  const auto operation = std::find_if(std::begin(kOperations), std::end(kOperations),
                                      [&](const auto& known) { return keyword == known.first; });
  if (operation == std::end(kOperations)) throw std::logic_error(keyword + ": not a memory step");
  constexpr std::string_view kOption = " -v ";
  const std::size_t option = step.keyword.find(kOption);
  const Value hasMemory = [when = memory.when](const Device& device) -> std::uint32_t {
    return Holds(when, device) ? 1 : 0;
  };
  CommandRow row{.name = std::move(name),
                 .hostWrites = hasMemory,
                 .keyword = keyword,
                 .option = "-",
                 .operations = operation->second,
                 .memory = memory.word,
                 .checked = checked ? hasMemory : 0,
                 .caption = std::move(caption),
                 .lines = On(step, memory),
                 .when = std::move(when)};
  if (option != std::string::npos) row.option = step.keyword.substr(option + kOption.size());
  if (!step.option.empty()) row.option = step.option;
  if (step.comments.empty()) {
    row.lines.insert(row.lines.begin(),
                     CommandLines([caption = row.caption](const CommandContext& context) {
                       return context.emit("// " + caption(context.device));
                     }));
  }
  return row;
}

CommandRow PowerOnRow(const char* memory, bool checked) {
  return {"PPS_ON",      1, "pps", "on", kEveryGroup, memory, checked, "Enable Power Supply output",
          PowerOnLines()};
}

CommandRow ConnectRow(const char* memory, unsigned operations) {
  return {"CONNECT",     1,      "connect", "-",
          operations,    memory, true,      "Check Communication with device",
          ConnectLines()};
}

CommandRow ConnectTestRow(const char* memory, unsigned operations, Text caption) {
  return {"CONNECT_TEST", 1,     "connect",          "-level 1",        operations,
          memory,         false, std::move(caption), ConnectTestLines()};
}

CommandRow EraseAllRow(const char* memory, Text caption, bool checked, const char* comment) {
  return {"ERASE_ALL",           1,      "erase", "all",
          kEraseGroup,           memory, checked, std::move(caption),
          EraseAllLines(comment)};
}

CommandRow DumpRow(std::string name, const MemoryStep& step, const CommandMemory& memory,
                   Text caption, Condition when) {
  CommandRow row = Row(std::move(name), step, memory, std::move(caption), false, std::move(when));
  row.lines.insert(row.lines.begin(), SwitchOutput(false));
  return row;
}

CommandRow RunRow(const char* memory, Lines lines) {
  return {"RUN", 1, "run", "-", kEveryGroup, memory, false, "Run the user code", std::move(lines)};
}

}  // namespace qz::driver
