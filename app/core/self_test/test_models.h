// Which test board the self-test asks for, and where it goes.
#pragma once

#include <string>
#include <string_view>

namespace qz {

struct ProjectState;

// What the programmer is inside, whatever its product line calls it.
enum class Hardware { SingleSite, Gang, Small };

struct ModelTestEntry {
  const char* model;
  Hardware hardware;
  const char* testBoard;
  const char* connector;  // of the programmer, as its label names it
};

// Null for a model without a self-test.
const ModelTestEntry* FindTestModel(std::string_view model);

// A board covers four sites, and is moved from layer to layer of a demultiplexer module.
constexpr int kSitesOfBoard = 4;

struct BoardPrompt {
  std::string text;
  int connectors = 1, connector = 0;  // on the programmer, and the one that the board goes into
  int layers = 0, layer = 0;          // of the external module; a relay barrier has one
};

BoardPrompt MakeBoardPrompt(const ModelTestEntry& model, const ProjectState& state, int site,
                            int layer);

}  // namespace qz
