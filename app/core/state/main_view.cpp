/*
 * Turns the program's state into the signs and texts of the main window. MakeMainView only reads
 * the state and returns a separate copy, so a view has to be made again after a change.
 */
#include "app/core/state/main_view.h"

#include "app/core/programmer/programmer_model.h"
#include "app/core/text/branding.h"
#include "common/files.h"
#include "common/format.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

SiteView ViewSite(const Site& site, const ProjectState& state) {
  // The order of the tests decides: a disabled site stays Disabled during a run, and Running hides
  // the result of an earlier one.
  if (!state.ProjectReady() || !site.present) return {};
  if (!site.enabled) return {true, SiteSign::Disabled};
  if (state.running) return {true, SiteSign::Running};
  switch (site.status) {
    case RunStatus::Passed:
      return {true, SiteSign::Passed};
    case RunStatus::Failed:
      return {true, SiteSign::Failed};
    case RunStatus::Unknown:
      return {true, SiteSign::Unknown};
    case RunStatus::None:
      break;
  }
  return {true, SiteSign::Ready};
}

std::string LinkText(const Settings& settings) {
  if (settings.model.empty() || settings.commPort.empty()) return "No Quazel! model selected";
  const std::string link = settings.model + " | " + settings.commPort;
  return settings.commSettings.empty() ? link : link + " | " + settings.commSettings;
}

}  // namespace

MainView MakeMainView(const ProjectState& state) {
  MainView view;
  for (std::size_t i = 0; i < view.sites.size(); ++i) {
    view.sites[i] = ViewSite(state.sites[i], state);
  }

  // The names bind by position, in the order of the fields of Statistics; reordering those would
  // silently swap the figures.
  const auto& [total, failed, passed] = state.statistics;
  view.total = view.success = view.failure = "--";
  if (total > 0) {
    // The LL keeps the product from overflowing an int. The division rounds down and the failure
    // share is the rest, so both add up to 100: 1 failure in 3 gives 200 / 3 = 66% and 34%.
    const int percent = static_cast<int>((total - failed) * 100LL / total);
    view.total = Format("%-8d", total);
    view.success = Format("%-8d (%d%%)", passed, percent);
    view.failure = Format("%-8d (%d%%)", failed, 100 - percent);
  }

  view.projectText = state.project.path.empty() ? "No project file"
                                                : "Project file: " + PathToUtf8(state.project.path);
  view.linkText = BrandText(LinkText(state.settings), state);

  view.showDemux = !FindModel(state.settings.model).sockets;
  view.demuxChannels = view.showDemux ? FindModule(state.settings.extModule).channels : 0;
  return view;
}

}  // namespace qz
