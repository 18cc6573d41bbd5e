/*
 * Holds the fixed tables of models and modules for three product lines and answers lookups in
 * them. FindProductLine picks one line, while FindModel and FindModule search all lines in the
 * order of kLines and give a fallback row when nothing matches. Fits then compares a module's site
 * mask with a model. The lookups return references to constants that live as long as the program,
 * so callers may keep them and needn't test for null.
 */
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

// Makes 1 | 2 | 4 | 8 = 15, so it takes in the one-site models too. The socket bit, 16, is left
// out: a module row fits a socket model only when it adds kSocket itself, as the first row of
// kOwnModules does (31). The other two lines have no socket model and use the bare mask.
constexpr unsigned kAllGang = kOneSite | kTwoSites | kFourSites | kEightSites;

// clang-format off
constexpr ProgrammerModel kOwnModels[] = {
    {.code = "QZ-PRG01A",
     .description = "Quazel! In-System Programmer\nOne output site, built-in relay barrier",
     .sites = 1, .answer = 0x10001, .hardware = Hardware::SingleSite,
     .testBoard = "QZ-TST01A", .connector = "ISP/Low-Level Interface", .site = "S1"},
    {.code = "QZ-PRG02A",
     .description = "Quazel! Gang In-System Programmer\nTwo output sites",
     .sites = 2, .answer = 0x10002, .hardware = Hardware::Gang,
     .testBoard = "QZ-TST08A", .connector = "ISP"},
    {.code = "QZ-PRG04A",
     .description = "Quazel! Gang In-System Programmer\nFour output sites",
     .sites = 4, .answer = 0x10004, .hardware = Hardware::Gang,
     .testBoard = "QZ-TST08A", .connector = "ISP"},
    {.code = "QZ-PRG08A",
     .description = "Quazel! Gang In-System Programmer\nEight output sites",
     .sites = 8, .answer = 0x10008, .hardware = Hardware::Gang,
     .testBoard = "QZ-TST08A", .connector = "ISP"},
    {.code = "Nimbo1",
     .description = "Nimbo1 In-System Programmer\nOne output site",
     .sites = 1, .answer = 0x20001, .hardware = Hardware::Small,
     .testBoard = "NIMBO1-TESTBOARD", .connector = "ISP/CONTROL", .family = "Nimbo",
     .site = "S1"},
    {.code = "TF-808B",
     .description = "Tallyframe Gang Stand-Alone Socket Programmer\nEight sites",
     .sites = 8, .answer = 0x10008, .hardware = Hardware::Gang,
     .testBoard = "QZ-TST08A", .connector = "ISP", .family = "Tallyframe", .sockets = true},
};
// clang-format on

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

// clang-format off
constexpr ProgrammerModel kSecondModels[] = {
    {.code = "VXC_GP_01",
     .description = "Vextor In-System Programmer\nOne output site",
     .sites = 1, .answer = 0x10001, .hardware = Hardware::SingleSite,
     .testBoard = "VXC_TM_1", .connector = "ISP/Low-Level Interface", .offered = false},
    {.code = "VXC_GP_02",
     .description = "Vextor Gang In-System Programmer\nTwo output sites",
     .sites = 2, .answer = 0x10002, .hardware = Hardware::Gang,
     .testBoard = "VXC_TM_0", .connector = "ISP"},
    {.code = "VXC_GP_04",
     .description = "Vextor Gang In-System Programmer\nFour output sites",
     .sites = 4, .answer = 0x10004, .hardware = Hardware::Gang,
     .testBoard = "VXC_TM_0", .connector = "ISP"},
    {.code = "VXC_GP_08",
     .description = "Vextor Gang In-System Programmer\nEight output sites",
     .sites = 8, .answer = 0x10008, .hardware = Hardware::Gang,
     .testBoard = "VXC_TM_0", .connector = "ISP"},
};
// clang-format on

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

// clang-format off
constexpr ProgrammerModel kPartnerModels[] = {
    {.code = "BRIXA01",
     .description = "Pentrel In-System Programmer\nOne output site",
     .sites = 1, .answer = 0x10001, .hardware = Hardware::SingleSite,
     .testBoard = "BRIXA-TST01A", .connector = "ISP/Low-Level Interface"},
    {.code = "BRIXA02",
     .description = "Pentrel Gang In-System Programmer\nTwo output sites",
     .sites = 2, .answer = 0x10002, .hardware = Hardware::Gang,
     .testBoard = "BRIXA-TST08A", .connector = "ISP"},
    {.code = "BRIXA04",
     .description = "Pentrel Gang In-System Programmer\nFour output sites",
     .sites = 4, .answer = 0x10004, .hardware = Hardware::Gang,
     .testBoard = "BRIXA-TST08A", .connector = "ISP"},
    {.code = "BRIXA08",
     .description = "Pentrel Gang In-System Programmer\nEight output sites",
     .sites = 8, .answer = 0x10008, .hardware = Hardware::Gang,
     .testBoard = "BRIXA-TST08A", .connector = "ISP"},
};
// clang-format on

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

// The order of these rows counts twice: FindProductLine picks them by position, and the searches
// take the first match from the top. The last text of a row must be the code of a model in the
// same line. The "answer" values don't tell lines apart: 0x10008 stands in all three, and twice in
// the first.
constexpr ProductLine kLines[] = {
    {0, kOwnModels, kOwnModules, "QZ-PRG01A"},
    {1, kSecondModels, kSecondModules, "VXC_GP_02"},
    {3, kPartnerModels, kPartnerModules, "BRIXA08"},
};

}  // namespace

// The result depends on the position in kLines and not on the code field of the row. A further
// line added to the table would be searched by FindModel and FindModule, but it could not be
// reached from here without a new case.
const ProductLine& FindProductLine(int code) {
  // Codes 0 and 1 give rows 0 and 1. All others, such as 2, 3 or -1, give row 2, so the index
  // stays in range for any input.
  return kLines[code == 0 ? 0 : code == 1 ? 1 : 2];
}

// Goes through the lines one after another and compares whole codes, so "nimbo1" doesn't find
// "Nimbo1". Models with offered = false are found as well: "VXC_GP_01" gives its row although it
// isn't offered. No model code stands in two lines, so here the order of the lines doesn't change
// the result.
const ProgrammerModel& FindModel(std::string_view code) {
  // Static, since a reference to it leaves the function. It consists of the defaults in the
  // struct: an empty code, 0 sites and no sockets. As a constant without an initializer it
  // compiles only while every member of ProgrammerModel has a default.
  static constexpr ProgrammerModel kUnknown;
  for (const ProductLine& line : kLines)
    for (const ProgrammerModel& model : line.models)
      if (model.code == code) return model;
  // An empty code ends here too. Callers can tell this row by its 0 sites, which no row of the
  // tables has.
  return kUnknown;
}

// Works like FindModel, but one code is shared: "NONE" stands in every line, and the search stops
// at the row of the first line. For the partner line, too, the result is therefore the row with
// mask 31 and not the line's own row with mask 15. Compare modules by code, not by address.
const ExternalModule& FindModule(std::string_view code) {
  for (const ProductLine& line : kLines)
    for (const ExternalModule& module : line.modules)
      if (module.code == code) return module;
  // The first row of kOwnModules must remain "NONE" for this. An unknown code gives the same row
  // as "NONE" itself, so a caller who needs the difference has to compare the code of the result
  // with the one asked for.
  return kOwnModules[0];
}

// Looks at sites and sockets only. The product line plays no part: QZ-REB04A also fits VXC_GP_04,
// so a choice within one line has to start from the modules of that line.
bool Fits(const ExternalModule& module, const ProgrammerModel& model) {
  // A number of sites is its own bit.
  const unsigned bit = model.sockets ? unsigned{kSocket} : static_cast<unsigned>(model.sites);
  // QZ-REB04A has the mask 2 | 4 = 6: with four sites 6 & 4 = 4, it fits; with eight sites 6 & 8 =
  // 0, it doesn't. TF-808B has eight sites but is tested with 16, so it takes only "NONE". The
  // model that FindModel gives for an unknown code has the bit 0 and fits nothing, not even
  // "NONE". Site counts must stay powers of two: 3 would match the modules for one site and for
  // two.
  return (module.siteMask & bit) != 0;
}

}  // namespace qz
