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

namespace {

std::vector<std::string_view> FileLines(std::string_view file) {
  auto lines = SplitLines(file);
  if (lines.back().empty()) lines.pop_back();
  return lines;
}

bool IsCheckLine(std::string_view line) {
  return line.find(kCheckLine) != std::string_view::npos;
}

std::string FileText(const Project& project, const ProjectState& state, const DriverHost& drivers) {
  const std::string program = BrandText(kProgramTitle, state) + ": " + kVersionText;
  std::string file;
  for (const std::string& line : WriteProjectScript(project, drivers, program)) {
    const auto stored = ToLatin1(line);
    if (!stored) throw ProjectError("This line holds characters that a project can't:\n" + line);
    file += *stored + "\r\n";
  }
  file += std::string(kCheckLine) + std::to_string(ProjectChecksum(file));
  return file;
}

}  // namespace

std::int32_t ProjectChecksum(std::string_view file) {
  std::uint32_t sum = 0;
  for (const std::string_view line : FileLines(file)) {
    if (IsCheckLine(line)) continue;
    for (const char c : line) sum += static_cast<unsigned char>(c);
  }
  return static_cast<std::int32_t>(sum);
}

std::int32_t StoredProjectChecksum(std::string_view file) {
  const std::size_t found = file.find(kCheckLine);
  if (found == std::string_view::npos) return 0;
  const std::string_view number = file.substr(found + kCheckLine.size());
  std::int32_t value = 0;
  std::from_chars(number.data(), number.data() + number.size(), value);
  return value;
}

bool SaveProject(const Project& project, const ProjectState& state, const DriverHost& drivers,
                 std::string& reason) {
  try {
    if (WriteFile(project.path, FileText(project, state, drivers))) return true;
    reason = PathToUtf8(project.path);
  } catch (const std::runtime_error& error) {
    reason = error.what();
  }
  return false;
}

Project ParseProject(std::string_view file, const std::filesystem::path& workspace) {
  Project project;
  project.present = true;
  for (const std::string_view line : FileLines(file)) project.lines.push_back(FromLatin1(line));
  ReadProjectLines(project, workspace);
  return project;
}

std::optional<Project> LoadProject(const std::filesystem::path& path, const ProjectState& state,
                                   DriverHost& drivers, Ui& ui) {
  const auto file = ReadFile(path);
  if (!file) return std::nullopt;
  Project project = ParseProject(*file, PathFromUtf8(state.settings.workspace));
  project.path = path;

  if (ProjectChecksum(*file) != StoredProjectChecksum(*file)) {
    project.wizardDisabled = !ui.Ask(
        StripProductWord("This Quazel! project file has been edited outside this program.\nDo you "
                         "still want to load the project while keeping the wizard enabled?",
                         state),
        "Error", MessageIcon::Question);
  }
  if (project.wizardDisabled) return project;

  try {
    ReadProjectScript(project, drivers, [&](const std::string& question) {
      return ui.Ask(question, "Error", MessageIcon::Question);
    });
  } catch (const std::runtime_error& error) {
    ui.Error(StripProductWord("This Quazel! project is incompatible with this Kelvarin version.\n" +
                                  std::string(error.what()) +
                                  "\n\nThe Project Settings Wizard will be disabled.",
                              state));
    project.wizardDisabled = true;
  }
  return project;
}

bool OpenProject(const std::filesystem::path& path, ProjectState& state, DriverHost& drivers,
                 Ui& ui) {
  auto project = LoadProject(path, state, drivers, ui);
  if (!project) {
    ui.Error(StripProductWord("Invalid Quazel! project file.", state));
    return false;
  }
  if (path != state.project.path || project->lines != state.project.lines) {
    state.ForgetResults();
    ui.Status({});
  }
  state.project = std::move(*project);
  ui.Refresh();
  return true;
}

}  // namespace qz
