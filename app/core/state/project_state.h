#pragma once

#include <array>
#include <set>
#include <string>

#include "app/core/project/project.h"
#include "app/core/state/access_rights.h"
#include "app/core/state/io_words.h"
#include "app/core/state/program_folders.h"
#include "app/core/state/settings.h"
#include "app/core/text/wording.h"

namespace qz {

constexpr int kMaxSites = 8;

// Unknown: nobody waited for the end of the run.
enum class RunStatus { None = 0, Passed = 2, Failed = 3, Unknown = 4 };

struct Site {
  bool present = false;
  bool enabled = false;
  RunStatus status = RunStatus::None;
  std::string error;

  bool HasError() const { return status == RunStatus::Failed || status == RunStatus::Unknown; }
};

// Sites run since the start or the last reset.
struct Statistics {
  int total = 0, failed = 0, passed = 0;
};

// All that the program knows. There is one, passed to whoever needs it.
struct ProjectState {
  int edition = 0;
  ProgramFolders folders;
  Settings settings;
  std::array<Site, kMaxSites> sites;  // [0] is site 1
  Statistics statistics;

  Project project;
  bool uploadPending = true;  // the programmer's copy of the project may be old
  bool running = false;
  std::string declinedModule;          // driver module whose update the user refused
  std::set<std::string> allowedFiles;  // no images, but the user lets projects send them
  int demuxChannel = 0;                // chosen channel, from 0
  IoWords ioWords;                     // as the I/O control panel left them

  UiAccess access;              // as stored
  Rights rights = AllRights();  // as they hold now

  bool LinkConfigured() const { return !settings.model.empty() && !settings.commPort.empty(); }
  // Whatever only shows texts takes this in place of the state.
  operator Wording() const { return {edition, settings.model, settings.language, folders.program}; }
  bool ProjectReady() const { return project.present && LinkConfigured(); }

  // No result of an earlier run may stand for another project, programmer or run.
  void ForgetResults() {
    for (Site& site : sites) {
      site.status = RunStatus::None;
      site.error.clear();
    }
  }
};

}  // namespace qz
