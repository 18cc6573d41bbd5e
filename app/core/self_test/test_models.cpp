/*
 * Finds the self-test's data for a programmer model and words the request to insert its test
 * board. FindTestModel looks up the table row, and MakeBoardPrompt combines such a row with the
 * external module in the settings, a site and a layer, both counted from 0. The resulting prompt
 * holds the choice twice: as text for the user and as connector and layer numbers.
 */
#include "app/core/self_test/test_models.h"

#include <algorithm>

#include "app/core/programmer/programmer_model.h"
#include "app/core/state/project_state.h"
#include "common/format.h"

namespace qz {
namespace {

constexpr ModelTestEntry kModels[] = {
    {"QZ-PRG01A", Hardware::SingleSite, "QZ-TST01A", "ISP/Low-Level Interface"},
    {"QZ-PRG02A", Hardware::Gang, "QZ-TST08A", "ISP"},
    {"QZ-PRG04A", Hardware::Gang, "QZ-TST08A", "ISP"},
    {"QZ-PRG08A", Hardware::Gang, "QZ-TST08A", "ISP"},
    {"TF-808B", Hardware::Gang, "QZ-TST08A", "ISP"},
    {"Nimbo1", Hardware::Small, "NIMBO1-TESTBOARD", "ISP/CONTROL"},
    {"VXC_GP_01", Hardware::SingleSite, "VXC_TM_1", "ISP/Low-Level Interface"},
    {"VXC_GP_02", Hardware::Gang, "VXC_TM_0", "ISP"},
    {"VXC_GP_04", Hardware::Gang, "VXC_TM_0", "ISP"},
    {"VXC_GP_08", Hardware::Gang, "VXC_TM_0", "ISP"},
    {"BRIXA01", Hardware::SingleSite, "BRIXA-TST01A", "ISP/Low-Level Interface"},
    {"BRIXA02", Hardware::Gang, "BRIXA-TST08A", "ISP"},
    {"BRIXA04", Hardware::Gang, "BRIXA-TST08A", "ISP"},
    {"BRIXA08", Hardware::Gang, "BRIXA-TST08A", "ISP"},
};

}  // namespace

// The name must match exactly, including case. The result points into the static table, so nobody
// has to free it.
const ModelTestEntry* FindTestModel(std::string_view model) {
  const auto* const found = std::ranges::find(kModels, model, &ModelTestEntry::model);
  return found == std::end(kModels) ? nullptr : found;
}

BoardPrompt MakeBoardPrompt(const ModelTestEntry& model, const ProjectState& state, int site,
                            int layer) {
  BoardPrompt prompt;
  const char* suffix = "";
  // With more than four sites the programmer has two connectors: site 5 gives 5 / 4 = 1, so "B",
  // while sites 0 to 3 give "A".
  if (SitesOfModel(model.model) > kSitesOfBoard) {
    prompt.connectors = 2;
    prompt.connector = site / kSitesOfBoard;
    suffix = prompt.connector == 0 ? "A" : "B";
  }
  prompt.text =
      Format("Insert Test Board %s into %s%s connector", model.testBoard, model.connector, suffix);

  const std::string& module = state.settings.extModule;
  if (module.empty() || module == "NONE") return prompt;
  prompt.text += Format(" of the external module %s.", module);
  prompt.layers = 1;
  // A module without channels keeps the single layer set above and gets no layer line.
  if (const int layers = GetExtModuleChannels(state); layers != 0) {
    prompt.layers = layers;
    prompt.layer = layer;
    // With 4 layers, layer 0 is the bottom, 3 the top, 1 and 2 are steps up. The strings bring
    // their own blanks because the format has none around them.
    const char* const position = layer == 0            ? " (bottom) "
                                 : layer + 1 == layers ? " (top) "
                                                       : " (step up) ";
    prompt.text += Format("\nInsert the %s into the layer %d%sof the %s.", model.testBoard,
                          layer + 1, position, module);
  }
  return prompt;
}

}  // namespace qz
