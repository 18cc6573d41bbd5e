#include "drivers/framework/commands.h"

#include <algorithm>

#include "common/format.h"
#include "common/text.h"

namespace qz::driver {
namespace {

bool EmitRanges(const CommandContext& context, const std::string& keyword,
                const std::string& memory, const std::vector<SectorRange>& ranges, Source source,
                int digits) {
  for (const SectorRange& range : ranges) {
    std::string line = Format("#prog -o cmd -c %s -m %s", keyword, ToLower(memory));
    if (source != NoSource) {
      line += Format(" -s h%0*x", digits, source == WithSource ? range.source : 0);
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
    context.powerIsOn = true;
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

CommandLines SlotText(std::string format, SlotId slot) {
  return CommandLines([format = std::move(format), slot](const CommandContext& context) {
    return context.emit(Format(format.c_str(), context.device.Slot(slot).name));
  });
}

CommandLines Ranges(std::string keyword, Text memory, RangeList ranges, Source source, int digits) {
  return CommandLines([=](const CommandContext& context) {
    return EmitRanges(context, keyword, memory(context.device), ranges(context.device), source,
                      digits);
  });
}

CommandLines SlotRanges(std::string keyword, SlotId slot, Source source) {
  return Ranges(
      std::move(keyword), [slot](const Device& device) { return device.Slot(slot).name; },
      SlotBlocks(slot), source);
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

const MemoryStep kErase = {{"// Erases %s memory"}, "erase", NoSource};
const MemoryStep kBlankCheck = {{"// Blank Check %s memory"}, "blankcheck", NoSource};
const MemoryStep kProgram = {{"// Programs %s memory"}, "program", WithSource};
// The programmers' projects have always had this comment with its lone bracket.
const MemoryStep kVerify = {
    {"// Verifies %s memory read out method)"}, "verify -v read", WithSource};
const MemoryStep kRead = {{"// Reads back %s memory"}, "read", WithSource};

Lines On(const MemoryStep& step, SlotId slot) {
  Lines lines;
  for (const std::string& comment : step.comments) lines.push_back(SlotText(comment, slot));
  lines.push_back(SlotRanges(step.keyword, slot, step.source));
  return lines;
}

}  // namespace qz::driver
