/*
 * Walks the workspace's projects folder with its subfolders and collects the projects whose image
 * is the given one, leaving out the project asked about. Cheap tests come first: the suffix, the
 * kind of file, then a search of the raw text for the image's name. Files that pass are parsed
 * without a driver, and the image path found there decides.
 */
#include "app/core/project/image_users.h"

#include <algorithm>

#include "app/core/project/project_file.h"
#include "app/core/project/stored_paths.h"
#include "common/files.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace fs = std::filesystem;

namespace {

// Names in any letter case are one image, as on the programmer's card.
bool IsSameImage(const fs::path& a, const fs::path& b) {
  // A path that doesn't exist gives an error here, not an exception; then the normalized names
  // decide.
  std::error_code error;
  return fs::equivalent(a, b, error) ||
         EqualsIgnoreCase(PathToUtf8(a.lexically_normal()), PathToUtf8(b.lexically_normal()));
}

}  // namespace

std::vector<std::string> OtherImageUsers(std::string_view image, const fs::path& project,
                                         const fs::path& workspace) {
  std::vector<std::string> users;
  const std::string name = ToLatin1(LastPathComponent(image)).value_or("");
  const fs::path folder = WorkspaceFolder(workspace, kProjectsFolder);
  std::error_code error;
  for (fs::recursive_directory_iterator
           entry(folder, fs::directory_options::skip_permission_denied, error),
       end;
       !error && entry != end; entry.increment(error)) {
    const fs::path& path = entry->path();
    // Kept apart from the walk's own error, so that trouble with one file doesn't end the loop.
    std::error_code ignored;
    if (!EqualsIgnoreCase(PathToUtf8(path.extension()), kProjectSuffix) ||
        !entry->is_regular_file(ignored) || fs::equivalent(path, project, ignored))
      continue;
    const auto file = ReadFile(path);
    // Few of many projects have to be taken apart.
    if (!file || FindIgnoreCase(*file, name) == std::string::npos) continue;
    if (IsSameImage(PathFromUtf8(ParseProject(*file, workspace).imagePath), PathFromUtf8(image)))
      users.push_back(PathToUtf8(path.lexically_relative(folder).replace_extension()));
  }
  std::ranges::sort(users);
  return users;
}

}  // namespace qz
