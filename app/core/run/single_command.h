#pragma once

#include <string>
#include <string_view>

#include "app/core/project/project.h"
#include "app/core/run/project_run.h"

namespace qz {

// Runs the current project with one of its steps only. False when its file lacks the step.
bool RunSingleCommand(const RunContext& context, ProjectStep step);

// The project file with all other steps commented out. The target is still connected, supplied and
// released.
std::string KeepSingleCommand(std::string_view file, ProjectStep step);

}  // namespace qz
