/*
 * Builds the request to insert the test board and tells which connector and layer it concerns, so
 * that a view can show the place. Site and layer count from 0, while the layer in the text counts
 * from 1.
 */
#include "app/core/self_test/board_prompt.h"

#include "common/format.h"
#include "devsel/core/model_tables.h"

namespace qz {

BoardPrompt MakeBoardPrompt(const ProgrammerModel& model, const std::string& module, int site,
                            int layer) {
  BoardPrompt prompt;
  const char* suffix = "";
  if (model.sites > kSitesOfBoard) {
    prompt.connectors = 2;
    // With eight sites, 0 to 3 give connector 0, "A", and 4 to 7 give connector 1, "B".
    prompt.connector = site / kSitesOfBoard;
    suffix = prompt.connector == 0 ? "A" : "B";
  }
  prompt.text =
      Format("Insert Test Board %s into %s%s connector", model.testBoard, model.connector, suffix);

  if (module.empty() || module == "NONE") return prompt;
  prompt.text += Format(" of the external module %s.", module);
  prompt.layers = 1;
  // A module without channels keeps one layer and gets no sentence about layers. With four
  // channels, layer 0 is the bottom, 1 and 2 are steps up, and 3 is the top.
  if (const int layers = FindModule(module).channels; layers != 0) {
    prompt.layers = layers;
    prompt.layer = layer;
    const char* const position = layer == 0            ? " (bottom) "
                                 : layer + 1 == layers ? " (top) "
                                                       : " (step up) ";
    prompt.text += Format("\nInsert the %s into the layer %d%sof the %s.", model.testBoard,
                          layer + 1, position, module);
  }
  return prompt;
}

}  // namespace qz
