// The programmer models and the external modules that fit them, by product line.
#pragma once

#include <span>
#include <string_view>

namespace qz {

// Bits of a site mask. A module fits a model when their masks share a bit.
enum SiteMask : unsigned {
  kOneSite = 1,
  kTwoSites = 2,
  kFourSites = 4,
  kEightSites = 8,
  kSocket = 16
};

struct ProgrammerModel {
  const char* code;
  const char* description;  // two lines
  unsigned siteMask;
  bool com = true, lan = true, usb = true;  // the links that the model offers
};

struct ExternalModule {
  const char* code;
  const char* description;
  unsigned siteMask;
  int channels;  // of a demultiplexer, for each site; 0 in a relay barrier
  bool relay;    // a relay barrier without demultiplexer
};

struct ProductLine {
  std::span<const ProgrammerModel> models;
  std::span<const ExternalModule> modules;
  const char* defaultModel;
};

// 0 own line, 1 second line, any other code the partner line.
const ProductLine& FindProductLine(int code);

// Null pointers when there is no such row; codes are compared exactly.
const ProgrammerModel* FindModel(const ProductLine& line, std::string_view code);
const ExternalModule* FindModule(std::string_view code);  // in all lines

bool Fits(const ExternalModule& module, const ProgrammerModel& model);

}  // namespace qz
