#include "app/core/run/project_run.h"

#include "app/commands/commands.h"
#include "app/core/run/single_command.h"
#include "app/windows/main_window.h"
#include "common/windows/busy.h"

namespace qz {
namespace {

RunContext MakeRunContext(CommandContext& context) {
  return {
      .state = context.state,
      .options = LoadRunOptions(context.store),
      .drivers = context.drivers,
      .instrument = context.instrument,
      .log = context.log,
      .ui = context.ui,
  };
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
