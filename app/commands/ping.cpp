#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/core/state/ui.h"

namespace qz {

void PingInstrument(CommandContext& context) {
  const bool answers = [&context] {  // the link is closed before the answer is shown
    return static_cast<bool>(
        InstrumentSession(context.instrument, context.state.settings, LinkNeed::Ping, context.ui));
  }();
  if (answers) {
    context.ui.Show("Successfull connection with the instrument.", "Ping the instrument",
                    MessageIcon::None);
  }
}

}  // namespace qz
