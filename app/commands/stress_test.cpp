#include "app/tools/stress_test_dialog.h"

#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/main_window.h"

namespace qz {

void RunStressTest(CommandContext& context) {
  CQZ_StressTest(context.state, context.store, context.instrument, &context.window).exec();
}

}  // namespace qz
