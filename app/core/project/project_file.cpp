/*
 * Turns project files into the current project and back, and guards them with a sum over their
 * lines. Reading goes in two stages: ParseProject takes what the text tells by itself, then
 * SetUpDriver compares the sums and, unless the wizard is disabled, reads the script back through
 * the driver. MakeCurrent then replaces the project in the shared state; until that point the old
 * one stays there and can be compared with. Saving builds the whole text in memory, with the check
 * line last, before the file is touched.
 */
#include "app/core/project/project_file.h"

#include <charconv>

#include "app/core/project/script_lines.h"
#include "app/core/project/script_reader.h"
#include "app/core/project/script_writer.h"
#include "app/core/text/branding.h"
#include "common/files.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace fs = std::filesystem;

namespace {

std::vector<std::string_view> FileLines(std::string_view file) {
  auto lines = SplitLines(file);
  if (lines.back().empty()) lines.pop_back();
  return lines;
}

bool IsCheckLine(std::string_view line) {
  return line.find(kCheckLine) != std::string_view::npos;
}

// Loads the project's driver and sets it up. Without `ui` nothing is asked or told: then the answer
// about the project before holds, and the wizard asks when it opens.
void SetUpDriver(Project& project, std::string_view file, const ProjectState& state,
                 DriverHost& drivers, Ui* ui) {
  // The answer is whether to keep the wizard enabled. Without `ui` it is taken from the project
  // still in `state`, so this has to run before MakeCurrent replaces that one.
  const auto ask = [&](const std::string& question) {
    return ui ? ui->Ask(question, "Error", MessageIcon::Question) : !state.project.wizardDisabled;
  };
  if (ProjectChecksum(file) != StoredProjectChecksum(file)) {
    project.wizardDisabled = !ask(
        StripProductWord("This Quazel! project file has been edited outside this program.\nDo you "
                         "still want to load the project while keeping the wizard enabled?",
                         state));
  }
  // Set by the answer above or already by the file's own lines; either way the script isn't read
  // back.
  if (project.wizardDisabled) return;

  try {
    ReadProjectScript(project, drivers, ask);
  } catch (const std::runtime_error& error) {
    if (ui) {
      ui->Error(StripProductWord(
          "This Quazel! project is incompatible with this Kelvarin version.\n" +
              std::string(error.what()) + "\n\nThe Project Settings Wizard will be disabled.",
          state));
    }
    // The project is kept all the same: a script that can't be read back costs it the wizard, not
    // the loading.
    project.wizardDisabled = true;
  }
}

bool MakeCurrent(std::optional<Project> project, ProjectState& state, Ui& ui) {
  if (!project) {
    ui.Error(StripProductWord("Invalid Quazel! project file.", state));
    return false;
  }
  // Results belong to one path with one content, so reopening an unchanged file keeps them. The
  // comparison needs the old project and must precede the move.
  if (project->path != state.project.path || project->lines != state.project.lines) {
    state.ForgetResults();
    ui.Status({});
  }
  state.project = std::move(*project);
  ui.Refresh();
  return true;
}

std::string FileText(const Project& project, const ProjectState& state, const DriverHost& drivers) {
  const std::string program = BrandText(kProgramTitle, state) + ": " + kVersionText;
  std::string file;
  for (const std::string& line : WriteProjectScript(project, drivers, program)) {
    const auto stored = ToLatin1(line);
    if (!stored) throw ProjectError("This line holds characters that a project can't:\n" + line);
    file += *stored + "\r\n";
  }
  // The sum is taken before the check line is added, and that line gets no line break after it.
  file += std::string(kCheckLine) + std::to_string(ProjectChecksum(file));
  return file;
}

}  // namespace

// Adds up the bytes of all lines but check lines: a line "AB" adds 65 + 66 = 131. The unsigned sum
// wraps on overflow, and the result is negative once the top bit is set.
std::int32_t ProjectChecksum(std::string_view file) {
  std::uint32_t sum = 0;
  for (const std::string_view line : FileLines(file)) {
    if (IsCheckLine(line)) continue;
    // Where char is signed, a Latin-1 letter such as 0xE9 would count as -23 instead of 233.
    for (const char c : line) sum += static_cast<unsigned char>(c);
  }
  return static_cast<std::int32_t>(sum);
}

std::int32_t StoredProjectChecksum(std::string_view file) {
  const std::size_t found = file.find(kCheckLine);
  if (found == std::string_view::npos) return 0;
  const std::string_view number = file.substr(found + kCheckLine.size());
  std::int32_t value = 0;
  // Takes a minus sign too, as large sums are stored negative. Text that is no number leaves the
  // value at 0.
  std::from_chars(number.data(), number.data() + number.size(), value);
  return value;
}

bool SaveProject(const Project& project, const ProjectState& state, const DriverHost& drivers,
                 std::string& reason) {
  try {
    // FileText throws before WriteFile is called, so a project that can't be put into lines
    // doesn't reach the disk.
    if (WriteFile(project.path, FileText(project, state, drivers))) return true;
    reason = PathToUtf8(project.path);
  } catch (const std::runtime_error& error) {
    reason = error.what();
  }
  return false;
}

// The path stays empty here; callers that keep the project set it themselves.
Project ParseProject(std::string_view file, const fs::path& workspace) {
  Project project;
  project.present = true;
  for (const std::string_view line : FileLines(file)) project.lines.push_back(FromLatin1(line));
  project.workspace = workspace;
  ReadProjectLines(project);
  return project;
}

std::optional<Project> LoadProject(const fs::path& path, const fs::path& workspace,
                                   const ProjectState& state, DriverHost& drivers, Ui& ui) {
  const auto file = ReadFile(path);
  if (!file) return std::nullopt;
  Project project = ParseProject(*file, workspace);
  project.path = path;
  SetUpDriver(project, *file, state, drivers, &ui);
  return project;
}

bool OpenProject(const fs::path& path, ProjectState& state, DriverHost& drivers, Ui& ui) {
  return MakeCurrent(LoadProject(path, PathFromUtf8(state.settings.workspace), state, drivers, ui),
                     state, ui);
}

bool ReopenProject(ProjectState& state, DriverHost& drivers, Ui& ui) {
  // Uses the project's own workspace, not the one in the settings, which may have changed since;
  // relative names would then lead elsewhere.
  return MakeCurrent(LoadProject(state.project.path, state.project.workspace, state, drivers, ui),
                     state, ui);
}

std::optional<std::string> ReadCurrentProject(ProjectState& state, DriverHost& drivers, Ui& ui) {
  auto file = ReadFile(state.project.path);
  if (!file) return std::nullopt;
  Project project = ParseProject(*file, state.project.workspace);
  // Equal lines leave the current project and its driver alone, and only the text is returned.
  if (project.lines != state.project.lines) {
    project.path = state.project.path;
    SetUpDriver(project, *file, state, drivers, nullptr);
    MakeCurrent(std::move(project), state, ui);
  }
  return file;
}

}  // namespace qz
