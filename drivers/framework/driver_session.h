// One loaded device with everything that the user has set for it.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// The functions that answer bool leave the reason of a false in `error`, which otherwise keeps its
// text.
class DriverSession {
 public:
  // Nothing when the section lacks a key or the driver doesn't support the device.
  static std::optional<DriverSession> Load(const DriverDefinition& definition, Device device);

  const std::vector<const ControlGroup*>& Groups() const { return groups_; }
  const std::vector<const Control*>& Controls() const { return controls_; }
  const Control* FindControl(std::string_view name, std::string& error) const;
  std::string ControlValue(const Control& control) const;
  std::vector<std::string> ControlChoices(const Control& control) const;
  std::string Say(const Text& text) const { return text(device_); }
  bool SetControl(std::string_view name, const std::string& value, std::string& error);

  struct Command {
    const CommandRow* row;
    int checked;
  };
  const std::vector<Command>& Commands() const { return commands_; }
  Command* FindCommand(std::string_view name, std::string& error);

  // Pass the lines of a project; they stop at the first one that `emit` refuses.
  bool EmitSettings(const LineSink& emit, std::string& error);
  bool EmitCommands(const LineSink& emit);

  std::string RequirementsText() const;
  bool AnswerQuery(std::string_view query, const std::string& argument, std::string& answer,
                   std::string& error);
  bool DescribeSignal(const std::string& line, std::string& name, std::string& description,
                      std::string& error) const;

  int Layout() const { return static_cast<int>(definition_->layout(device_)); }
  int MaxSites() const { return static_cast<int>(definition_->maxSites(device_)); }

 private:
  DriverSession(const DriverDefinition& definition, Device device)
      : definition_(&definition), device_(std::move(device)) {}

  bool SelectCommands();
  void SetInitialValues();
  bool EmitLines(const Lines& lines, const LineSink& emit);
  bool EmitDisconnection(const LineSink& emit) const;
  std::string AnswerMemoryQuery(std::string_view query, const std::string& argument) const;
  bool AnswerCommandLines(const CommandRow& row, std::string& answer, std::string& error);

  const DriverDefinition* definition_;
  Device device_;
  std::vector<const ControlGroup*> groups_;
  std::vector<const Control*> controls_;
  std::vector<Command> commands_;
  ProjectState project_;
};

}  // namespace qz::driver
