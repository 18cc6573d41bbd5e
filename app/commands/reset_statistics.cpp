#include "app/commands/command.h"
#include "app/commands/commands.h"

namespace qz {

void ResetStatistics(CommandContext& context) {
  context.state.statistics = {};
}

}  // namespace qz
