// What the main window shows for a state: texts and pictures, without any window.
#pragma once

#include <array>
#include <string>

#include "app/core/state/project_state.h"

namespace qz {

enum class SiteSign { Absent, Disabled, Ready, Running, Passed, Failed, Unknown };

struct SiteView {
  bool active = false;  // the number is shown as active
  SiteSign sign = SiteSign::Absent;
  bool hasDetails() const { return sign == SiteSign::Failed || sign == SiteSign::Unknown; }
};

struct MainView {
  std::array<SiteView, kMaxSites> sites;
  std::string total, success, failure;
  std::string projectText, linkText;  // of the status bar
  bool showDemux = true;
  int demuxChannels = 0;
};

MainView MakeMainView(const ProjectState& state);

}  // namespace qz
