// The current project: all that "New Project" empties and that opening a project file fills.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "app/core/drivers/memory_areas.h"
#include "app/core/drivers/target.h"

namespace qz {

// The steps that can be run alone, in the order of the menu.
enum class ProjectStep { Connect, Erase, BlankCheck, Program, Verify, Read };
inline constexpr std::array<std::string_view, 6> kProjectStepKeywords = {
    "connect", "erase", "blankcheck", "program", "verify", "read"};

// All texts are UTF-8.
struct Project {
  std::filesystem::path path;   // of the project file; empty: no project
  bool present = false;         // the file was saved or opened
  bool wizardDisabled = false;  // the file can be run, but the wizard must not change it

  // From the file's own lines, with the wizard disabled too.
  std::vector<std::string> lines;
  std::array<bool, kProjectStepKeywords.size()> steps{};
  std::string driverModule;  // with its extension: "tgt_x.qzd"

  Target target;
  std::string displayDevice;  // edition 2: the name that people know the device by
  std::string socketAdapter;  // edition 2

  // Where file names that begin with ".\\" lie: the user may choose another workspace while the
  // project is open.
  std::filesystem::path workspace;
  std::string imagePath;            // local image file; empty: project without image
  std::string programmerImagePath;  // the same file on the programmer: "\images\<name>"
  std::string imageRecipe;          // as stored: ".\\" stands for the workspace (stored_paths.h)

  // Programming commands to choose again when the project gets an image.
  std::vector<std::string> commandsAwaitingImage;

  std::uint32_t runTime = 0;  // of the "run" command, in milliseconds
  MemoryAreas areas;

  bool HasStep(ProjectStep step) const { return steps[static_cast<std::size_t>(step)]; }
};

}  // namespace qz
