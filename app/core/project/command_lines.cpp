/*
 * Turns the ticked programming commands of a project into script lines. WriteProgrammingCommands
 * goes through the driver's command names in order: text that the driver writes itself is taken
 * over whole, and for the others CommandWriter picks a method by keyword and builds lines from the
 * project's memory areas. One CommandWriter serves the whole script, because it remembers the
 * files in use and where read data goes. Whatever can't be written faithfully, such as a range
 * that would be ignored, ends in a ProjectError. The other public functions put questions to the
 * same driver text and write nothing.
 */
#include "app/core/project/command_lines.h"

#include <algorithm>
#include <functional>
#include <set>

#include "comm/core/programmer_link.h"
#include "common/files.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {

namespace {

class CommandWriter {
 public:
  // The image takes its name first, so that no later read can overwrite it.
  CommandWriter(const Project& project, ScriptLines& lines) : project_(project), lines_(lines) {
    TakeFile(project.programmerImagePath);
  }

  bool Write(const CommandTag& command);  // false: that gave no command line
  void WriteByDriver(const std::string& lines);

 private:
  using Generator = void (CommandWriter::*)(const CommandTag&);
  struct Row {
    std::string_view keyword;
    Generator write;
  };
  static const Row kRows[];

  void PowerSupply(const CommandTag& command);
  void Connect(const CommandTag& command);
  void Run(const CommandTag& command);
  void Unprotect(const CommandTag& command);
  void Plain(const CommandTag& command);
  void Erase(const CommandTag& command);
  void Read(const CommandTag& command);
  void Range(const CommandTag& command);
  void Other(const CommandTag& command);

  void Command(const std::string& text) {
    lines_.Add(std::string(kCommandLine) + " -c " + text);
    written_ = true;
  }
  void TakeFile(std::string_view path);
  const MemoryArea& Area(const CommandTag& command) const;
  // Areas have four bytes a run in the volatile memory, in the order of the areas.
  std::uint32_t VolatileSlot(const MemoryArea& area) const;

  const Project& project_;
  ScriptLines& lines_;
  bool written_ = false;          // a line of the present command
  bool readsToVolatile_ = false;  // data read from the target goes to the programmer's memory
  std::set<std::string> files_;   // on the programmer: the image, and what is read into
};

// A keyword must match as a whole, in any case of letters. One without a row goes to Other, which
// passes it on with its option as it stands.
const CommandWriter::Row CommandWriter::kRows[] = {
    {"pps", &CommandWriter::PowerSupply},  {"connect", &CommandWriter::Connect},
    {"run", &CommandWriter::Run},          {"unprotect", &CommandWriter::Unprotect},
    {"protect", &CommandWriter::Plain},    {"erase", &CommandWriter::Erase},
    {"blankcheck", &CommandWriter::Range}, {"program", &CommandWriter::Range},
    {"verify", &CommandWriter::Range},     {"read", &CommandWriter::Read},
};

// A "-" stands for no option; an empty text would count as one.
bool HasOption(const CommandTag& command) {
  return command.option != "-";
}

bool CommandWriter::Write(const CommandTag& command) {
  const auto row = std::ranges::find_if(
      kRows, [&](const Row& r) { return EqualsIgnoreCase(r.keyword, command.keyword); });
  const Generator write = row == std::end(kRows) ? &CommandWriter::Other : row->write;
  // Cleared for each command, so that the result, and the check for missing sectors in Range,
  // don't see lines of the command before.
  written_ = false;
  (this->*write)(command);
  return written_;
}

void CommandWriter::WriteByDriver(const std::string& lines) {
  for (const std::string_view line : Split(lines, '\n')) {
    // The driver's own choice of an output file reserves that name too, so a clash with the image
    // or with another read is found.
    if (line.starts_with("#data -o set -c out -t file")) {
      TakeFile(GetOptionValue(line, "-f").value_or(""));
    }
  }
  lines_.Add(lines);
  readsToVolatile_ = false;  // they may have chosen another destination
}

void CommandWriter::PowerSupply(const CommandTag& command) {
  Command(command.keyword + " -v " + command.option);
}

void CommandWriter::Connect(const CommandTag& command) {
  Command(command.keyword + (HasOption(command) ? " --level 1" : ""));
}

void CommandWriter::Run(const CommandTag& command) {
  // The duration comes from the project, not from the command's option.
  Command(Format("%s -d %lu", command.keyword, project_.runTime));
}

void CommandWriter::Unprotect(const CommandTag& command) {
  lines_.Comment("Disables the software device protection and Erase all memories.");
  Plain(command);
}

void CommandWriter::Plain(const CommandTag& command) {
  Command(command.keyword);
}

void CommandWriter::Erase(const CommandTag& command) {
  // One line covers all memories here; any other option is left to Range, which works by sectors
  // or addresses.
  if (EqualsIgnoreCase(command.option, "all")) {
    Command(command.keyword + " -m all");
  } else {
    Range(command);
  }
}

void CommandWriter::Read(const CommandTag& command) {
  // An option on a read means that the data stays in the programmer's volatile memory; without one
  // it goes to a file. The destination line must come before the read lines that Range writes.
  if (HasOption(command)) {
    // The destination holds until it is changed, so consecutive reads to volatile memory set it
    // once.
    if (!readsToVolatile_) {
      lines_.Comment("Set volatile memory as destination of the programming data");
      lines_.Add("#data -o set -c out -t volatile");
    }
    readsToVolatile_ = true;
  } else {
    std::string file = Area(command).Step(AreaStep::Read).fileName;
    if (file.empty()) file = kUnnamedReadFile;
    // The name goes into the command line without quotes, so it must be usable as a single value.
    if (!IsCommandValue(file)) {
      throw ProjectError(file + ": Invalid name of a file to read into");
    }
    TakeFile(file);
    lines_.Comment(Format("Set %s file as destination of the programming data", file));
    lines_.Add(Format("#data -o set -c out -t file -f \\images\\%s", file));
    // Makes the next read to volatile memory set its destination again.
    readsToVolatile_ = false;
  }
  Range(command);
}

// Writes one line for each selected sector, or else one for each run of the area that the step's
// range touches. The sector selection belongs to the erase step, and the blank check follows it
// too; when there is one, the address range isn't used.
void CommandWriter::Range(const CommandTag& command) {
  const MemoryArea& area = Area(command);
  // Throws for a keyword that isn't a step of an area, so only such commands may be sent here.
  const AreaStep step = StepFromKeyword(command.keyword).value();
  const std::string& group = command.memoryGroup;
  const bool erases = step == AreaStep::Erase || step == AreaStep::BlankCheck;

  const auto& sectors = area.Step(AreaStep::Erase).sectors;
  if (erases && !sectors.empty()) {
    for (const std::uint32_t number : sectors) {
      const auto sector = area.Sector(number);
      // A number that the device doesn't have is passed over; it is an error only when no sector
      // is left.
      if (!sector) continue;
      Command(Format("%s -m %s -t h%04x -l h%04x", command.keyword, group, sector->start,
                     sector->size));
    }
    if (!written_) throw ProjectError(group + ": The device has none of the selected sectors");
    return;
  }

  const AddressRange range = area.RangeOf(step);
  const bool toVolatile = step == AreaStep::Read && HasOption(command);
  std::uint32_t slot = VolatileSlot(area);
  const std::string head =
      command.keyword + (HasOption(command) ? " -v " + command.option : "") + " -m " + group;
  for (const SectorRun& run : area.runs) {
    // Cuts the range to the run; both ends are inclusive. A range of h0800 to h17FF over runs
    // h0000 to h0FFF and h1000 to h1FFF gives "-t h0800 -l h0800" and "-t h1000 -l h0800".
    const std::uint32_t start = std::max(range.start, run.start);
    const std::uint32_t end = std::min(range.end, run.End());
    if (run.Length() == 0 || end < start) continue;
    std::string source;
    if (!erases) {
      // The place in the image keeps its distance from the start of the range: with range start
      // h8000 and source h0100, a run from h8400 has its data at h0500. Erasing and blank checks
      // have no data, hence no "-s".
      source = Format(" -s h%04x", toVolatile ? slot : start - (range.start - range.source));
    }
    if (toVolatile) slot += 4;
    Command(Format("%s%s -t h%04x -l h%04x", head, source, start, end - start + 1));
  }
}

void CommandWriter::Other(const CommandTag& command) {
  Command(command.keyword + (HasOption(command) ? " " + command.option : ""));
}

// A read begins its file anew.
void CommandWriter::TakeFile(std::string_view path) {
  // Only the last part of the path counts, in lower case, so "Data.bin" and "data.BIN" are the
  // same file.
  const std::string_view name = LastPathComponent(path);
  if (files_.insert(ToLower(name)).second) return;
  throw ProjectError(
      Format("%s: The project has this file for other data too. Type another name in the advanced "
             "settings, or untick one of the commands.",
             name));
}

const MemoryArea& CommandWriter::Area(const CommandTag& command) const {
  const MemoryArea* area = FindMemoryArea(project_.areas, command.memoryGroup);
  if (!area) throw ProjectError(command.memoryGroup + ": Unknown memory area");
  return *area;
}

// Four bytes for each run of the areas before this one: behind areas with 2 and 1 runs, the slot
// is 12. The area is recognised by its address, so it must be the project's own element and not a
// copy.
std::uint32_t CommandWriter::VolatileSlot(const MemoryArea& area) const {
  std::size_t runs = 0;
  for (const MemoryArea& other : project_.areas) {
    if (&other == &area) break;
    runs += other.runs.size();
  }
  return static_cast<std::uint32_t>(4 * runs);
}

// Writes the same steps twice, once for the sites in OK and once for those in error, so that both
// kinds are disconnected. Power goes off after the ISP lines are in tristate, and only if the
// script has it on.
void WriteDisconnection(ScriptLines& lines) {
  struct Block {
    const char *condition, *comment, *sites;
  };
  lines.Comment("Target disconnection ");
  for (const Block& block :
       {Block{"@if site_in_ok", "These commands will be executed for sites in OK", "ok"},
        Block{"@if site_in_error", "These commands will be executed for sites in ERR", "err"}}) {
    lines.Add(block.condition);
    lines.Comment(block.comment);
    lines.Add(Format("#site -o set -s %s", block.sites));
    lines.Comment("Sets ISP lines in tristate");
    lines.Add("#prog -o cmd -c disconnect");
    if (lines.PowerOn()) {
      lines.Comment("Power Supply off");
      lines.Add("#prog -o cmd -c pps -v off");
    }
    lines.Add("@endif");
  }
}

// Looks only at lines that begin with kCommandLine, and stops at the first one that holds.
// FindIgnoredRange relies on that stop to keep the first memory it finds.
bool AnyCommandLine(std::string_view lines, const std::function<bool(std::string_view)>& holds) {
  return std::ranges::any_of(Split(lines, '\n'), [&](std::string_view line) {
    return line.starts_with(kCommandLine) && holds(line);
  });
}

bool HasCommandLine(std::string_view lines) {
  return AnyCommandLine(lines, [](std::string_view) { return true; });
}

// Whether lines of the driver name a place in the image that their data comes from. Those that read
// name the place that it goes to.
bool TakeImageData(std::string_view lines) {
  return AnyCommandLine(lines, [](std::string_view line) {
    // The ending is compared, so a longer command name that ends in "read" is left out as well.
    return GetOptionValue(line, "-s") && !GetOptionValue(line, "-c").value_or("").ends_with("read");
  });
}

// `lines`: those that the driver writes for it.
bool NeedsImage(const std::string& command, const std::optional<CommandTag>& tag,
                std::string_view lines) {
  // "emulate": the device runs with the data without keeping it. The last three take theirs from a
  // part of the image of their own.
  constexpr std::string_view kKeywords[] = {
      "program", "verify", "emulate", "disable_jtag", "software_update", "software_update_hostif"};
  if (!tag || tag->keyword.empty()) {  // only its name shows it
    return std::ranges::any_of(
        kKeywords, [&](std::string_view keyword) { return ToLower(command).starts_with(keyword); });
  }
  return std::ranges::any_of(
             kKeywords,
             [&](std::string_view keyword) { return EqualsIgnoreCase(tag->keyword, keyword); }) ||
         TakeImageData(lines);
}

// The driver's lines know nothing of the user's ranges, nor does a command that erases all. This is
// the first memory with a range that would be ignored, or a null pointer.
const MemoryArea* FindIgnoredRange(const CommandTag& command, std::string_view lines,
                                   const MemoryAreas& areas) {
  // Commands that aren't a step of an area have no range that could be ignored.
  const auto step = StepFromKeyword(command.keyword);
  if (!step) return nullptr;
  const auto isChanged = [&](const MemoryArea& area) { return !area.HasUsualRange(*step); };
  if (EqualsIgnoreCase(command.option, "all")) {
    // A memory that can't be erased, such as OTP, has the range for its blank check.
    const bool erasesEach = !FindMemoryArea(areas, command.memoryGroup);
    // If the command's group names a known area, only areas that have this step as a command are
    // looked at; otherwise each one is.
    const auto found = std::ranges::find_if(areas, [&](const MemoryArea& area) {
      return (erasesEach || area.Step(*step).hasCommand) && isChanged(area);
    });
    return found == areas.end() ? nullptr : &*found;
  }
  const MemoryArea* changed = nullptr;
  AnyCommandLine(lines, [&](std::string_view line) {
    const auto address = ParseNumberText(GetOptionValue(line, "-t").value_or(""));
    // Some write fuses or read an identifier, in none of the areas; others cover several.
    const MemoryArea* area = FindMemoryArea(areas, GetOptionValue(line, "-m").value_or(""));
    // Without a known memory, a start and a length, the line can't be matched to an area, and the
    // search goes on.
    if (!area || !address || !GetOptionValue(line, "-l")) return false;
    // The programmer may know a memory by the name of another one: the user boot area as flash,
    // behind it. An address before the memory counts from its start.
    if (*address > area->WholeRange().end) area = FindMemoryArea(areas, command.memoryGroup);
    // The second lookup may have found nothing, so the pointer is tested again.
    if (area && isChanged(*area)) changed = area;
    return changed != nullptr;
  });
  return changed;
}

bool Erases(const CommandTag& command) {
  return StepFromKeyword(command.keyword) == AreaStep::Erase;
}

// No range may be ignored unseen.
void RefuseOwnRange(const CommandTag& command, const std::string& caption, std::string_view lines,
                    const MemoryAreas& areas) {
  const MemoryArea* changed = FindIgnoredRange(command, lines, areas);
  if (!changed) return;
  const AreaStep step = *StepFromKeyword(command.keyword);
  const AddressRange usual = changed->UsualStep(step).range;
  const bool checksBlank = step == AreaStep::BlankCheck;
  // The blank check follows the sectors chosen for erasing, so a selection there changes what it
  // covers too, and the message has to name that setting.
  const bool hasSectors = checksBlank && !changed->Step(AreaStep::Erase).sectors.empty();
  throw ProjectError(Format(
      "\"%s\" always covers the whole %s memory, but the advanced settings have another range "
      "for it. Set that back to %sStart Address H%08X, End Address H%08X%s, or untick the command.",
      caption, ToUpper(changed->name), hasSectors ? "\"Start/End Sector\", " : "", usual.start,
      usual.end, checksBlank ? "" : Format(", Source File Offset H%08X", usual.source)));
}

}  // namespace

// True only when the driver writes the command itself, has answered, and the answer has no command
// line. A failed question gives false, so it isn't taken for an idle command.
bool IsIdle(const DriverHost& drivers, const std::string& command) {
  const auto tag = GetCommandTag(drivers, command);
  if (!tag || !tag->byDriver) return false;
  const auto lines = drivers.ProgCmdGetDeviceInfo("EXE_TAG_PROGCMD", command);
  return lines && !HasCommandLine(*lines);
}

// Lists the ticked erase commands that would go beyond the user's range, as "\"A\", \"B\"" with
// their captions; empty when there are none. WriteProgrammingCommands doesn't refuse these, so a
// caller learns of them only here.
std::string FullErases(const Project& project, const DriverHost& drivers) {
  std::string captions;
  for (const std::string& name : CommandNames(drivers)) {
    const auto tag = GetCommandTag(drivers, name);
    if (!tag || !Erases(*tag) || !drivers.ProgCmdGetCheck(name).value_or(false)) continue;
    const std::string lines = tag->byDriver ? DriverLines(drivers, name) : "";
    if (!FindIgnoredRange(*tag, lines, project.areas)) continue;
    captions += Format(captions.empty() ? "\"%s\"" : ", \"%s\"",
                       drivers.ProgCmdGetCaption(name).value_or(""));
  }
  return captions;
}

// Ticks play no part here: the result covers the driver's whole list, in its order.
std::vector<std::string> CommandsWithImage(const DriverHost& drivers) {
  std::vector<std::string> commands = CommandNames(drivers);
  std::erase_if(commands, [&](const std::string& name) {
    const auto tag = GetCommandTag(drivers, name);
    return !NeedsImage(name, tag, tag && tag->byDriver ? DriverLines(drivers, name) : "");
  });
  return commands;
}

void WriteProgrammingCommands(const Project& project, const DriverHost& drivers,
                              ScriptLines& lines) {
  CommandWriter writer(project, lines);
  for (const std::string& name : CommandNames(drivers)) {
    if (!drivers.ProgCmdGetCheck(name).value_or(false)) continue;
    auto tag = GetCommandTag(drivers, name);
    if (!tag) throw ProjectError(name + ": The driver does not describe this command");
    // Asked once: a driver puts what it reads behind the results of the lines that it gave before.
    const std::string answer = tag->byDriver ? DriverLines(drivers, name) : "";
    // Without an image, ticked commands that take data from it are left out without an error.
    if (project.programmerImagePath.empty() && NeedsImage(name, tag, answer)) continue;
    const std::string caption = drivers.ProgCmdGetCaption(name).value_or("");
    // For a command that CommandWriter writes, the answer is empty, so only the option "all" can
    // lead to a refusal here; Range respects the user's addresses itself.
    if (!Erases(*tag)) RefuseOwnRange(*tag, caption, answer, project.areas);
    bool written = HasCommandLine(answer);
    if (tag->byDriver) {
      // Whole lines, each with its end; without the last one the answer was cut.
      if (!answer.empty() && answer.back() != '\n') {
        throw ProjectError(name + ": The driver could not write this command");
      }
      // Goes through the writer rather than straight to `lines`, so that its record of files and
      // destination stays right.
      writer.WriteByDriver(answer);
    } else {
      // Such a keyword brings its own duration. Cut to "run", it finds its row, and Run adds the
      // project's time; otherwise Other would send it unchanged.
      if (tag->keyword.find("run -d") != std::string::npos) tag->keyword = "run";
      lines.Comment(caption);
      written = writer.Write(*tag);
    }
    if (!written) {  // the sites would pass
      throw ProjectError(Format(
          "\"%s\" does nothing: the driver doesn't know the addresses of its memory. Untick it.",
          caption));
    }
  }
  // Comes last, after the lines of all commands, and is written even when no command was ticked.
  WriteDisconnection(lines);
}

}  // namespace qz
