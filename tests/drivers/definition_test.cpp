// The less usual things that a driver's definition can say, tried with a made-up driver.
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/text.h"
#include "drivers/framework/driver.h"

namespace qz::driver {
namespace {

using testing::ElementsAre;

constexpr DriverProfile kProfile{"tgt_test",      100,           NormalReader, UpperRange,
                                 HasMemoryInfo,   HasDeviceInfo, NoLayout,     NoFirstLine,
                                 SmallConnection, "P_"};

// FLASH and DATA, whose slots depend on the device.
constexpr char kDatabase[] = R"([QZ-ONE]
Manufacturer=QZ
DeviceCode=ONE
Crc Supported=TRUE
Rates=2|5|9
Name1=UART
Name2=-
Blocks=2
Block0=h100
Block1=h200
Opcodes=1,h6B,3
Raw=[h10 h7F 500 ]
Mem_N=2
Mem0_Mtech_Name=FLASH
Mem0_Mtech_ID=1
Mem0_Mtech_WordSize=1
Mem0_Mtech_WriteSize=1
Mem0_Mtech_EraseSize=1
Mem0_Mtech_EraseValue=1
Mem0_Mtech_EBP=1
Mem0_Mmp_Tgt_N=1
Mem0_Mmp_Tgt0_Name=LINEAR
Mem0_Mmp_Tgt0_WordSize=1
Mem0_Mmp_Tgt0_MemSize=h30
Mem0_Mmp_Tgt0_Sect_N=2
Mem0_Mmp_Tgt0_Sect0_SA=h40
Mem0_Mmp_Tgt0_Sect0_BN=2
Mem0_Mmp_Tgt0_Sect0_BDS=h10
Mem0_Mmp_Tgt0_Sect0_BSS=0
Mem0_Mmp_Tgt0_Sect0_SSM=7
Mem0_Mmp_Tgt0_Sect1_SA=h80
Mem0_Mmp_Tgt0_Sect1_BN=1
Mem0_Mmp_Tgt0_Sect1_BDS=h10
Mem0_Mmp_Tgt0_Sect1_BSS=0
Mem0_Mmp_Tgt0_Sect1_SSM=0
Mem0_Mmp_Src_N=0
Mem0_Mmp_Log_N=0
Mem1_Mtech_Name=DATA
Mem1_Mtech_ID=1
Mem1_Mtech_WordSize=1
Mem1_Mtech_WriteSize=1
Mem1_Mtech_EraseSize=1
Mem1_Mtech_EraseValue=1
Mem1_Mtech_EBP=1
Mem1_Mmp_Tgt_N=0
Mem1_Mmp_Src_N=0
Mem1_Mmp_Log_N=0
P_SxL01=TCK;Clock
[QZ-FULL]
Manufacturer=QZ
DeviceCode=FULL
Crc Supported=False
Rates=2
Name1=-
Name2=-
Blocks=4
Block0=1
Block1=1
Block2=1
Block3=1
Opcodes=0
Raw=-
Mem_N=0
)";

bool HasRaw(const Device& device) {
  return device.Text("Raw") != "-";
}

DriverDefinition OddDriver() {
  DriverDefinition driver;
  driver.keys = {{'F', {"Crc Supported"}},
                 {'S', {"Rates", "Raw"}},
                 {.type = 'S', .names = {"Name%d"}, .count = 2, .first = 1},
                 {'B', {"Blocks"}},
                 {.type = 'L', .names = {"Block%d"}, .count = "Blocks", .room = 3},
                 {'A', {"Opcodes"}}};
  driver.memories = {.slots = MemoryKeys::UsedUntilMemN, .sectorMode = true};

  const Choices rates = Pieces("Rates");
  ValueRule clock = Range(1, 100);
  clock.checkAfter = [](const Device& device, const std::string&, std::string& error) {
    error = "too fast for the rate";
    return device.ConfNumber("clock") <= 10 * device.ConfNumber("rate");
  };
  driver.controls = {
      {kCommunication, "protocol", "Protocol", OneOf(UsedNames({"Name1", "Name2"}))},
      {kCommunication, "rate", "Rate", OneOfOrReset(rates)},
      {kCommunication, "clock", "Clock", clock, "20"},
      {kCommunication, "double", "Double", ShownOnly([](const Device& device) {
         return std::to_string(2 * device.ConfNumber("clock"));
       })},
      // Can't be changed while the clock is slow.
      {kCommunication, "delay", "Delay",
       Checked([](const Device& device, std::string& value, std::string&) {
         if (device.ConfNumber("clock") < 10) value = device.Conf("delay");
         return true;
       }),
       "1"},
  };
  MoveAfter(driver.controls, "protocol", "rate");
  InsertAfter(driver.controls, "rate",
              Control{kCommunication, "limited", "Limited", OneOf(Rates({9, 5, 2}, 3, 9))});

  const RangeList blocks = [](const Device&) {
    return std::vector<SectorRange>{{0, 0, 0xF}, {0x10, 0x10, 0x1F}, {0x30, 0x30, 0x3F}};
  };
  driver.commands = {
      {"PROGRAM",
       [](const Device& device) { return !HasRaw(device); },
       "program",
       "-",
       kProgramGroup,
       "flash",
       true,
       [](const Device& device) { return "Program " + device.Text("DeviceCode"); },
       {Ranges("program", "all", Merged(blocks), WithSource, 1),
        When(HasRaw, On({{"// Checksums"}, "read -v chks", ZeroSource}, {"flash", "flash"})),
        When([](const Device& device) { return !HasRaw(device); }, {"never"})}},
      {"DATA", 1, "read", "-", kReadGroup, "data", false, "Data", {}, HasMemory("DATA")},
      {"BOOT", 1, "read", "-", kReadGroup, "boot", false, "Boot", {}, HasMemory("BOOT")}};

  driver.settings = {{"raw", {Hex({"Crc Supported"}), Stored("Raw")}, HasRaw},
                     {"blocks", {Hex({"Block0", "Block1", "Block2", Length("Block0", "Block1")})}},
                     {"codes", {ListBytes("Opcodes", 2, 3), Hex({ListByte("Opcodes", 1)})}},
                     {"tgt", {TargetAreaRuns("FLASH")}}};
  driver.answers.groups = {{"flash", SlotTotal("FLASH")}, {"all", RunsOf(Merged(blocks))}};
  driver.requirements = {
      .title = "%s", .ruleLength = 0, .slots = 2, .runs = {SlotRuns(0), OneRun(5, 5)}};
  driver.signals.wiredAs = [](const Device&, const std::string& line) -> std::string {
    return line == "SxL02" ? "SxL01" : line;
  };
  driver.signals.describe = [](const Device&, const std::string& line, std::string& name,
                               std::string& description) {
    return DescribePin({{"A:A01", "CLK", "Clock"}, {"A:A02", "DAT", "Data"}}, line, name,
                       description);
  };
  return driver;
}

class OddDriverTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(driver_.LoadDevice("QZ", "ONE")) << driver_.lastError; }

  std::string Value(const char* name) {
    std::string error;
    return driver_.Session().ControlValue(*driver_.Session().FindControl(name, error));
  }
  std::string Ask(const char* query, const char* argument) {
    std::string answer, error;
    EXPECT_TRUE(driver_.Session().AnswerQuery(query, argument, answer, error)) << error;
    return answer;
  }

  static std::string Text() {
    std::string text;
    for (const std::string_view line : Split(kDatabase, '\n')) text += std::string(line) + "\r\n";
    return text;
  }
  const std::string text_ = Text();
  Driver driver_{kProfile, OddDriver, std::make_shared<DeviceDatabase>(text_, NormalReader)};
};

TEST_F(OddDriverTest, RefusesMoreThanThereIsRoomFor) {
  EXPECT_FALSE(driver_.LoadDevice("QZ", "FULL"));
  EXPECT_EQ(driver_.lastError, "FULL: Device not initialized");
}

TEST_F(OddDriverTest, WritesSettings) {
  std::vector<std::string> lines;
  std::string error;
  driver_.Session().EmitSettings(
      [&](const std::string& line) {
        lines.push_back(line);
        return true;
      },
      error);
  EXPECT_THAT(lines, ElementsAre("#dev -o set -p raw -v [h1 h10 h7F 500]",
                                 "#dev -o set -p blocks -v [h100 h200 h0 h101]",
                                 "#dev -o set -p codes -v [h6b h03 h00 h1]",
                                 "#dev -o set -p tgt -v [h2 h40 h2 h10 h0 h7 h80 h1 h10 h0 h0]"));
}

TEST_F(OddDriverTest, ChecksValuesInItsOwnWays) {
  std::vector<std::string> names;
  for (const Control* control : driver_.Session().Controls()) names.push_back(control->name);
  EXPECT_THAT(names, ElementsAre("rate", "limited", "protocol", "clock", "double", "delay"));
  std::string error;
  EXPECT_THAT(driver_.Session().ControlChoices(*driver_.Session().FindControl("limited", error)),
              ElementsAre("9", "5"));
  EXPECT_THAT(driver_.Session().ControlChoices(*driver_.Session().FindControl("protocol", error)),
              ElementsAre("UART"));

  const struct {
    const char *control, *value;
    bool accepted;
    const char *stored, *error;
  } cases[] = {{"rate", "5", true, "5", ""},
               {"rate", "7", false, "2", "7 value: Out of range."},  // refused, and reset
               {"rate", "9", true, "9", ""},
               {"rate", "", true, "2", ""},
               {"clock", "15", true, "15", ""},
               {"clock", "21", false, "21", "too fast for the rate"},  // and stays all the same
               {"clock", "101", false, "21", "Out of range. Valid range is 1 - 100"},
               {"double", "42", true, "42", ""},
               {"double", "40", false, "42", "40 value: Out of range."},
               {"delay", "3", true, "3", ""},
               {"clock", "9", true, "9", ""},
               {"delay", "4", true, "3", ""}};  // accepted and ignored
  for (const auto& test : cases) {
    error.clear();
    EXPECT_EQ(driver_.Session().SetControl(test.control, test.value, error), test.accepted);
    EXPECT_EQ(error, test.error);
    EXPECT_EQ(Value(test.control), test.stored) << test.control << test.value;
  }
}

TEST_F(OddDriverTest, RefusesAValueWithoutCommandTable) {
  const auto define = [] {
    DriverDefinition definition = OddDriver();
    definition.commandTables = {
        {[](const Device& device) { return device.Conf("rate") != "9"; }, "DATA"}};
    return definition;
  };
  Driver driver{kProfile, define, std::make_shared<DeviceDatabase>(text_, NormalReader)};
  ASSERT_TRUE(driver.LoadDevice("QZ", "ONE")) << driver.lastError;
  std::string error;
  EXPECT_FALSE(driver.Session().SetControl("rate", "9", error));
  EXPECT_EQ(error, "rate: No commands for this value");
  EXPECT_EQ(driver.Session().ControlValue(*driver.Session().FindControl("rate", error)), "2");
  EXPECT_TRUE(driver.Session().SetControl("rate", "5", error));
}

TEST_F(OddDriverTest, WritesCommandsForTheDevice) {
  EXPECT_EQ(Ask("EXE_TAG_PROGCMD", "PROGRAM"),
            "#prog -o cmd -c program -m all -s h0 -t h0 -l h20\n"
            "#prog -o cmd -c program -m all -s h30 -t h30 -l h10\n"
            "// Checksums\n"
            "#prog -o cmd -c read -v chks -m flash -s h0000 -t h0040 -l h0010\n"
            "#prog -o cmd -c read -v chks -m flash -s h0000 -t h0050 -l h0010\n"
            "#prog -o cmd -c read -v chks -m flash -s h0000 -t h0080 -l h0010\n");
  EXPECT_EQ(Ask("GET_TAG_PROGCMD", "PROGRAM"), "0;program;-;flash;");
  EXPECT_EQ(Ask("GET_TAG_PROGCMD", "DATA"), "1;read;-;data;");
  EXPECT_EQ(Ask("GET_TAG_PROGCMD", "BOOT"), "");
  EXPECT_EQ(driver_.Session().Say(driver_.Session().Commands().front().row->caption),
            "Program ONE");
}

TEST_F(OddDriverTest, DescribesMemoriesAndPins) {
  EXPECT_EQ(Ask("GET_MEM_AREA_SECTOR_RANGE", "flash"), "h1 h40 h30 h00 ");
  EXPECT_EQ(Ask("GET_MEM_AREA_SECTOR_RANGE", "all"), "h1 h0 h20 h00 h1 h30 h10 h00 ");
  EXPECT_EQ(driver_.Session().RequirementsText(),
            "ONE\r\n"
            "     FLASH:    h00000040-h0000005F\r\n"
            "     FLASH:    h00000080-h0000008F\r\n"
            "      DATA:    h00000005-h00000009\r\n");
  const std::tuple<const char*, bool, const char*> lines[] = {
      {"SxL02", true, "TCK"}, {"a:a02", true, "DAT"}, {"A:A03", false, "NC"}};
  for (const auto& [line, known, pin] : lines) {
    std::string name, description, error;
    EXPECT_EQ(driver_.Session().DescribeSignal(line, name, description, error), known);
    EXPECT_EQ(name, pin);
  }
}

}  // namespace
}  // namespace qz::driver
