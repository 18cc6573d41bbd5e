#include "app/core/programmer/programmer_model.h"

#include "app/core/programmer/comm.h"
#include "app/core/state/project_state.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

struct ModelRow {
  const char* code;
  int edition;
  std::uint32_t answer;
  int sites;
};

constexpr ModelRow kModels[] = {
    {"QZ-PRG01A", 0, 0x10001, 1}, {"QZ-PRG02A", 0, 0x10002, 2}, {"QZ-PRG04A", 0, 0x10004, 4},
    {"QZ-PRG08A", 0, 0x10008, 8}, {"TF-808B", 0, 0x10008, 8},   {"Nimbo1", 0, 0x20001, 1},
    {"VXC_GP_01", 1, 0x10001, 1}, {"VXC_GP_02", 1, 0x10002, 2}, {"VXC_GP_04", 1, 0x10004, 4},
    {"VXC_GP_08", 1, 0x10008, 8}, {"BRIXA01", 3, 0x10001, 1},   {"BRIXA02", 3, 0x10002, 2},
    {"BRIXA04", 3, 0x10004, 4},   {"BRIXA08", 3, 0x10008, 8},
};

}  // namespace

int SitesOfModel(std::string_view model) {
  for (const auto& row : kModels) {
    if (row.code == model) return row.sites;
  }
  return 0;
}

void SetSitesOfModel(ProjectState& state) {
  state.ForgetResults();
  const int sites = SitesOfModel(state.settings.model);
  for (int i = 0; i < kMaxSites; ++i) {
    Site& site = state.sites[static_cast<std::size_t>(i)];
    site.present = i < sites;
    site.enabled = site.enabled && site.present;
  }
}

std::string ModelFromAnswer(std::uint32_t answer, const ProjectState& state) {
  std::string first;
  for (const auto& row : kModels) {
    if (row.edition != state.edition || row.answer != answer) continue;
    // Two models give the same answer: the configured one decides.
    if (row.code == state.settings.model) return row.code;
    if (first.empty()) first = row.code;
  }
  return first;
}

std::string QueryProgrammerModel(Comm& comm, const ProjectState& state) {
  const auto answer = comm.QueryNumber("#sys -o get -p model");
  return answer ? ModelFromAnswer(*answer, state) : std::string();
}

int GetExtModuleChannels(const ProjectState& state) {
  const auto* module = FindModule(state.settings.extModule);
  return module ? module->channels : 0;
}

bool GetExtModuleRelay(const ProjectState& state) {
  const auto* module = FindModule(state.settings.extModule);
  return module && module->relay;
}

}  // namespace qz
