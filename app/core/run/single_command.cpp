/*
 * Reduces the current project to one step and runs the result as a temporary project.
 * RunSingleCommand reads the file and refuses with a message if it can't be read or lacks the
 * step. KeepSingleCommand then turns the other commands into comments, and the text goes to
 * RunTemporaryProject, so the user's own file is not written here.
 */
#include "app/core/run/single_command.h"

#include <algorithm>

#include "app/core/project/project_file.h"
#include "app/core/project/script_lines.h"
#include "app/core/state/ui.h"
#include "app/core/text/branding.h"
#include "common/files.h"
#include "common/text.h"

namespace qz {

std::string KeepSingleCommand(std::string_view file, ProjectStep step) {
  const std::string_view kept[] = {"pps", "connect", "disconnect",
                                   kProjectStepKeywords[static_cast<std::size_t>(step)]};
  std::string result;
  for (const std::string_view line : Split(file, '\n')) {
    const std::string_view command = WithoutIndent(line);
    // Lines that aren't commands stay untouched. Only the start of a command is compared, so
    // whatever follows the kept word doesn't matter.
    const bool keep =
        !command.starts_with(kCommandLine) || std::ranges::any_of(kept, [&](std::string_view word) {
          return command.starts_with(std::string(kCommandLine) + " -c " + std::string(word));
        });
    if (!keep) result += "// ";
    result.append(line).append("\n");
  }
  // Every line got a "\n", the last one too: "a\nb" became "a\nb\n", so one is taken off again.
  result.pop_back();
  return result;
}

bool RunSingleCommand(const RunContext& context, ProjectStep step) {
  const auto file = ReadCurrentProject(context.state, context.drivers, context.ui);
  if (!file) {
    RefuseRun(context, StripProductWord("Invalid Quazel! project file.", context.state));
    return false;
  }
  if (!context.state.project.HasStep(step)) {  // it was edited meanwhile
    RefuseRun(context, "The project file has no such command any more.");
    return false;
  }
  context.state.uploadPending = true;
  RunTemporaryProject(context, "projgen_temp" + PathToUtf8(context.state.project.path.extension()),
                      KeepSingleCommand(*file, step));
  return true;
}

}  // namespace qz
