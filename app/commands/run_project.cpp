#include "app/core/run/project_run.h"

#include "app/commands/commands.h"
#include "app/core/run/single_command.h"
#include "app/windows/main_window.h"
#include "common/windows/busy.h"

namespace qz {
namespace {

RunContext MakeRunContext(CommandContext& context) {
  return {context.state, LoadRunOptions(context.store), context.instrument, context.log,
          context.ui};
}

}  // namespace

void RunProjectFile(CommandContext& context) {
  const BusyScope busy;
  RunProject(MakeRunContext(context));
}

void RunProjectStep(CommandContext& context, ProjectStep step) {
  const BusyScope busy;
  RunSingleCommand(MakeRunContext(context), step);
}

}  // namespace qz
