/*
 * Checks the lookups of product lines, programmer models and modules, which modules fit which
 * models, and how the texts for LAN and serial links are taken apart.
 */
#include "devsel/core/model_tables.h"

#include <gtest/gtest.h>

#include "devsel/core/link_settings.h"

namespace qz {
namespace {

TEST(ModelTables, LinesAndFittingModules) {
  EXPECT_STREQ(FindProductLine(0).defaultModel, "QZ-PRG01A");
  EXPECT_STREQ(FindProductLine(1).defaultModel, "VXC_GP_02");
  EXPECT_STREQ(FindProductLine(7).defaultModel, "BRIXA08");
  for (const int code : {0, 1, 2}) {
    const ProductLine& line = FindProductLine(code);
    // An unknown model has 0 sites, so this proves that the line's default model is in the table.
    EXPECT_GT(FindModel(line.defaultModel).sites, 0);
    for (const ProgrammerModel& model : line.models)
      EXPECT_TRUE(Fits(FindModule("NONE"), model) || model.sockets);
  }
  EXPECT_TRUE(Fits(FindModule("QZ-REB04A"), FindModel("QZ-PRG04A")));
  EXPECT_FALSE(Fits(FindModule("QZ-REB04A"), FindModel("QZ-PRG08A")));
  // Names have to match in full: "BRIXA" is only the start of a model's name.
  EXPECT_EQ(FindModel("BRIXA").sites, 0);
}

TEST(ModelTables, ChannelsAndRelays) {
  // No module here has both channels and a relay. An empty code has neither, like "NONE".
  const struct {
    const char* code;
    int channels;
    bool relay;
  } cases[] = {{"NONE", 0, false},         {"", 0, false},          {"qz-dm8x3a", 0, false},
               {"QZ-REB08A", 0, true},     {"QZ-DM4X3A", 3, false}, {"KDX500-82", 2, false},
               {"BRIXA-DM8X4A", 4, false}, {"VXC_RB_04", 0, true}};
  for (const auto& c : cases) {
    EXPECT_EQ(FindModule(c.code).channels, c.channels) << c.code;
    EXPECT_EQ(FindModule(c.code).relay, c.relay) << c.code;
  }
}

TEST(LinkSettings, Texts) {
  // Stands in for what a text leaves out: "10.0.0" gets its last 0 and the port 2101 from here.
  // After a complete address the port is taken as written, even if empty.
  const LanSettings initial{{}, "2101"};
  const struct {
    const char* text;
    const char* result;
  } cases[] = {{"10.0.0.5:3000", "10.0.0.5:3000"},
               {"10.0.0.5", "10.0.0.5:"},
               {"10.0.0", "10.0.0.0:2101"},
               {"", "0.0.0.0:2101"}};
  for (const auto& c : cases)
    EXPECT_EQ(LanSettingsText(ParseLanSettings(c.text, initial)), c.result) << c.text;
  // The comma ends the port's name, so points, colons and dashes belong to it. Blanks around both
  // parts are dropped.
  const SerialSettings serial = ParseSerialSettings(" /dev/serial/by-id/a.b:1-0 , 57600");
  EXPECT_EQ(serial.port, "/dev/serial/by-id/a.b:1-0");
  EXPECT_EQ(serial.baudRate, "57600");
  EXPECT_EQ(ParseSerialSettings("COM3").baudRate, "");
}

}  // namespace
}  // namespace qz
