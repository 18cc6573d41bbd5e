// The programmer models and the external modules that fit them, by product line.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace qz {

// What a programmer is inside, whatever its product line calls it.
enum class Hardware { SingleSite, Gang, Small };

// All that the programs know about a model: a new one needs nothing but its row.
struct ProgrammerModel {
  const char* code = "";
  const char* description = "";  // two lines
  int sites = 0;
  std::uint32_t answer = 0;  // to "#sys -o get -p model"
  Hardware hardware = Hardware::Gang;
  const char* testBoard = "";  // of the self-test
  const char* connector = "";  // for the test board, as the label on the programmer names it
  const char* family = "Quazel!";
  const char* site = "Sx";  // how the names of its sites' lines begin: "SxL01"
  bool sockets = false;     // devices go into sockets on the programmer: no wiring, no module
  bool offered = true;      // in the model dialog
  bool com = true, lan = true, usb = true;  // the links that the model offers
};

// Bits of the models that a module fits.
enum SiteMask : unsigned {
  kOneSite = 1,
  kTwoSites = 2,
  kFourSites = 4,
  kEightSites = 8,
  kSocket = 16
};

struct ExternalModule {
  const char* code;
  const char* description;
  unsigned siteMask;
  int channels;  // of a demultiplexer, for each site; 0 in a relay barrier
  bool relay;    // a relay barrier without demultiplexer
};

struct ProductLine {
  int code;
  std::span<const ProgrammerModel> models;
  std::span<const ExternalModule> modules;
  const char* defaultModel;
};

// 0 own line, 1 second line, any other code the partner line.
const ProductLine& FindProductLine(int code);

// In all lines; codes are compared exactly.
const ProgrammerModel& FindModel(std::string_view code);  // without sites when there is none
const ExternalModule& FindModule(std::string_view code);  // the row of no module when there is none

bool Fits(const ExternalModule& module, const ProgrammerModel& model);

}  // namespace qz
