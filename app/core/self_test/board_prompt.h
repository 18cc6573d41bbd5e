// Which test board the self-test asks for, and where it goes.
#pragma once

#include <string>

namespace qz {

struct ProgrammerModel;

// A board covers four sites, and is moved from layer to layer of a demultiplexer module.
constexpr int kSitesOfBoard = 4;

struct BoardPrompt {
  std::string text;
  int connectors = 1, connector = 0;  // on the programmer, and the one that the board goes into
  int layers = 0, layer = 0;          // of the external module; a relay barrier has one
};

BoardPrompt MakeBoardPrompt(const ProgrammerModel& model, const std::string& module, int site,
                            int layer);

}  // namespace qz
