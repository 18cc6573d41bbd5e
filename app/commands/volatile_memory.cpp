#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/tools/volatile_memory_dialog.h"
#include "app/windows/main_window.h"

namespace qz {

void ShowVolatileMemory(CommandContext& context) {
  CQZ_VolatileMem(context.state, context.instrument, &context.window).exec();
}

}  // namespace qz
