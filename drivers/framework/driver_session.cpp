#include "drivers/framework/driver_session.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "common/text.h"

namespace qz::driver {
namespace {

template <typename Row>
std::vector<const Row*> RowsOf(const std::vector<Row>& rows, const Device& device) {
  std::vector<const Row*> selected;
  for (const Row& row : rows) {
    if (Holds(row.when, device)) selected.push_back(&row);
  }
  return selected;
}

// The row that a table means by a name; a null pointer when the device doesn't have it.
const CommandRow* FindRow(const std::vector<CommandRow>& rows, std::string_view name,
                          const Device& device) {
  bool known = false;
  for (const CommandRow& row : rows) {
    if (row.name != name) continue;
    if (Holds(row.when, device)) return &row;
    known = true;
  }
  if (!known) throw std::logic_error(std::string(name) + ": no such command row");
  return nullptr;
}

}  // namespace

std::optional<DriverSession> DriverSession::Load(const DriverDefinition& definition,
                                                 Device device) {
  if (!ReadKeys(definition.keys, device) || !ReadMemories(definition.memories, device)) {
    return std::nullopt;
  }
  if (definition.accept && !definition.accept(device)) return std::nullopt;
  DriverSession session(definition, std::move(device));
  session.groups_ = RowsOf(definition.groups, session.device_);
  session.controls_ = RowsOf(definition.controls, session.device_);
  session.SetInitialValues();
  session.project_.powerIsOn = definition.powerIsOn;
  if (!session.SelectCommands()) return std::nullopt;
  return session;
}

void DriverSession::SetInitialValues() {
  for (const Control* control : controls_) {
    std::string value = control->initial(device_);
    const ValueRule& rule = control->rule;
    if (!control->initial.IsGiven() && !rule.shown.IsGiven()) {
      if (rule.kind == ValueRule::EditField) {
        value = device_.Database().Read("DEFAULTS", control->name);
      } else if (const auto choices = rule.choices(device_); !choices.empty()) {
        value = choices.front();
      }
    }
    device_.SetConf(control->name, std::move(value));
  }
}

// Run again when a control was set: a few drivers have other commands for another protocol. Check
// marks stay as long as the commands do.
bool DriverSession::SelectCommands() {
  std::vector<Command> selected;
  if (definition_->commandTables.empty()) {
    for (const CommandRow* row : RowsOf(definition_->commands, device_)) {
      selected.push_back({row, row->checked(device_) != 0});
    }
  } else {
    const auto& tables = definition_->commandTables;
    const auto table = std::find_if(tables.begin(), tables.end(), [this](const CommandTable& t) {
      return Holds(t.when, device_);
    });
    if (table == tables.end()) return false;
    for (std::string_view name : Tokens(table->rows, " \n")) {
      const bool checked = name.ends_with('*');
      if (checked) name.remove_suffix(1);
      const CommandRow* row = FindRow(definition_->commands, name, device_);
      if (row != nullptr) selected.push_back({row, checked});
    }
  }
  const auto sameRow = [](const Command& a, const Command& b) { return a.row == b.row; };
  if (!std::equal(selected.begin(), selected.end(), commands_.begin(), commands_.end(), sameRow)) {
    commands_ = std::move(selected);
  }
  return true;
}

const Control* DriverSession::FindControl(std::string_view name, std::string& error) const {
  for (const Control* control : controls_) {
    if (EqualsIgnoreCase(control->name, name)) return control;
  }
  error = std::string(name) + ": Invalid #conf name";
  return nullptr;
}

std::string DriverSession::ControlValue(const Control& control) const {
  const Text& shown = control.rule.shown;
  return shown.IsGiven() ? shown(device_) : device_.Conf(control.name);
}

std::vector<std::string> DriverSession::ControlChoices(const Control& control) const {
  return control.rule.choices(device_);
}

bool DriverSession::SetControl(std::string_view name, const std::string& value,
                               std::string& error) {
  const Control* control = FindControl(name, error);
  if (control == nullptr) return false;
  // Values become part of a project's lines, which a line end would break in two.
  if (HasControlCharacter(value)) {
    error = "Invalid characters";
    return false;
  }
  const ValueRule& rule = control->rule;
  const auto passes = [&](const ValueCheck& check, std::string& checked) {
    std::string reason;
    if (!check || check(device_, checked, reason)) return true;
    if (!reason.empty()) error = reason;
    return false;
  };
  std::string accepted = value;
  if (!passes(rule.check, accepted)) return false;
  if (rule.shown.IsGiven()) return true;
  if (ToUtf16(accepted).size() >= static_cast<std::size_t>(device_.Profile().textSize)) {
    error = std::string(name) + ": Value too long";
    return false;
  }
  Device changed = device_;
  changed.SetConf(control->name, std::move(accepted));
  if (control->afterSet) control->afterSet(changed);
  std::swap(device_, changed);
  if (!SelectCommands()) {
    std::swap(device_, changed);
    error = std::string(name) + ": No commands for this value";
    return false;
  }
  std::string given = value;
  return passes(rule.checkAfter, given);
}

DriverSession::Command* DriverSession::FindCommand(std::string_view name, std::string& error) {
  for (Command& command : commands_) {
    if (EqualsIgnoreCase(command.row->name, name)) return &command;
  }
  error = std::string(name) + ": Invalid CMD name";
  return nullptr;
}

// A host writes the settings first, then the commands: here a project begins.
bool DriverSession::EmitSettings(const LineSink& emit, std::string& error) {
  if (!definition_->settingsAreKnown) {
    error = device_.Text("DeviceCode") + ": The device settings are not known";
    return false;
  }
  project_ = {.powerIsOn = project_.powerIsOn};
  return std::all_of(definition_->settings.begin(), definition_->settings.end(),
                     [&](const SettingBlock& block) {
                       return !Holds(block.when, device_) ||
                              emit(SettingLine(block, device_, definition_->settingDigits));
                     });
}

bool DriverSession::EmitLines(const Lines& lines, const LineSink& emit) {
  const CommandContext context{device_, emit, project_};
  return std::all_of(lines.begin(), lines.end(),
                     [&](const CommandLines& part) { return part.emit(context); });
}

bool DriverSession::EmitCommands(const LineSink& emit) {
  project_ = {.powerIsOn = project_.powerIsOn};
  // A host may refuse the line that only sets the commands apart.
  if (device_.Profile().firstLine == EmptyFirstLine) emit("");
  EmitLines(definition_->firstLines, emit);
  for (const Command& command : commands_) {
    if (command.checked != 0 && !EmitLines(command.row->lines, emit)) return false;
  }
  return EmitDisconnection(emit);
}

bool DriverSession::EmitDisconnection(const LineSink& emit) const {
  std::vector<std::string> lines = {"// Target disconnection "};
  const auto add = [&](const char* condition, const char* comment, const char* sites) {
    lines.insert(lines.end(), {condition, comment, sites, definition_->tristateComment,
                               "#prog -o cmd -c disconnect"});
    if (project_.powerIsOn) {
      lines.insert(lines.end(), {definition_->powerOffComment, "#prog -o cmd -c pps -v off"});
    }
    lines.push_back("@endif");
  };
  add("@if site_in_ok", "// These commands will be executed for sites in OK", "#site -o set -s ok");
  add("@if site_in_error", "// These commands will be executed for sites in ERR",
      "#site -o set -s err");
  return std::all_of(lines.begin(), lines.end(), emit);
}

std::string DriverSession::RequirementsText() const {
  return BuildMemoryInfoText(definition_->requirements, device_);
}

}  // namespace qz::driver
