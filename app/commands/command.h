#pragma once

#include <span>
#include <string>
#include <utility>

#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
#include "app/core/programmer/instrument.h"
#include "app/core/state/project_state.h"

namespace qz {

class CQZ_ProjGenDlg;
class DriverHost;
class SettingsStore;
class Ui;

// What every command may work with.
struct CommandContext {
  ProjectState& state;
  SettingsStore& store;
  DriverHost& drivers;
  Comm& instrument;
  Log& log;
  CQZ_ProjGenDlg& window;  // parent of the dialogs
  Ui& ui;                  // the same window, as the core knows it
};

enum class Menu { None, File, Settings, Project, Tools, LogWindow, Help };

// The numbers name the commands in the windows' tree of objects; they never change.
enum class CommandId {
  Separator = 0,
  NewProject = 10002,
  OpenProject = 32810,
  Exit = 32812,
  HardwareModel = 10100,
  HardwareSettings = 32818,
  MiscSettings = 32807,
  EditProject = 32806,
  MemoryMap = 32840,
  Connections = 32816,
  RunProject = 32808,
  Connect = 32848,
  Erase = 32855,
  BlankCheck = 32854,
  Program = 32856,
  Verify = 32857,
  Read = 32858,
  Terminal = 32819,
  FileManager = 32817,
  VolatileMemory = 32846,
  LogWindow = 32871,
  LogSettings = 32872,
  ClearLog = 32873,
  StressTest = 32843,
  ProtectedMode = 32838,
  AccessMode = 32877,
  UsersManual = 32822,
  ProgrammersManual = 32863,
  About = 32809,
  Ping = 32821,
  ResetStatistics = 2008,
};

struct Command {
  CommandId id;
  Menu menu;         // None: only in a toolbar or on a button
  const char* text;  // in the menu, with its key after a tab
  const char* icon = nullptr;
  const char* caption = nullptr;  // under its toolbar button
  const char* tip = nullptr;      // of that button, where the menu text doesn't say it
  // By the edition; the key works where the windows don't offer the command, too. None: always.
  bool (*offered)(const ProjectState&) = nullptr;
  bool (*enabled)(const ProjectState&) = nullptr;  // none: always
  const char* log = nullptr;                       // written before the command runs
  bool logsProject = false;                        // with the project's path
  bool logsEnd = false;
  LinkNeed link = LinkNeed::None;          // opened and checked before, closed after
  bool changesProject = false;             // the programmer needs the project anew
  void (*run)(CommandContext&) = nullptr;  // none: a separator
};

// All commands of the program, menu by menu in their order.
std::span<const Command> CommandTable();
const Command& FindCommand(CommandId id);

// Toolbar buttons in their order.
std::span<const CommandId> ProjectToolbar();
std::span<const CommandId> ProgrammerToolbar();

bool CommandOffered(const Command& command, const ProjectState& state);
bool CommandEnabled(const Command& command, const ProjectState& state);
void RunCommand(const Command& command, CommandContext& context);

// "&Run Project\tF5" gives "&Run Project" and "F5".
std::pair<std::string, std::string> SplitMenuText(const std::string& text);

}  // namespace qz
