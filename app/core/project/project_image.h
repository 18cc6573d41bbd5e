// The image file of a project.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "app/core/drivers/driver_host.h"
#include "app/core/project/project.h"

namespace qz {

// Whether the programmer can take the file: its name becomes a word of commands.
bool IsValidImagePath(std::string_view path);

// Takes an existing image file, or the one that a recipe of the image creator makes.
void SetImageFile(Project& project, std::string_view path);
void SetImageRecipe(Project& project, std::string_view recipe);
// The recipe with the file names of this system, for the image creator.
std::string UsableRecipe(const Project& project);
// Before the project is saved with another workspace: all files stay where they lie.
void ChangeWorkspace(Project& project, const std::filesystem::path& workspace);
// The recipe stays, for a later change of mind.
void RemoveImage(Project& project);

// What the image creator shows about the device: the driver's own text, else one of the memory
// areas; empty when neither is known.
std::string ImageRequirements(const Project& project, const DriverHost& drivers);

// Whether the project may send its image file unasked: it is an image, or lies in the workspace. A
// recipe from somebody else can name any file of the user.
bool IsImageSentUnasked(const Project& project);

struct FileChecksums {
  std::string crc32, md5;  // hexadecimal, as the file's head holds them
};
// Of an image file, driver module or firmware file; nothing for any other.
std::optional<FileChecksums> ReadImageFileChecksums(const std::filesystem::path& path);

}  // namespace qz
