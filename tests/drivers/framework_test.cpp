// The shared code of the drivers, tried in one process with small databases.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver.h"

namespace qz::driver {
namespace {

using testing::ElementsAre;

constexpr DriverProfile kProfile{
    "tgt_test",    100,      NormalReader,   UpperRange,      HasMemoryInfo,
    HasDeviceInfo, NoLayout, EmptyFirstLine, SmallConnection, ""};

// Writes the lines of a database as it is embedded.
std::string Ini(std::string_view lines) {
  std::string text;
  for (const std::string_view line : Split(lines, '\n')) text += std::string(line) + "\r\n";
  return text;
}

TEST(DeviceDatabase, ReadsKeysOfSections) {
  const std::string text =
      Ini("[General]\n"
          "COMPANY = Velmora 2011\n"
          "[A-1]\n"
          "Device Code=$1F \n"
          "stray text\n"
          "Equation=a=b\n"
          "Blank=  \n"
          "[A-1]\n"
          "Second=1\n"
          "[A-2] \n"
          "Third=1");
  const DeviceDatabase database(text, NormalReader);
  const struct {
    const char *section, *key, *value;
  } cases[] = {{"GENERAL", "company", "Velmora 2011"},
               {"a-1", "DEVICE CODE", "H1F"},
               {"A-1", "Equation", "a=b"},
               {"A-1", "Blank", ""},
               {"A-1", "COMPANY", ""},  // stands in another section
               {"A-1", "Second", ""},   // only the first section of a name counts
               {"A-2", "Third", ""},    // a blank behind the bracket: no section
               {"A-3", "Third", ""}};
  for (const auto& test : cases) {
    EXPECT_EQ(database.Read(test.section, test.key), test.value) << test.section << test.key;
  }
}

TEST(DeviceDatabase, CutsLongLinesAndNeedsLineEnds) {
  const std::string text = "[S]\r\nLong=" + std::string(96, 'x') + "Tail=1\r\nLast=2";
  EXPECT_EQ(DeviceDatabase(text, NormalReader).Read("S", "Tail"), "1");
  EXPECT_EQ(DeviceDatabase(text, NormalReader).Read("S", "Last"), "");
  EXPECT_EQ(DeviceDatabase(text, WideReader).Read("S", "Long").size(), 102U);
  EXPECT_EQ(DeviceDatabase("", NormalReader).Read("S", "Last"), "");
}

TEST(DeviceDatabase, ReadsNumbers) {
  const std::pair<const char*, std::uint32_t> cases[] = {
      {"2000", 2000}, {"h1F", 31},   {"$1f", 31},
      {"h-", 0},      {"-", 0},      {"-1", 0xFFFFFFFF},
      {"0x10", 0},    {"12 mV", 12}, {"h123456789", 0xFFFFFFFF}};
  for (const auto& [text, number] : cases) EXPECT_EQ(DatabaseNumber(text), number) << text;
  EXPECT_THAT(DatabaseBytes("H12,,$34,56"), ElementsAre(0x12, 0x34, 56));
}

TEST(SettingValues, WritesEveryForm) {
  SettingValues values;
  values.Hex(0xABCDEF);
  values.Hex8(0x1F);
  values.Bytes(0x12345678, 4);
  values.Bytes(0x1234, 2);
  values.Chars("AB", 3);
  EXPECT_EQ(values.Joined(), "habcdef h0000001f h78 h56 h34 h12 h34 h12 h41 h42 h00");
}

TEST(SectorMap, PairsTargetAndSourceBlocks) {
  Memory memory;
  memory.targets = {
      {.name = "GLOBAL", .sectors = {{0x1000, 2, 0x400, 0x100}, {0x8000, 1, 0x80, 0}}}};
  memory.sources = {{.name = "PAGED", .sectors = {{0x70000, 3, 0x400, 0}}},
                    {.name = "SHORT", .sectors = {{0, 1, 0x400, 0}}}};
  const auto paged = BuildSectorMap(memory, "dir_paged");
  ASSERT_TRUE(paged && paged->size() == 3);
  EXPECT_EQ((*paged)[1].start, 0x1500U);
  EXPECT_EQ((*paged)[1].end, 0x18FFU);
  EXPECT_EQ((*paged)[1].source, 0x70400U);
  EXPECT_EQ((*paged)[2].end, 0x807FU);
  EXPECT_EQ(BuildSectorMap(memory, "global").value()[1].source, 0x1500U);
  EXPECT_FALSE(BuildSectorMap(memory, "linear"));
  EXPECT_FALSE(BuildSectorMap(memory, "short")) << "one source block for three target blocks";
}

TEST(MemoryKeys, EverySlotMustBeThere) {
  const std::string text = Ini("[S]\nMem0_Mtech_Name=-\nMem1_Mtech_Name=-");
  const auto database = std::make_shared<DeviceDatabase>(text, NormalReader);
  Device device(kProfile, database, "S");
  EXPECT_TRUE(ReadMemories({.slots = MemoryKeys::EverySlot, .slotCapacity = 2}, device));
  EXPECT_EQ(device.Memories().size(), 2U);
  EXPECT_FALSE(ReadMemories({.slots = MemoryKeys::EverySlot, .slotCapacity = 3}, device));
}

// A small driver whose devices have two protocols.
DriverDefinition SmallDriver() {
  const Condition hasData = [](const Device& device) { return device["DataSize"] != 0; };
  const Condition uart = [](const Device& device) { return device.Conf("protocol") == "uart"; };
  DriverDefinition driver;
  driver.keys = {{'L', {"DataSize"}}, {'X', {"Hex"}, hasData}, {'W', {"Bank%d"}, {}, "DataSize"}};
  driver.accept = [](Device& device) { return device["Hex"] == 0 || device["Bank1"] == 0x2345; };
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN, .slotCapacity = 3, .sectorCapacity = 1};
  const Choices speeds = [uart](const Device& device) {
    return uart(device) ? std::vector<std::string>{"9600", "115200"}
                        : std::vector<std::string>{"1000000", "115200"};
  };
  driver.controls = {
      {kCommunication,
       "protocol",
       "Protocol",
       OneOf({"swd", "uart"}),
       {},
       {},
       [speeds](Device& device) { KeepOrSelect(device, "speed", speeds(device)); }},
      {kCommunication, "speed", "Speed", OneOfElse(speeds, 1)},
      {kCommunication, "rate", "Rate", Range(1, 60000), "100"},
      {kCommunication, "key", "Key", Bracketed("Wrong input"), "[]"},
  };
  driver.commands = {
      {"FIRST", 0, "a", "-", kReadGroup, "data", true, "First", {"first", PowerOn()}},
      {"HIDDEN", 0, "b", "-", kReadGroup, "data", true, "Hidden", {"hidden"}, hasData},
      {"LAST", 0, "c", "-", kReadGroup, "data", true, "Last", {"last"}},
      {"LONG", 0, "d", "-", kReadGroup, "data", false, "Long", {std::string(1000, 'x').c_str()}},
  };
  driver.commandTables = {{uart, "LAST"}, {{}, "FIRST* HIDDEN* LAST* LONG"}};
  driver.answers.groups = {{.name = "data", .runs = [](const Device&) {
                              return std::vector<SectorRun>(50, {1, 0x10000000, 0x10000000});
                            }}};
  return driver;
}

std::string Device(const char* name, const char* keys) {
  return Format("[QZ-%s]\nManufacturer=QZ\nDeviceCode=%s\n%s", name, name, keys);
}

class SmallDriverTest : public testing::Test {
 protected:
  std::vector<std::string> Names() {
    std::vector<std::string> names;
    for (const auto& command : driver_.Session().Commands()) names.push_back(command.row->name);
    return names;
  }

  const std::string memory_ =
      "Mem0_Mtech_Name=-\nMem1_Mtech_Name=FLASH\nMem1_Mtech_ID=-\nMem1_Mtech_WordSize=4\n"
      "Mem1_Mtech_WriteSize=8\nMem1_Mtech_EraseSize=0\nMem1_Mtech_EraseValue=0\nMem1_Mtech_EBP=1\n"
      "Mem1_Mmp_Tgt_N=0\nMem1_Mmp_Src_N=0\nMem1_Mmp_Log_N=0\n";
  const std::string database_ =
      Ini(Device("PLAIN", "DataSize=0\nMem_N=257\n") + memory_ +
          Device("DATA", "DataSize=2\nHex=0x1F\nBank0=1\nBank1=h12345\nMem_N=0\n") +
          Device("GAP", "DataSize=2\nHex=0x1F\nBank0=1\nMem_N=0\n") +
          Device("MANY", "DataSize=0\nMem_N=2\nMem2_Mtech_Name=-\n") + memory_ +
          "[QZ-OTHER]\nManufacturer=QZ\nDeviceCode=ANOTHER\n");
  Driver driver_{kProfile, SmallDriver, std::make_shared<DeviceDatabase>(database_, NormalReader)};
};

TEST_F(SmallDriverTest, FailedLoadKeepsTheLoadedDevice) {
  ASSERT_TRUE(driver_.LoadDevice("qz", "plain")) << driver_.lastError;
  std::string error;
  ASSERT_TRUE(driver_.Session().SetControl("RATE", "h10", error));
  const std::pair<const char*, const char*> cases[] = {
      {"GAP", "GAP: Device not initialized"},    // lacks a key
      {"MANY", "MANY: Device not initialized"},  // more memories than a driver takes
      {"OTHER", "OTHER: Device not supported"},
      {"NONE", "QZ: Manufacturer not supported"}};
  for (const auto& [device, message] : cases) {
    EXPECT_FALSE(driver_.LoadDevice("QZ", device));
    EXPECT_EQ(driver_.lastError, message);
  }
  const Control* rate = driver_.Session().FindControl("rate", error);
  EXPECT_EQ(driver_.Session().ControlValue(*rate), "h10");
  ASSERT_TRUE(driver_.LoadDevice("QZ", "DATA"));
  rate = driver_.Session().FindControl("rate", error);
  EXPECT_EQ(driver_.Session().ControlValue(*rate), "100");
}

TEST_F(SmallDriverTest, LeavesOutCommandsThatTheDeviceLacks) {
  ASSERT_TRUE(driver_.LoadDevice("QZ", "PLAIN"));
  EXPECT_THAT(Names(), ElementsAre("FIRST", "LAST", "LONG"));
  ASSERT_TRUE(driver_.LoadDevice("QZ", "DATA"));
  EXPECT_THAT(Names(), ElementsAre("FIRST", "HIDDEN", "LAST", "LONG"));
}

TEST_F(SmallDriverTest, ChangesCommandsWithTheProtocolOnly) {
  ASSERT_TRUE(driver_.LoadDevice("QZ", "PLAIN"));
  std::string error;
  driver_.Session().FindCommand("first", error)->checked = 5;
  ASSERT_TRUE(driver_.Session().SetControl("rate", "5", error));
  EXPECT_EQ(driver_.Session().FindCommand("FIRST", error)->checked, 5);
  ASSERT_TRUE(driver_.Session().SetControl("protocol", "uart", error));
  EXPECT_THAT(Names(), ElementsAre("LAST"));
  ASSERT_TRUE(driver_.Session().SetControl("protocol", "swd", error));
  EXPECT_THAT(Names(), ElementsAre("FIRST", "LAST", "LONG"));
}

TEST_F(SmallDriverTest, KeepsDependentChoicesValid) {
  ASSERT_TRUE(driver_.LoadDevice("QZ", "PLAIN"));
  std::string error;
  const std::tuple<const char*, const char*, const char*> cases[] = {
      {"protocol", "uart", "9600"},  // 1000000 is no speed of a UART
      {"speed", "115200", "115200"},
      {"protocol", "swd", "115200"},
      {"speed", "1000000", "1000000"},
      {"speed", "77", "115200"}};  // any other value selects the second entry
  for (const auto& [control, value, speed] : cases) {
    EXPECT_TRUE(driver_.Session().SetControl(control, value, error));
    EXPECT_EQ(driver_.Session().ControlValue(*driver_.Session().FindControl("speed", error)),
              speed);
  }
}

// A host whose file is full refuses a line; the project must not count as written.
TEST_F(SmallDriverTest, ReportsEveryRefusedLine) {
  ASSERT_TRUE(driver_.LoadDevice("QZ", "PLAIN"));
  std::vector<std::string> all;
  const auto collect = [&all](const std::string& line) {
    all.push_back(line);
    return true;
  };
  ASSERT_TRUE(driver_.Session().EmitCommands(collect));
  ASSERT_EQ(all.size(), 21U);  // empty line, three of the commands, disconnection with power off
  for (std::size_t refused = 1; refused < all.size(); ++refused) {
    std::size_t count = 0;
    EXPECT_FALSE(driver_.Session().EmitCommands([&](const std::string&) {
      return count++ != refused;
    })) << all[refused];
    EXPECT_EQ(count, refused + 1);
  }
}

TEST_F(SmallDriverTest, AnswersWholeOrNotAtAll) {
  ASSERT_TRUE(driver_.LoadDevice("QZ", "PLAIN"));
  std::string answer, error;
  EXPECT_TRUE(driver_.Session().AnswerQuery("exe_tag_progcmd", "first", answer, error));
  EXPECT_EQ(answer, "first\n#prog -o cmd -c pps -v on\n");
  EXPECT_FALSE(driver_.Session().AnswerQuery("EXE_TAG_PROGCMD", "LONG", answer, error));
  EXPECT_EQ(answer, "");
  EXPECT_FALSE(driver_.Session().AnswerQuery("GET_MEM_AREA_SECTOR_RANGE", "data", answer, error));
  EXPECT_TRUE(driver_.Session().AnswerQuery("GET_MEM_AREA_SECTOR_RANGE", "ee", answer, error));
  EXPECT_EQ(answer, "");
}

// Values go into the lines of a project.
TEST_F(SmallDriverTest, RefusesValuesThatWouldBreakAProjectLine) {
  ASSERT_TRUE(driver_.LoadDevice("QZ", "PLAIN"));
  const std::tuple<const char*, std::string, const char*> cases[] = {
      {"key", "[a]\n#prog -o cmd -c erase -m all]", "Invalid characters"},
      {"key", "[a]b]", "Wrong input"},
      {"key", "[" + std::string(98, 'a') + "]", "key: Value too long"},
      {"rate", "0", "Out of range. Valid range is 1 - 60000"},
      {"rate", "H0", "Out of range. Valid range is H1 - HEA60"},
      {"rate", "$0", "Out of range. Valid range is 1 - 60000"},
      {"rate", " 1", "Invalid characters"},
      {"rate", "99999999999", "Out of range. Valid range is 1 - 60000"},
      {"protocol", "", " value: Out of range."},
      {"none", "1", "none: Invalid #conf name"}};
  for (const auto& [control, value, message] : cases) {
    std::string error;
    EXPECT_FALSE(driver_.Session().SetControl(control, value, error)) << value;
    EXPECT_EQ(error, message);
  }
  std::string error;
  EXPECT_TRUE(driver_.Session().SetControl("key", "[" + std::string(97, 'a') + "]", error));
  EXPECT_TRUE(driver_.Session().SetControl("rate", "0000000060000", error));
}

}  // namespace
}  // namespace qz::driver
