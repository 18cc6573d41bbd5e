#include "app/commands/command.h"

#include <stdexcept>

#include "common/files.h"

namespace qz {

const Command& FindCommand(CommandId id) {
  for (const Command& command : CommandTable()) {
    if (command.id == id) return command;
  }
  throw std::out_of_range("No command " + std::to_string(static_cast<int>(id)));
}

bool CommandOffered(const Command& command, const ProjectState& state) {
  return !command.offered || command.offered(state);
}

bool CommandEnabled(const Command& command, const ProjectState& state) {
  return !state.running && (!command.enabled || command.enabled(state));
}

void RunCommand(const Command& command, CommandContext& context) {
  if (command.log) {
    context.log.OperatorCommand(command.log,
                                command.logsProject ? PathToUtf8(context.state.project.path) : "");
  }
  if (InstrumentSession session(context.instrument, context.state.settings, command.link,
                                context.ui);
      session) {
    command.run(context);
  }
  if (command.logsEnd) context.log.OperatorCommand("End Execution");
  if (command.changesProject) context.state.uploadPending = true;
}

std::pair<std::string, std::string> SplitMenuText(const std::string& text) {
  const auto tab = text.find('\t');
  if (tab == std::string::npos) return {text, {}};
  return {text.substr(0, tab), text.substr(tab + 1)};
}

}  // namespace qz
