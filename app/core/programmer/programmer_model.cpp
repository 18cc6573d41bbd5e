/*
 * Fits the sites to the configured model, and finds the connected model from the number it
 * answers, within the product line of the edition.
 */
#include "app/core/programmer/programmer_model.h"

#include "app/core/programmer/comm.h"
#include "app/core/state/project_state.h"
#include "devsel/core/model_tables.h"

namespace qz {

void SetSitesOfModel(ProjectState& state) {
  state.ForgetResults();
  const int sites = FindModel(state.settings.model).sites;
  for (int i = 0; i < kMaxSites; ++i) {
    Site& site = state.sites[static_cast<std::size_t>(i)];
    site.present = i < sites;
    // This only ever disables: a site lost to a smaller model stays disabled when a larger one
    // follows.
    site.enabled = site.enabled && site.present;
  }
}

std::string ModelFromAnswer(std::uint32_t answer, int edition, std::string_view configured) {
  const ProductLine& line = FindProductLine(edition);
  // The line found can be another edition's; then no model is named.
  if (line.code != edition) return {};
  std::string first;
  for (const ProgrammerModel& model : line.models) {
    if (model.answer != answer) continue;
    // Two models give the same answer: the configured one decides.
    if (model.code == configured) return model.code;
    // Without a configured match, the first model in table order wins.
    if (first.empty()) first = model.code;
  }
  return first;
}

std::string QueryProgrammerModel(Comm& comm, const ProjectState& state) {
  const auto answer = comm.QueryNumber("#sys -o get -p model");
  return answer ? ModelFromAnswer(*answer, state.edition, state.settings.model) : std::string();
}

}  // namespace qz
