#include "app/core/project/project_name.h"

#include "app/core/project/project_file.h"
#include "app/core/project/stored_paths.h"
#include "comm/core/programmer_link.h"
#include "common/files.h"
#include "common/text.h"

namespace qz {

bool IsValidProjectName(std::string_view name) {
  return !name.empty() && name.find_first_of(kInvalidNameCharacters) == std::string_view::npos &&
         !HasControlCharacter(name);
}

bool IsProjectNameTooLong(std::string_view name) {
  return !IsSendableName(std::string(name) + std::string(kProjectSuffix));
}

std::filesystem::path MakeProjectPath(const std::filesystem::path& workspace,
                                      std::string_view name) {
  for (const std::string_view folder : {kProjectsFolder, kImagesFolder}) {
    // Not the workspace itself: on a share that is away it would get a second one in its place.
    std::error_code ignored;  // the save will tell
    std::filesystem::create_directory(WorkspaceFolder(workspace, folder), ignored);
  }
  const auto folder = WorkspaceFolder(workspace, kProjectsFolder);
  const std::string file = std::string(name) + std::string(kProjectSuffix);
  return FindIgnoringCase(folder, file).value_or(folder / PathFromUtf8(file));
}

}  // namespace qz
