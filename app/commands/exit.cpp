#include "app/commands/commands.h"
#include "app/windows/main_window.h"

namespace qz {

void Exit(CommandContext& context) {
  context.window.close();
}

}  // namespace qz
