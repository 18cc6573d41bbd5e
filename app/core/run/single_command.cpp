#include "app/core/run/single_command.h"

#include <algorithm>
#include <cstdlib>

#include "app/core/project/project_file.h"
#include "app/core/project/script_lines.h"
#include "app/core/state/ui.h"
#include "app/core/text/branding.h"
#include "common/files.h"
#include "common/text.h"

namespace qz {
namespace {

namespace fs = std::filesystem;

// A folder of its own, so that no project of the user's is overwritten.
class TemporaryFolder {
 public:
  TemporaryFolder() {
    std::error_code error;
    std::string name = (fs::temp_directory_path(error) / "projgen_XXXXXX").string();
    if (mkdtemp(name.data())) path_ = name;
  }
  ~TemporaryFolder() {
    std::error_code ignored;
    if (!path_.empty()) fs::remove_all(path_, ignored);
  }
  TemporaryFolder(const TemporaryFolder&) = delete;
  TemporaryFolder& operator=(const TemporaryFolder&) = delete;

  const fs::path& Path() const { return path_; }

 private:
  fs::path path_;
};

}  // namespace

std::string KeepSingleCommand(std::string_view file, ProjectStep step) {
  const std::string_view kept[] = {"pps", "connect", "disconnect",
                                   kProjectStepKeywords[static_cast<std::size_t>(step)]};
  std::string result;
  for (const std::string_view line : Split(file, '\n')) {
    const std::string_view command = WithoutIndent(line);
    const bool keep =
        !command.starts_with(kCommandLine) || std::ranges::any_of(kept, [&](std::string_view word) {
          return command.starts_with(std::string(kCommandLine) + " -c " + std::string(word));
        });
    if (!keep) result += "// ";
    result.append(line).append("\n");
  }
  result.pop_back();
  return result;
}

bool RunSingleCommand(const RunContext& context, ProjectStep step) {
  const fs::path& project = context.state.project.path;
  const auto file = ReadFile(project);
  if (!file) {
    context.ui.Error(StripProductWord("Invalid Quazel! project file.", context.state));
    return false;
  }
  if (!ParseProject(*file, {}).HasStep(step)) {  // it was edited meanwhile
    context.ui.Error("The project file has no such command any more.\nOpen the project again.");
    return false;
  }
  const TemporaryFolder folder;
  const fs::path temporary = folder.Path() / ("projgen_temp" + project.extension().string());
  if (folder.Path().empty() || !WriteFile(temporary, KeepSingleCommand(*file, step))) {
    context.ui.Error("Could not create project file.");
    return false;
  }
  context.state.uploadPending = true;
  RunProject(context, temporary, true);
  return true;
}

}  // namespace qz
