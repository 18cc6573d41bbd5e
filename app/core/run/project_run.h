// Runs a project on the programmer: brings it there with all it needs, starts it on the sites and
// fetches what each site has to say.
#pragma once

#include <string>

namespace qz {

class Comm;
class DriverHost;
class Log;
class SettingsStore;
class Ui;
struct ProjectState;

// Kept in the profile only; there is no window for them.
struct RunOptions {
  int times = 1;            // not 1: a loop
  bool haltOnError = true;  // tell every failure; with the run log, a failed site ends the loop
  bool writeLog = false;    // "dbglog.txt" in the workspace
};
RunOptions LoadRunOptions(const SettingsStore& store);

struct RunContext {
  ProjectState& state;  // gets the results of the sites
  RunOptions options;
  DriverHost& drivers;
  Comm& instrument;
  Log& log;
  Ui& ui;
};

// Runs the current project as its file is now.
void RunProject(const RunContext& context);
// Runs a project that has no file. Its name is none that an operator may have on the programmer.
void RunTemporaryProject(const RunContext& context, const std::string& name,
                         const std::string& text);
// Tells why nothing is run. No site goes on showing that it passed before.
void RefuseRun(const RunContext& context, const std::string& message);

}  // namespace qz
