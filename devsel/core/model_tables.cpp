#include "devsel/core/model_tables.h"

#include <algorithm>
#include <iterator>

namespace qz {
namespace {

constexpr unsigned kAllGang = kOneSite | kTwoSites | kFourSites | kEightSites;

constexpr ProgrammerModel kOwnModels[] = {
    {"QZ-PRG01A", "Quazel! In-System Programmer\nOne output site, built-in relay barrier",
     kOneSite},
    {"QZ-PRG02A", "Quazel! Gang In-System Programmer\nTwo output sites", kTwoSites},
    {"QZ-PRG04A", "Quazel! Gang In-System Programmer\nFour output sites", kFourSites},
    {"QZ-PRG08A", "Quazel! Gang In-System Programmer\nEight output sites", kEightSites},
    {"Nimbo1", "Nimbo1 In-System Programmer\nOne output site", kOneSite},
    {"TF-808B", "Tallyframe Gang Stand-Alone Socket Programmer\nEight sites", kSocket},
};

constexpr ExternalModule kOwnModules[] = {
    {"NONE", "No external module", kAllGang | kSocket, 0, false},
    {"QZ-REB04A", "Relay barrier module for QZ-PRG02A and QZ-PRG04A", kTwoSites | kFourSites, 0,
     true},
    {"QZ-REB08A", "Relay barrier module for QZ-PRG08A", kEightSites, 0, true},
    {"QZ-DM2X2A", "Demultiplexer module for QZ-PRG02A\n(4 channels, with relay barrier)", kTwoSites,
     2, false},
    {"QZ-DM2X3A", "Demultiplexer module for QZ-PRG02A\n(6 channels, with relay barrier)", kTwoSites,
     3, false},
    {"QZ-DM2X4A", "Demultiplexer module for QZ-PRG02A\n(8 channels, with relay barrier)", kTwoSites,
     4, false},
    {"QZ-DM4X2A", "Demultiplexer module for QZ-PRG04A\n(8 channels, with relay barrier)",
     kFourSites, 2, false},
    {"QZ-DM4X3A", "Demultiplexer module for QZ-PRG04A\n(12 channels, with relay barrier)",
     kFourSites, 3, false},
    {"QZ-DM4X4A", "Demultiplexer module for QZ-PRG04A\n(16 channels, with relay barrier)",
     kFourSites, 4, false},
    {"QZ-DM8X2A", "Demultiplexer module for QZ-PRG08A\n(16 channels, with relay barrier)",
     kEightSites, 2, false},
    {"QZ-DM8X3A", "Demultiplexer module for QZ-PRG08A\n(24 channels, with relay barrier)",
     kEightSites, 3, false},
    {"QZ-DM8X4A", "Demultiplexer module for QZ-PRG08A\n(32 channels, with relay barrier)",
     kEightSites, 4, false},
};

constexpr ProgrammerModel kSecondModels[] = {
    {"VXC_GP_02", "Vextor Gang In-System Programmer\nTwo output sites", kTwoSites},
    {"VXC_GP_04", "Vextor Gang In-System Programmer\nFour output sites", kFourSites},
    {"VXC_GP_08", "Vextor Gang In-System Programmer\nEight output sites", kEightSites},
};

constexpr ExternalModule kSecondModules[] = {
    {"NONE", "No external module", kAllGang, 0, false},
    {"VXC_RB_04", "Relay barrier module for VXC_GP_02 and VXC_GP_04", kTwoSites | kFourSites, 0,
     true},
    {"VXC_RB_08", "Relay barrier module for VXC_GP_08", kEightSites, 0, true},
    {"KDX500-22", "Demultiplexer module for VXC_GP_02\n(4 channels, with relay barrier)", kTwoSites,
     2, false},
    {"KDX500-23", "Demultiplexer module for VXC_GP_02\n(6 channels, with relay barrier)", kTwoSites,
     3, false},
    {"KDX500-24", "Demultiplexer module for VXC_GP_02\n(8 channels, with relay barrier)", kTwoSites,
     4, false},
    {"KDX500-42", "Demultiplexer module for VXC_GP_04\n(8 channels, with relay barrier)",
     kFourSites, 2, false},
    {"KDX500-43", "Demultiplexer module for VXC_GP_04\n(12 channels, with relay barrier)",
     kFourSites, 3, false},
    {"KDX500-44", "Demultiplexer module for VXC_GP_04\n(16 channels, with relay barrier)",
     kFourSites, 4, false},
    {"KDX500-82", "Demultiplexer module for VXC_GP_08\n(16 channels, with relay barrier)",
     kEightSites, 2, false},
    {"KDX500-83", "Demultiplexer module for VXC_GP_08\n(24 channels, with relay barrier)",
     kEightSites, 3, false},
    {"KDX500-84", "Demultiplexer module for VXC_GP_08\n(32 channels, with relay barrier)",
     kEightSites, 4, false},
};

constexpr ProgrammerModel kPartnerModels[] = {
    {"BRIXA01", "Pentrel In-System Programmer\nOne output site", kOneSite},
    {"BRIXA02", "Pentrel Gang In-System Programmer\nTwo output sites", kTwoSites},
    {"BRIXA04", "Pentrel Gang In-System Programmer\nFour output sites", kFourSites},
    {"BRIXA08", "Pentrel Gang In-System Programmer\nEight output sites", kEightSites},
};

constexpr ExternalModule kPartnerModules[] = {
    {"NONE", "No external module", kAllGang, 0, false},
    {"BRIXA-REB04A", "Relay barrier module for BRIXA02 and BRIXA04", kTwoSites | kFourSites, 0,
     true},
    {"BRIXA-REB08A", "Relay barrier module for BRIXA08", kEightSites, 0, true},
    {"BRIXA-DM2X2A", "Demultiplexer module for BRIXA02\n(4 channels, with relay barrier)",
     kTwoSites, 2, false},
    {"BRIXA-DM2X3A", "Demultiplexer module for BRIXA02\n(6 channels, with relay barrier)",
     kTwoSites, 3, false},
    {"BRIXA-DM2X4A", "Demultiplexer module for BRIXA02\n(8 channels, with relay barrier)",
     kTwoSites, 4, false},
    {"BRIXA-DM4X2A", "Demultiplexer module for BRIXA04\n(8 channels, with relay barrier)",
     kFourSites, 2, false},
    {"BRIXA-DM4X3A", "Demultiplexer module for BRIXA04\n(12 channels, with relay barrier)",
     kFourSites, 3, false},
    {"BRIXA-DM4X4A", "Demultiplexer module for BRIXA04\n(16 channels, with relay barrier)",
     kFourSites, 4, false},
    {"BRIXA-DM8X2A", "Demultiplexer module for BRIXA08\n(16 channels, with relay barrier)",
     kEightSites, 2, false},
    {"BRIXA-DM8X3A", "Demultiplexer module for BRIXA08\n(24 channels, with relay barrier)",
     kEightSites, 3, false},
    {"BRIXA-DM8X4A", "Demultiplexer module for BRIXA08\n(32 channels, with relay barrier)",
     kEightSites, 4, false},
};

constexpr ProductLine kLines[] = {
    {kOwnModels, kOwnModules, "QZ-PRG01A"},
    {kSecondModels, kSecondModules, "VXC_GP_02"},
    {kPartnerModels, kPartnerModules, "BRIXA08"},
};

}  // namespace

const ProductLine& FindProductLine(int code) {
  return kLines[code == 0 ? 0 : code == 1 ? 1 : 2];
}

const ProgrammerModel* FindModel(const ProductLine& line, std::string_view code) {
  const auto found = std::find_if(line.models.begin(), line.models.end(),
                                  [&](const ProgrammerModel& model) { return model.code == code; });
  return found == line.models.end() ? nullptr : &*found;
}

const ExternalModule* FindModule(std::string_view code) {
  for (const ProductLine& line : kLines)
    for (const ExternalModule& module : line.modules)
      if (module.code == code) return &module;
  return nullptr;
}

bool Fits(const ExternalModule& module, const ProgrammerModel& model) {
  return (module.siteMask & model.siteMask) != 0;
}

}  // namespace qz
