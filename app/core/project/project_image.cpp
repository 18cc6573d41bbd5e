/*
 * Keeps a project's three views of its image in step: the local path, the path on the programmer
 * and the recipe for the image creator. SetImageRecipe is the one place that derives all of them,
 * and SetImageFile goes through it with a recipe made for the file. The recipe is stored relative
 * to the workspace, so it has to be expanded with the same workspace that it was stored with. The
 * rest describes the device's memory and reads checksums from file heads.
 */
#include "app/core/project/project_image.h"

#include <array>
#include <fstream>

#include "app/core/project/stored_paths.h"
#include "comm/core/programmer_link.h"
#include "common/container_head.h"
#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {

namespace {

std::string OnProgrammer(std::string_view path) {
  return path.empty() ? std::string() : "\\images\\" + std::string(LastPathComponent(path));
}

std::string AreaRequirements(const Project& project) {
  const std::string line = Repeat("\u00AF", 96);
  std::string text = Format("Image File Requirements for %s Device\r\n", project.target.device) +
                     line + "\r\n" + "Memory          Device Range               Buffer Range\r\n" +
                     line + "\r\n";
  for (const MemoryArea& area : project.areas) {
    for (const SectorRun& run : area.runs) {
      // Addresses count words, the buffer counts bytes. With 2 bytes per word, a run of 0x80 words
      // whose source is 0x100 gives h00000200-h000002FF; the last byte is included, hence the - 1.
      const std::uint32_t start = area.SourceOf(run.start) * area.BytesPerWord();
      const std::uint32_t length = run.Length() * area.BytesPerWord();
      text += Format("%-16sh%08X-h%08X        h%08X-h%08X\r\n", ToUpper(area.name), run.start,
                     run.End(), start, start + length - 1);
    }
  }
  return text;
}

}  // namespace

bool IsValidImagePath(std::string_view path) {
  const std::string file = PathToUtf8(PathFromUtf8(path).filename());
  // Colons and separators are allowed in the path as a whole. The backslash is tested in the name
  // again because not every system splits paths there.
  return path.find_first_of("|?*,;<>\"") == std::string_view::npos && !HasControlCharacter(path) &&
         IsCommandValue(file) && file.find('\\') == std::string::npos && ToLatin1(file);
}

void SetImageFile(Project& project, std::string_view path) {
  SetImageRecipe(project, Format("-generate -fileout \"%s\" -format QZI", path));
}

void SetImageRecipe(Project& project, std::string_view recipe) {
  project.imageRecipe = MakeWorkspaceRelative(recipe, project.workspace);
  // Read from the recipe as given, not from the stored one, whose names may be relative.
  project.imagePath = ImageFileFromRecipe(recipe);
  project.programmerImagePath = OnProgrammer(project.imagePath);
}

std::string UsableRecipe(const Project& project) {
  return ExpandWorkspacePath(project.imageRecipe, project.workspace);
}

void ChangeWorkspace(Project& project, const std::filesystem::path& workspace) {
  if (project.workspace == workspace) return;
  // Expanded while the project still has the old workspace; afterwards ".\\" would stand for the
  // new one.
  const std::string recipe = UsableRecipe(project);
  project.workspace = workspace;
  // A removed image has an empty path, and only its recipe is rewritten, so the image doesn't come
  // back by this.
  if (project.imagePath.empty() || project.imagePath == ImageFileFromRecipe(recipe)) {
    project.imageRecipe = MakeWorkspaceRelative(recipe, workspace);
  } else {
    SetImageFile(project, project.imagePath);  // an edited line named another one than the recipe
  }
}

void RemoveImage(Project& project) {
  project.imagePath.clear();
  project.programmerImagePath.clear();
}

std::string ImageRequirements(const Project& project, const DriverHost& drivers) {
  if (!project.target.IsSet()) return {};
  const std::string text = drivers.DevGetMemoryInfo().value_or("");
  return text.empty() && !project.areas.empty() ? AreaRequirements(project) : text;
}

bool IsImageSentUnasked(const Project& project) {
  const std::filesystem::path image = PathFromUtf8(project.imagePath);
  return LiesIn(image, project.workspace) || ReadImageFileChecksums(image);
}

std::optional<FileChecksums> ReadImageFileChecksums(const std::filesystem::path& path) {
  std::array<std::uint8_t, ContainerHead::kSize> bytes;
  std::ifstream file(path, std::ios::binary);
  // A file shorter than a head fails here and counts as one without checksums.
  if (!file.read(reinterpret_cast<char*>(bytes.data()), bytes.size())) return std::nullopt;
  const auto head = ContainerHead::Parse(bytes);
  for (const char* magic : {".fb2", ".qzd", ".qzi"}) {
    if (EqualsIgnoreCase(head->magic, magic)) {
      // Both are copied from the head, not computed over the file. Leading zeros are kept: 0x1A2B
      // becomes "00001A2B".
      return FileChecksums{Format("%08X", head->crc32), HexText(head->md5)};
    }
  }
  return std::nullopt;
}

}  // namespace qz
