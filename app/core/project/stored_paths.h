// File names in image recipes. A project file keeps those under the workspace as ".\folder\file",
// so that it can move with the workspace and between systems.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace qz {

// ".\" in place of the workspace, at the start of a file name only.
std::string MakeWorkspaceRelative(std::string_view recipe, const std::filesystem::path& workspace);

// Whether a project file, which is Latin-1, can hold the file's name.
bool IsStorablePath(std::string_view path, const std::filesystem::path& workspace);

// The way back, with the names that the files really have here. File names of another system stay
// as they are; such a file just counts as missing.
std::string ExpandWorkspacePath(std::string_view recipe, const std::filesystem::path& workspace);

// The file that the recipe makes; empty when it names none.
std::string ImageFileFromRecipe(std::string_view recipe);

// An existing folder of the workspace, whatever its letter case, or the name that it will get.
std::filesystem::path WorkspaceFolder(const std::filesystem::path& workspace,
                                      std::string_view name);
inline constexpr std::string_view kProjectsFolder = "projects";
inline constexpr std::string_view kImagesFolder = "images";

}  // namespace qz
