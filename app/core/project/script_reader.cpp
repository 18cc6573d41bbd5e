/*
 * Reads the lines of a project script back into a Project, along two separate paths. One takes the
 * target, image, tags and steps straight from the text and asks no driver, so a missing option
 * becomes empty text. The other sends the same lines in order through a ScriptReader, which loads
 * the device, hands it the configuration values and then applies the wizard's tags. Order counts
 * there: values and command ticks go to the device that the load line brought in, and area tags
 * look for the memory areas that are built at the end of the configuration block.
 */
#include "app/core/project/script_reader.h"

#include "app/core/drivers/programming_commands.h"
#include "app/core/project/command_lines.h"
#include "app/core/project/programming_steps.h"
#include "app/core/project/project_image.h"
#include "app/core/project/script_lines.h"
#include "app/core/project/stored_paths.h"
#include "common/files.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {

namespace {

// Used when the tag of the "run" command has no -D option.
constexpr std::uint32_t kDefaultRunTime = 3000;

// Cuts at the first dot, so "abc.x.y" gives "abc"; without a dot, find returns npos and the whole
// name stays.
std::string WithoutExtension(const std::string& name) {
  return name.substr(0, name.find('.'));
}

// The text of a tag line such as "/! -W CMDLINE <text>", or nothing for another line.
std::optional<std::string> TagText(std::string_view line, std::string_view word) {
  const std::string start = std::string(kTagStart) + " -W " + std::string(word);
  if (!StartsWithIgnoreCase(line, start)) return std::nullopt;
  const std::string_view rest = line.substr(start.size());
  // The word must end here: for the word CMDLINE, a line that goes on as CMDLINES is another tag.
  // Nothing at all after the word is still a match, with empty text.
  if (!rest.empty() && rest.front() != ' ') return std::nullopt;
  return std::string(Trim(rest));
}

// Keeps references to what it is given, goOn_ included, so the project, the drivers and the
// function must outlive the reader.
class ScriptReader {
 public:
  ScriptReader(Project& project, DriverHost& drivers,
               const std::function<bool(const std::string&)>& goOn)
      : project_(project), drivers_(drivers), goOn_(goOn) {}

  // False: the line can't be accepted.
  bool Read(const std::string& line);

 private:
  bool Load(const std::string& line);
  bool SetValue(const std::string& line);
  bool Tag(const std::string& line);
  bool CheckCommand(const std::string& line);
  void SetAreaStep(const std::string& line);

  bool AskToGoOn(const std::string& line) {
    return goOn_("Error on " + line +
                 "\nThis line was not recognized when loading the project.\nContinue anyway?");
  }

  Project& project_;
  DriverHost& drivers_;
  const std::function<bool(const std::string&)>& goOn_;
};

bool ScriptReader::Read(const std::string& line) {
  const auto begins = [&](std::string_view start) { return StartsWithIgnoreCase(line, start); };
  if (begins("//")) return true;
  if (begins(kLoadLine)) return Load(line);
  if (begins(kConfEndLine)) {
    // By now the driver has the values from the lines above, and the areas are built from it in
    // that state. SetAreaStep finds its area in this list, so area tags have to come further down.
    project_.areas = ExpandMemoryAreas(drivers_);
    return true;
  }
  if (begins(kConfSetLine)) return SetValue(line);
  // Nothing is taken from these lines, but one without a value is refused.
  if (begins("@error -o set") || begins("@log -o set"))
    return GetOptionValue(line, "-v").has_value();
  // Tested ahead of the tags, because Tag refuses a line that has no -W option.
  if (begins(kWizardComment)) return true;
  if (begins(kTagStart)) return Tag(line);
  if (begins(kImageInputLine)) return GetOptionValue(line, "-f").has_value();
  // Lines of any other kind are accepted unread, so a command that the reader doesn't know doesn't
  // stop the loading.
  return true;
}

bool ScriptReader::Load(const std::string& line) {
  const auto module = GetOptionValue(line, "-l");
  const auto manufacturer = GetOptionValue(line, "-m");
  const auto device = GetOptionValue(line, "-d");
  if (!module || !manufacturer || !device) return false;
  // Stored before the driver is tried: when LoadDevice fails, the line is refused but the project
  // already has the new target.
  project_.target = {*manufacturer, *device, WithoutExtension(*module)};
  if (!drivers_.LoadDevice(project_.target)) return false;
  // The file doesn't tell what was chosen before its image went: the driver's own choice stands in.
  ChooseCommandsByImage(project_, drivers_);
  return true;
}

bool ScriptReader::SetValue(const std::string& line) {
  const auto name = GetOptionValue(line, "-p");
  const auto value = GetOptionValue(line, "-v");
  if (!name || !value) return false;
  // The question comes up only after the driver has refused the value; a "no" makes the line
  // unacceptable and ends the loading.
  return drivers_.ConfSetValue(*name, *value) || AskToGoOn(line);
}

bool ScriptReader::Tag(const std::string& line) {
  const auto word = GetOptionValue(line, "-W");
  if (!word) return false;
  if (StartsWithIgnoreCase(*word, kCommandTag)) return CheckCommand(line);
  if (StartsWithIgnoreCase(*word, kAreaTag)) SetAreaStep(line);
  // Recipe, display device and socket adapter tags pass through here untouched; ReadProjectLines
  // takes their text.
  return true;
}

bool ScriptReader::CheckCommand(const std::string& line) {
  const auto name = GetOptionValue(line, "-P");
  const auto value = GetOptionValue(line, "-V");
  if (!name || !value) return false;
  // Older versions ticked commands that do nothing, and now they would be refused.
  const bool checked = ReadDigits(*value, 10) != 0 && !IsIdle(drivers_, *name);
  // When the user goes on after a refusal, the rest of the line still counts, so the run time
  // below is taken all the same.
  if (!drivers_.ProgCmdSetCheck(*name, checked) && !AskToGoOn(line)) return false;
  if (EqualsIgnoreCase(*name, "run")) {
    const auto time = GetOptionValue(line, "-D");
    // "-D 5000" gives 5000, and a line without -D gives kDefaultRunTime, not the time that the
    // project had before.
    project_.runTime = time ? ReadDigits(*time, 10) : kDefaultRunTime;
  }
  return true;
}

void ScriptReader::SetAreaStep(const std::string& line) {
  const auto step = StepFromKeyword(GetOptionValue(line, "-p").value_or(""));
  MemoryArea* area = FindMemoryArea(project_.areas, GetOptionValue(line, "-m").value_or(""));
  // A step or an area that isn't known here is skipped without a question, and Tag still accepts
  // the line.
  if (!step || !area) return;
  area->name = *GetOptionValue(line, "-m");  // written again in the same letter case
  StepRecord& record = area->Step(*step);
  const auto setNumber = [&](const char* option, std::uint32_t& number) {
    // An option that is missing leaves the number that the area already had; the numbers are
    // hexadecimal, so "-e FF" gives 255.
    if (const auto value = GetOptionValue(line, option)) number = ReadDigits(*value, 16);
  };
  setNumber("-s", record.range.start);
  setNumber("-e", record.range.end);
  setNumber("-t", record.range.source);
  // Unlike the range, the sectors don't outlast a line without their option: no -x means no
  // sectors. "-x 00,0A" gives 0 and 10.
  record.sectors.clear();
  if (const auto sectors = GetOptionValue(line, "-x")) {
    for (const std::string_view number : Tokens(*sectors, ",")) {
      record.sectors.push_back(ReadDigits(number, 16));
    }
  }
  if (const auto file = GetOptionValue(line, "-f")) record.fileName = *file;
}

}  // namespace

void ReadProjectLines(Project& project) {
  for (const std::string_view text : project.lines) {
    const std::string_view line = WithoutIndent(text);
    if (StartsWithIgnoreCase(line, kLoadLine)) {
      const std::string module = GetOptionValue(line, "-l").value_or("");
      // The module keeps its extension here, while the target gets the name cut at its first dot.
      project.driverModule = LastPathComponent(module);
      project.target = {GetOptionValue(line, "-m").value_or(""),
                        GetOptionValue(line, "-d").value_or(""), WithoutExtension(module)};
    } else if (StartsWithIgnoreCase(line, kImageInputLine)) {
      project.programmerImagePath = GetOptionValue(line, "-f").value_or("");
    } else if (const auto recipe = TagText(line, kRecipeTag)) {
      project.imageRecipe = *recipe;
    } else if (const auto device = TagText(line, kDisplayDeviceTag)) {
      project.displayDevice = *device;
    } else if (const auto adapter = TagText(line, kSocketAdapterTag)) {
      project.socketAdapter = *adapter;
    }
    for (std::size_t step = 0; step < kProjectStepKeywords.size(); ++step) {
      const std::string start =
          std::string(kCommandLine) + " -c " + std::string(kProjectStepKeywords[step]);
      // Checked for each line, whatever the tests above found. The match needs the exact letter
      // case and single blanks, and a step once set isn't cleared by later lines.
      if (line.starts_with(start)) project.steps[step] = true;
    }
  }

  // The recipe may outlive the project's image, and an edited line may name another one.
  const std::string_view name = LastPathComponent(project.programmerImagePath);
  // Without an image line the recipe isn't looked at, and imagePath stays as it was.
  if (name.empty()) return;
  project.imagePath = ImageFileFromRecipe(UsableRecipe(project));
  // Just the file names are compared, without regard to letter case. If they differ, the name in
  // the image line wins and is looked up in the images folder; a file that isn't there still gets
  // the path that it would have.
  if (!EqualsIgnoreCase(LastPathComponent(project.imagePath), name)) {
    const auto folder = WorkspaceFolder(project.workspace, kImagesFolder);
    project.imagePath =
        PathToUtf8(FindIgnoringCase(folder, name).value_or(folder / PathFromUtf8(name)));
  }
}

void ReadProjectScript(Project& project, DriverHost& drivers,
                       const std::function<bool(const std::string& question)>& goOn) {
  drivers.CloseDevice();  // a file that loads none must not get that of the project before
  ScriptReader reader(project, drivers, goOn);
  int number = 0;
  for (const std::string& line : project.lines) {
    ++number;
    // The reader gets the line without its indent, while the error shows it as it stands in the
    // file, counted from 1.
    if (!reader.Read(std::string(WithoutIndent(line)))) {
      throw ProjectError(Format("Project loading error on line %d\n%s", number, line));
    }
  }
}

}  // namespace qz
