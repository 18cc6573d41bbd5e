// Project files (.qzp): Latin-1 lines, the last one with a sum over the others that tells whether
// the file was edited outside the program.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "app/core/drivers/driver_host.h"
#include "app/core/project/project.h"
#include "app/core/state/project_state.h"
#include "app/core/state/ui.h"

namespace qz {

inline constexpr std::string_view kProjectSuffix = ".qzp";

// The sum over the lines of a project file, and the one that its check line holds (0 without).
std::int32_t ProjectChecksum(std::string_view file);
std::int32_t StoredProjectChecksum(std::string_view file);

// Writes the project to its path. On failure `reason` tells why, and the old file stays.
bool SaveProject(const Project& project, const ProjectState& state, const DriverHost& drivers,
                 std::string& reason);

// The project that the text of a file tells by itself, without a driver.
Project ParseProject(std::string_view file, const std::filesystem::path& workspace);

// The project of the file, with its driver loaded and set up. The user is asked about a file that
// was edited; one that can't be read back has its wizard disabled. Nothing when the file can't be
// opened.
std::optional<Project> LoadProject(const std::filesystem::path& path,
                                   const std::filesystem::path& workspace,
                                   const ProjectState& state, DriverHost& drivers, Ui& ui);

// "Load Project": makes the file the current project, or tells that it is none and keeps the old.
bool OpenProject(const std::filesystem::path& path, ProjectState& state, DriverHost& drivers,
                 Ui& ui);
// The same for the file of the current project, whose image stays where it lay.
bool ReopenProject(ProjectState& state, DriverHost& drivers, Ui& ui);

// What is in the current project's file now, for a run. When somebody else has saved it, the new
// project becomes the current one first, without any question. Nothing when it can't be read.
std::optional<std::string> ReadCurrentProject(ProjectState& state, DriverHost& drivers, Ui& ui);

}  // namespace qz
