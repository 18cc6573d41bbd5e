/*
 * Checks the driver host against the small drivers in the test folder: which calls answer without
 * a driver, how a load replaces or refuses one, and how command names and memory areas come out of
 * a driver's answers. Each test builds its own DriverHost on QZ_TEST_DRIVERS and must load a
 * target before it can expect that driver's data. The expected values mirror the tables in the
 * test drivers, so a change there has to be followed here.
 */
#include "app/core/drivers/driver_host.h"

#include <gtest/gtest.h>

#include "app/core/drivers/programming_commands.h"

namespace qz {
namespace {

const Target kArea{"Maker", "D1", "tgt_testarea"};
const Target kPlain{"Maker", "D1", "tgt_testplain"};

TEST(DriverHost, WithoutADriverOnlyOptionalExportsAnswer) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  EXPECT_FALSE(drivers.CloseDevice());
  EXPECT_FALSE(drivers.ConfGetGroupName(0));
  EXPECT_EQ(drivers.CntGetMaxSites(), 8);
  EXPECT_EQ(drivers.CntGetLayout(), 0);
  EXPECT_EQ(drivers.DevGetMemoryInfo(), "");
  EXPECT_EQ(drivers.ProgCmdGetDeviceInfo("GET_MEM_AREA_NAME", ""), "");
}

TEST(DriverHost, DriverThatRefusesTheDeviceStaysToTellWhy) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  // The test driver accepts nothing but Maker with D1. Its refusal text must stay readable
  // although no target counts as loaded.
  EXPECT_FALSE(drivers.LoadDevice({"Maker", "D2", "tgt_testplain"}));
  EXPECT_EQ(drivers.GetLastErrorMessage(), "D2: Device not supported");
  EXPECT_FALSE(drivers.LoadedTarget().IsSet());
}

TEST(DriverHost, ADriverComesFromTheDriversFolderOnly) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  // The folder in front of the name is dropped and letter case doesn't matter, so this still finds
  // tgt_testplain.
  EXPECT_TRUE(drivers.LoadDevice({"Maker", "D1", "..\\elsewhere\\TGT_testplain"}));
  EXPECT_FALSE(drivers.LoadDevice({"Maker", "D1", "tgt_none"}));
  EXPECT_FALSE(drivers.ConfGetGroupName(0));  // the driver before is gone
}

TEST(DriverHost, AReloadedDriverStartsAfresh) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  ASSERT_TRUE(drivers.LoadDevice(kPlain));
  EXPECT_TRUE(drivers.ConfSetValue("VDDIO", "5000"));
  // 9000 is above the driver's limit of 5500. The refused value must leave 5000 in place.
  EXPECT_FALSE(drivers.ConfSetValue("vddio", "9000"));
  EXPECT_EQ(drivers.ConfGetValue("vddio"), "5000");
  ASSERT_TRUE(drivers.LoadDevice(kPlain));
  // 3300 is the value in the driver's table; finding it again shows that the load discarded the
  // driver's old state.
  EXPECT_EQ(drivers.ConfGetValue("vddio"), "3300");
}

TEST(ProgrammingCommands, CommandsAfterAHiddenOneAreListed) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  ASSERT_TRUE(drivers.LoadDevice(kArea));
  const auto names = CommandNames(drivers);
  // The table has 18 commands, and HIDDEN at index 4 drops out. The driver answers an empty name
  // there, so listing can't end at the first empty name.
  EXPECT_EQ(names.size(), 17u);
  EXPECT_EQ(names[4], "BLANKCHECK_FLASH");
  EXPECT_EQ(names.back(), "RUN");
}

TEST(ProgrammingCommands, MemoryAreas) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  ASSERT_TRUE(drivers.LoadDevice(kArea));
  const MemoryAreas areas = ExpandMemoryAreas(drivers);
  ASSERT_EQ(areas.size(), 2u);
  const MemoryArea &flash = areas[0], &ee = areas[1];
  EXPECT_EQ(flash.runs, (std::vector<SectorRun>{{4, 0x8000, 0x400}, {2, 0x9000, 0x1000}}));
  // The driver gives no source address, bit size or checksum data for flash, so this and the next
  // two values are defaults.
  EXPECT_EQ(flash.source, 0x8000u);
  EXPECT_EQ(flash.BytesPerWord(), 1u);
  EXPECT_EQ(flash.blankValue, 0xFFu);
  EXPECT_TRUE(flash.Step(AreaStep::BlankCheck).hasCommand);  // behind the hidden command
  EXPECT_EQ(ee.source, 0x100000u);
  EXPECT_EQ(ee.BytesPerWord(), 2u);
  EXPECT_EQ(ee.blankValue, 0u);
  EXPECT_FALSE(ee.Step(AreaStep::Erase).hasCommand);
  // One sector of 0x800 bytes from 0x1000 ends at 0x1000 + 0x800 - 1 = 0x17FF.
  EXPECT_EQ(ee.Step(AreaStep::Program).range, (AddressRange{0x1000, 0x17FF, 0x100000}));
  EXPECT_EQ(ee.Step(AreaStep::Read).range.source, 0u);
  EXPECT_EQ(ee.Step(AreaStep::Read).fileName, "dump_ee.bin");
}

TEST(ProgrammingCommands, TakesAnAnswerOfFullLength) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  ASSERT_TRUE(drivers.LoadDevice(kArea));
  drivers.ConfSetValue("vddio", "4");
  // The driver adds 50 runs of 19 characters to its usual two: 37 + 950 = 987 characters.
  EXPECT_EQ(ExpandMemoryAreas(drivers)[0].runs.size(), 52u);
}

TEST(ProgrammingCommands, RangesOfUnchangedAreasSurviveAnUpdate) {
  DriverHost drivers(QZ_TEST_DRIVERS);
  ASSERT_TRUE(drivers.LoadDevice(kArea));
  MemoryAreas areas = ExpandMemoryAreas(drivers);
  areas[0].Step(AreaStep::Erase).sectors = {2};
  areas[1].Step(AreaStep::Program).range.start = 0x1100;
  // The kept area now differs from the driver's single sector, so its edited start is given up,
  // while flash keeps its chosen sector.
  areas[1].runs[0].count = 2;  // as if another setting had given the area this size
  UpdateMemoryAreas(areas, drivers);
  EXPECT_EQ(areas[0].Step(AreaStep::Erase).sectors, std::vector<std::uint32_t>{2});
  EXPECT_EQ(areas[1].Step(AreaStep::Program).range.start, 0x1000u);
}

}  // namespace
}  // namespace qz
