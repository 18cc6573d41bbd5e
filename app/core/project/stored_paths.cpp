/*
 * Rewrites the file names inside an image recipe, between full paths and the short form that
 * project files keep. One scanner, ChangeFileNames, walks the words of a recipe and calls a
 * function for each name that follows a file option; shortening, expanding and finding the output
 * file are three such functions. Blanks, quotes and other words are copied as they stand.
 */
#include "app/core/project/stored_paths.h"

#include <algorithm>
#include <functional>

#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {

namespace {

constexpr std::string_view kOutputOption = "-fileout";

using ChangeFileName = std::function<std::string(std::string_view option, std::string_view name)>;

// The recipe with each file name replaced by the answer of `change`.
std::string ChangeFileNames(std::string_view recipe, const ChangeFileName& change) {
  std::string result;
  std::string_view option;  // the word before
  std::size_t position = 0;
  while (position < recipe.size()) {
    if (recipe[position] == ' ') {
      result += recipe[position++];
      continue;
    }
    const bool quoted = recipe[position] == '"';
    if (quoted) result += recipe[position++];
    // Without a closing quote or a further blank, find gives npos, and the word then runs to the
    // end of the recipe.
    const std::size_t end = std::min(recipe.find(quoted ? '"' : ' ', position), recipe.size());
    const std::string_view word = recipe.substr(position, end - position);
    if (EqualsIgnoreCase(option, "-filein") || EqualsIgnoreCase(option, kOutputOption)) {
      result += change(option, word);
      // Cleared, so that one option takes one name and the word after it is copied.
      option = {};
    } else {
      result += word;
      // A word in quotes isn't taken for an option, even if it reads like one.
      option = quoted ? std::string_view() : word;
    }
    position = end;
    if (quoted && position < recipe.size()) result += recipe[position++];
  }
  return result;
}

bool IsSeparator(char c) {
  return c == '/' || c == '\\';
}

}  // namespace

std::string MakeWorkspaceRelative(std::string_view recipe, const std::filesystem::path& workspace) {
  // Separators at the end are dropped, so that the one after the workspace can be tested in the
  // name itself.
  std::string start = PathToUtf8(workspace);
  while (!start.empty() && IsSeparator(start.back())) start.pop_back();
  return ChangeFileNames(recipe, [&](std::string_view, std::string_view name) {
    // The separator test keeps a neighbour out: with the workspace "/w/a", "/w/a/images/x.bin"
    // becomes ".\images\x.bin", but "/w/ab/x.bin" stays as it is.
    if (start.empty() || !name.starts_with(start) || name.size() == start.size() ||
        !IsSeparator(name[start.size()])) {
      return std::string(name);
    }
    std::string stored = "." + std::string(name.substr(start.size()));
    std::ranges::replace(stored, '/', '\\');
    return stored;
  });
}

// Wraps the path in a small recipe to shorten it just as a real one. For a file under the
// workspace, letters outside Latin-1 in the workspace's own path therefore don't matter.
bool IsStorablePath(std::string_view path, const std::filesystem::path& workspace) {
  return ToLatin1(MakeWorkspaceRelative(Format("%s \"%s\"", kOutputOption, path), workspace))
      .has_value();
}

std::string ExpandWorkspacePath(std::string_view recipe, const std::filesystem::path& workspace) {
  return ChangeFileNames(recipe, [&](std::string_view, std::string_view name) {
    if (!name.starts_with(".\\")) return std::string(name);
    name.remove_prefix(2);
    // The file itself may be missing, or not made yet.
    const std::string_view file = LastPathComponent(name);
    // For "images\x.bin" the folder part is "images\", with its separator. Folder and file are
    // looked up apart, so the folder's real name is used even when the file is missing.
    const std::filesystem::path folder =
        WorkspaceFolder(workspace, name.substr(0, name.size() - file.size()));
    return PathToUtf8(FindIgnoringCase(folder, file).value_or(folder / PathFromUtf8(file)));
  });
}

std::string ImageFileFromRecipe(std::string_view recipe) {
  std::string file;
  // Used for the calls alone: the changed recipe is thrown away. With several output options the
  // last one counts.
  ChangeFileNames(recipe, [&](std::string_view option, std::string_view name) {
    if (EqualsIgnoreCase(option, kOutputOption)) file = name;
    return std::string();
  });
  return file;
}

std::filesystem::path WorkspaceFolder(const std::filesystem::path& workspace,
                                      std::string_view name) {
  if (const auto found = FindIgnoringCase(workspace, name)) return *found;
  std::string local(name);
  // The stored form has backslashes, which aren't separators on every system, so they are turned
  // before the path is made.
  std::ranges::replace(local, '\\', '/');
  return workspace / PathFromUtf8(local);
}

}  // namespace qz
