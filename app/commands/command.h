#pragma once

#include <span>
#include <string>
#include <utility>

#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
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

struct Command {
  int id;            // the command's number; 0: a separator
  Menu menu;         // None: only in a toolbar or on a button
  const char* text;  // in the menu, with its key after a tab
  const char* icon = nullptr;
  const char* caption = nullptr;  // under its toolbar button
  const char* tip = nullptr;      // of that button, where the menu text doesn't say it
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
const Command& FindCommand(int id);

// Toolbar buttons in their order; 0 is a separator.
std::span<const int> ProjectToolbar();
std::span<const int> ProgrammerToolbar();

bool CommandEnabled(const Command& command, const ProjectState& state);
void RunCommand(const Command& command, CommandContext& context);

// "&Run Project\tF5" gives "&Run Project" and "F5".
std::pair<std::string, std::string> SplitMenuText(const std::string& text);

}  // namespace qz
