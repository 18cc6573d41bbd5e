/*
 * Builds the text of a project script from a Project and the driver loaded for it. The sections
 * follow the order in which the reader needs them: device, image, driver settings, configuration
 * values, programming steps and last the wizard's own tags. Values come from the driver at the
 * time of writing, so it must already hold the target and choices of this project. Nothing is
 * written to disk here; the lines gather in a ScriptLines, and an error thrown on the way leaves
 * no partial result.
 */
#include "app/core/project/script_writer.h"

#include "app/core/drivers/programming_commands.h"
#include "app/core/programmer/driver_module.h"
#include "app/core/project/command_lines.h"
#include "app/core/project/script_lines.h"
#include "comm/core/programmer_link.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {

namespace {

constexpr char kWizardBanner[] = "/!///////////////////////////////////////////////////";

// Hands back its own argument, so that it can stand inside a Format call; the reference lasts as
// long as the argument. Text that can't be one command value ends the writing.
const std::string& Word(const std::string& text) {
  if (!IsCommandValue(text)) throw ProjectError(text + ": Invalid characters");
  return text;
}

void WriteLoad(const Target& target, const DriverHost& drivers, ScriptLines& lines) {
  const int sites = Need(drivers.CntGetMaxSites(), drivers);
  lines.Banner({"Loads target device driver"});
  std::string load = Format("%s -l %s%s -m %s -d %s", kLoadLine, Word(target.driver),
                            kDriverModuleSuffix, Word(target.manufacturer), Word(target.device));
  // The option is left out for 8 sites; a driver with 4 gets "--maxsites 4".
  if (sites != 8) load += Format(" --maxsites %d", sites);
  lines.Add(load);
}

void WriteConfiguration(const DriverHost& drivers, ScriptLines& lines) {
  lines.Add("#conf -o begin");
  // The driver gives no count: groups, and the values in each, are asked for by index from 0 until
  // an empty name comes back.
  for (int g = 0;; ++g) {
    const std::string group = Need(drivers.ConfGetGroupName(g), drivers);
    if (group.empty()) break;
    lines.Comment(group + " settings");
    const std::string notes = Need(drivers.ConfGetGroupNotes(group), drivers);
    if (!notes.empty()) lines.Comment(notes);
    for (int c = 0;; ++c) {
      const std::string name = Need(drivers.ConfGetGroupValueList(group, c), drivers);
      if (name.empty()) break;
      lines.Comment("Set " + Need(drivers.ConfGetCaption(name), drivers));
      const std::string value = Need(drivers.ConfGetValue(name), drivers);
      const std::string line = Format("%s -p %s -v %s", kConfSetLine, name, value);
      // The finished line is parsed again with the function that the reader uses. A value that
      // wouldn't come back unchanged ends the writing, as the next loading would otherwise give
      // the driver a different one.
      if (GetOptionValue(line, "-v") != value || HasControlCharacter(value)) {
        throw ProjectError(name + ": Invalid characters in " + value);
      }
      lines.Add(line);
    }
  }
  lines.Add(kConfEndLine);
}

void WriteCommandTags(const Project& project, const DriverHost& drivers, ScriptLines& lines) {
  for (const std::string& name : CommandNames(drivers)) {
    const bool checked = Need(drivers.ProgCmdGetCheck(name), drivers);
    const std::string time =
        EqualsIgnoreCase(name, "run") ? Format("-D %lu", project.runTime) : std::string();
    // The tick is written as 1 or 0, and the reader takes any number but 0 as ticked. Only "run"
    // has a time; for other commands that part is empty.
    lines.Add(Format("/! -W %s -P %s -V %d %s", kCommandTag, name, checked, time));
  }
}

// Only what differs from the area's own range and file is kept.
void WriteAreaTag(const MemoryArea& area, AreaStep step, ScriptLines& lines) {
  const StepRecord& record = area.Step(step);
  const std::string head = Format("/! -W %s -p %s -m %s", kAreaTag, StepKeyword(step), area.name);
  // With sectors chosen, the list takes the place of the range, and the line is written even if
  // the file is the usual one. Sectors 0, 10 and 255 become "00,0A,FF".
  if (step == AreaStep::Erase && !record.sectors.empty()) {
    std::string numbers;
    for (const std::uint32_t sector : record.sectors) {
      numbers += Format(numbers.empty() ? "%02X" : ",%02X", sector);
    }
    lines.Add(Format("%s -f %s -x %s", head, record.fileName, numbers));
    return;
  }
  const StepRecord usual = area.UsualStep(step);
  // A step without a line isn't touched by SetAreaStep, so after loading it has what the expansion
  // of the areas gave it.
  if (record.range == usual.range && EqualsIgnoreCase(record.fileName, usual.fileName)) return;
  // Hexadecimal without a prefix, as SetAreaStep reads these three numbers.
  lines.Add(Format("%s -s %X -e %X -t %X -f %s", head, record.range.start, record.range.end,
                   record.range.source, record.fileName));
}

void WriteWizardBlock(const Project& project, const DriverHost& drivers, ScriptLines& lines) {
  lines.Add(kWizardBanner);
  lines.Add("/!/ Reserved for Project Creation Wizard");
  lines.Add(kWizardBanner);
  WriteCommandTags(project, drivers, lines);
  for (const MemoryArea& area : project.areas) {
    // A line for each step that differs, so one area can give several lines or none.
    for (const AreaStep step : kAreaSteps) WriteAreaTag(area, step, lines);
  }
  const auto tag = [&](std::string_view word, const std::string& text) {
    // The reader takes the rest of the line as the text, so blanks may stay, but a line break
    // would cut it in two.
    if (HasControlCharacter(text)) throw ProjectError(text + ": Invalid characters");
    lines.Add(Format("/! -W %s %s", word, text));
  };
  tag(kRecipeTag, project.imageRecipe);
  tag(kDisplayDeviceTag, project.displayDevice);
  tag(kSocketAdapterTag, project.socketAdapter);
}

}  // namespace

std::vector<std::string> WriteProjectScript(const Project& project, const DriverHost& drivers,
                                            std::string_view program) {
  ScriptLines lines;
  const auto addAll = [&](const std::vector<std::string>& texts) {
    for (const std::string& text : texts) lines.Add(text);
  };

  lines.Banner({std::string(program)});
  WriteLoad(project.target, drivers, lines);

  lines.Banner({"Defines default source and destination file data"});
  // A project without an image gets the banner alone, and the reader then finds no image name.
  if (!project.programmerImagePath.empty()) {
    lines.Add(Format("%s -f %s", kImageInputLine, Word(project.programmerImagePath)));
  }

  lines.Banner({"Sets device-specific parameters", "These commands must NOT be modified by user"});
  lines.Add("#dev -o begin");
  addAll(Need(drivers.DevGetPrjSettingStrings(), drivers));
  lines.Add("#dev -o end");

  lines.Banner({"Sets target-specific parameters", "These commands CAN be modified by user"});
  WriteConfiguration(drivers, lines);
  lines.Comment("Drives relays outputs to CLOSE state");
  lines.Add("#relay -o close");

  lines.Banner({"Programming steps"});
  lines.Add("#prog -o begin");
  // Without memory areas there are no ranges to build commands from, so the driver's own command
  // lines are used.
  if (project.areas.empty()) {
    addAll(Need(drivers.ProgCmdGetPrjCommandStrings(), drivers));
  } else {
    WriteProgrammingCommands(project, drivers, lines);
  }
  lines.Add("#prog -o end");
  lines.Comment("Drives relays outputs to OPEN state");
  lines.Add("#relay -o open");

  // The block must come after the end of the configuration, where the reader builds the areas that
  // these tags name.
  WriteWizardBlock(project, drivers, lines);
  return lines.Take();
}

}  // namespace qz
