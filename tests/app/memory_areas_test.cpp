/*
 * Checks how a memory area turns its runs of equal sectors into address ranges and numbered
 * sectors. Flash() supplies two adjoining runs, from which the tests ask for the whole range, the
 * range of a step and single sectors.
 */
#include "app/core/drivers/memory_areas.h"

#include <gtest/gtest.h>

namespace qz {
namespace {

// Four sectors of 0x100 end at 0x13FF, then two of 0x400 reach 0x1BFF.
MemoryArea Flash() {
  MemoryArea area;
  area.name = "flash";
  area.runs = {{4, 0x1000, 0x100}, {2, 0x1400, 0x400}};
  area.source = 0;
  area.ResetSteps();
  return area;
}

TEST(MemoryAreas, TheWholeRangeSpansRunsInAnyOrder) {
  MemoryArea area = Flash();
  EXPECT_EQ(area.WholeRange(), (AddressRange{0x1000, 0x1BFF, 0}));
  std::swap(area.runs[0], area.runs[1]);
  area.source = 0x400;  // still of the run that comes first in the list
  EXPECT_EQ(area.WholeRange(), (AddressRange{0x1000, 0x1BFF, 0}));
}

TEST(MemoryAreas, AreaThatFillsTheAddressSpace) {
  MemoryArea area;
  // The last address still fits 32 bits, but the one after it would not.
  area.runs = {{0xFFFF, 0, 0x10000}, {1, 0xFFFF0000, 0x10000}};
  EXPECT_EQ(area.WholeRange(), (AddressRange{0, 0xFFFFFFFF, 0}));
  EXPECT_TRUE(area.Contains(0xFFFFFFFF));
}

TEST(MemoryAreas, RangeOfAStep) {
  struct Case {
    std::uint32_t start, end;
    std::uint32_t expectedStart, expectedEnd;
  };
  // A bad bound falls back to that of the area, reversed bounds to both. Verify shares Program's
  // range; Erase covers the whole area.
  for (const Case& c : {Case{0x1100, 0x12FF, 0x1100, 0x12FF},
                        Case{0x1100, 0x1100, 0x1100, 0x1100},  // one word is a range too
                        Case{0x0000, 0x12FF, 0x1000, 0x12FF},  // start outside
                        Case{0x1100, 0x9999, 0x1100, 0x1BFF},  // end outside
                        Case{0x1200, 0x1100, 0x1000, 0x1BFF}}) {
    MemoryArea area = Flash();
    area.Step(AreaStep::Program).range = {c.start, c.end, 0x40};
    const AddressRange expected{c.expectedStart, c.expectedEnd, 0x40};
    EXPECT_EQ(area.RangeOf(AreaStep::Program), expected) << c.start;
    EXPECT_EQ(area.RangeOf(AreaStep::Verify), expected) << c.start;
    EXPECT_EQ(area.RangeOf(AreaStep::Erase), area.WholeRange());
  }
}

TEST(MemoryAreas, SectorsCountThroughAllRuns) {
  const MemoryArea area = Flash();
  // Sectors count from 1, so the fourth starts at 0x1000 + 3 * 0x100.
  EXPECT_FALSE(area.Sector(0));
  EXPECT_EQ(area.Sector(4), (SectorRun{1, 0x1300, 0x100}));
  EXPECT_EQ(area.Sector(5), (SectorRun{1, 0x1400, 0x400}));
  EXPECT_FALSE(area.Sector(7));
}

}  // namespace
}  // namespace qz
