/*
 * Runs StressTest over real links against simulated programmers, with temporary folders as the
 * PC's disk and the programmer's card. The fixture is also the view: it records each unit's status
 * texts and result lines, and adds up pauses instead of waiting. StressTest works on the fixture's
 * units by reference, so a test fills units, starts a run, and then reads counts from units and
 * texts from the records.
 */
#include "app/core/stress_test/stress_test.h"

#include <gmock/gmock.h>

#include <map>

#include "app/core/log/log.h"
#include "comm/core/link.h"
#include "common/files.h"
#include "common/format.h"
#include "tests/app/memory_settings_store.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

class StressTestTest : public testing::Test, protected StressTestView {
 protected:
  // Builds a LAN unit that reaches the given simulator; tests change single fields afterwards.
  StressUnit Unit(const ProgrammerSimulator& simulator, const std::string& command) {
    return {.model = "QZ-PRG02A",
            .extModule = "",
            .channel = "LAN",
            .settings = simulator.LanSettings(),
            .command = command};
  }

  void Status(std::size_t unit, const std::string& text) override {
    statuses[unit].push_back(text);
  }
  void Counts(std::size_t) override {}
  void ResultLine(std::size_t unit, const std::string& text) override {
    lines[unit].push_back(text);
  }
  void Pause(Milliseconds time) override { paused += time; }

  // Last status, then passes before runs: "FAIL 2/3" means two of three runs passed.
  std::string Result(std::size_t unit) {
    return Format("%s %d/%d", statuses[unit].back(), units[unit].passes, units[unit].runs);
  }

  TestFolder pc, card;
  // The order matters: comm is built from log, and test from comm and units, so each has to be
  // declared after what it uses.
  Settings settings;
  Log log{settings};
  // Comm calls this through a lambda, so a test can replace it after comm is built. Returning
  // false ends the wait.
  std::function<bool()> wait = [] { return true; };
  Comm comm{[] { return std::make_unique<Link>(); }, log, [this] { return wait(); }};
  std::vector<StressUnit> units;
  StressTest test{comm, units, *this, PathToUtf8(pc.Path())};
  std::map<std::size_t, std::vector<std::string>> statuses, lines;
  Milliseconds paused{0};
};

TEST_F(StressTestTest, EveryKindOfCommand) {
  SimulatorOptions options{.card = card.Path()};
  options.onCommand = [this](std::string_view command) {  // damages a file after its transfer
    // The checksum command comes once the upload is complete. Changing the card's file at that
    // moment makes its checksum differ from the PC's, which has to end in FAIL.
    if (command.find("bad.bin -p calc") != command.npos)
      WriteFile(card / "images/bad.bin", "other");
  };
  ProgrammerSimulator simulator(options);
  // "123456789" is the usual check text for CRC-32 and gives cbf43926, the value expected below.
  WriteFile(pc / "good.bin", "123456789");
  WriteFile(pc / "bad.bin", "123456789");
  WriteFile(card / "images/there.bin", "there");
  const std::string send = "#fs -o send " + PathToUtf8(pc.Path()) + "/";

  const struct {
    std::string command, status, line;
  } cases[] = {
      {"#status -o ping", "PASS", ">PASS;"},
      {"#sys -o get -p model", "PASS", ">PASS;h10008"},
      {"#no such command", "FAIL", "!ERR;"},
      {send + "good.bin", "PASS", ">CRC32;hcbf43926"},
      {send + "bad.bin", "FAIL", "!ERR;h"},
      {send + "missing.bin", "FILE OPEN", "!ERR;NO FILE FOUND"},
      {"#fs -o receive \\images\\there.bin", "PASS", ">RECEIVE;OK"},
      {"#fs -o receive \\images\\missing.bin", "ERROR", "!ERR;RECEIVE FILE"},
  };
  for (const auto& [command, status, line] : cases) {
    // A new unit starts its counts at 0, so each case must end with exactly one run.
    units = {Unit(simulator, command)};
    test.RunSingle(0);
    EXPECT_EQ(statuses[0].back(), status) << command;
    EXPECT_THAT(lines[0].back(), StartsWith(line)) << command;
    EXPECT_EQ(units[0].runs, 1u);
    EXPECT_EQ(units[0].passes, status == "PASS" ? 1u : 0u) << command;
  }
  EXPECT_EQ(ReadFile(card / "images/good.bin"), "123456789");
  EXPECT_EQ(ReadFile(pc / "there.bin"), "there");
}

// Four units fail in different ways at once, and none may disturb another's counts. One good run
// after a fault does not help: the final status is PASS only if no run failed.
TEST_F(StressTestTest, UnitsRunSideBySideAndPassOnlyWithAllTheirRuns) {
  TestFolder cards[3];
  ProgrammerSimulator passing({.card = cards[0].Path()}), failing({.card = cards[1].Path()}),
      vanishing({.card = cards[2].Path()});
  // The second ping is answered as busy once. The unit shows WAIT, tries again and still passes
  // all three runs.
  passing.AddFault("busy=1@2 ping");
  // Only the second run fails, so the third passes and yet the unit ends as FAIL 2/3.
  failing.AddFault("fail@2 -p sn");
  vanishing.AddFault("drop get -f");  // before it tells the checksum
  WriteFile(pc / "image.bin", "123456789");
  units = {Unit(passing, "#status -o ping"), Unit(failing, "#sys -o get -p sn"),
           Unit(vanishing, "#fs -o send " + PathToUtf8(pc / "image.bin")),
           Unit(passing, "#status -o ping")};
  units[1].channel = "COM";
  units[1].settings = failing.SerialSettings();
  units[3].settings = "127.0.0.1:1";  // nobody there

  test.RunParallel(3);
  EXPECT_EQ(Result(0), "PASS 3/3");
  EXPECT_EQ(Result(1), "FAIL 2/3");
  EXPECT_EQ(Result(2), "TIMEOUT 0/3");
  EXPECT_EQ(Result(3), "ERR:OPEN PORT 0/3");
  EXPECT_THAT(statuses[0], Contains("WAIT").Times(1));
  EXPECT_THAT(lines[1], Contains(StartsWith("!FAIL;")).Times(1));
  EXPECT_THAT(lines[2], Contains("!ERR;TIMEOUT GET CHECKSUM").Times(3));
  EXPECT_THAT(lines[3], Contains("!ERR;OPEN PORT").Times(3));
  // The pauses asked for add up to 35000 ms, none of it really waited.
  EXPECT_EQ(paused, Milliseconds(7 * 5000));

  // Drops the pings of the parallel run, so the list below holds only the two of the sequential
  // one.
  passing.ClearCommands();
  // The units are not rebuilt, yet the results read 2/2: a new run starts its counts again from 0.
  test.RunSequential(2);
  EXPECT_EQ(Result(0), "PASS 2/2");
  EXPECT_EQ(Result(1), "PASS 2/2");  // its fault was only once
  EXPECT_EQ(Result(3), "ERR:OPEN PORT 0/2");
  EXPECT_THAT(passing.Commands(), ElementsAre("#status -o ping", "#status -o ping"));
}

TEST_F(StressTestTest, WhoEndsAWaitEndsTheTest) {
  ProgrammerSimulator simulator({.card = card.Path()});
  simulator.AddFault("silent #exec");
  units = {Unit(simulator, "#exec -o prj -f a -s h01"), Unit(simulator, "#status -o ping")};
  // Gives up only while the answer to #exec is awaited; other commands wait as usual.
  wait = [this] { return !comm.Awaited()->command.starts_with("#exec"); };
  test.RunSequential(100);
  // The broken-off run counts as a run but not as a pass. In sequence the second unit is then
  // never started.
  EXPECT_EQ(Result(0), "STOPPED 0/1");
  EXPECT_EQ(units[1].runs, 0u);
  test.RunParallel(100);
  EXPECT_EQ(statuses[0].back(), "STOPPED");
  EXPECT_EQ(statuses[1].back(), "STOPPED");
  EXPECT_EQ(paused, Milliseconds(0));
}

TEST_F(StressTestTest, ProfileHoldsTheUnitsButNoPassword) {
  MemorySettingsStore store;
  EXPECT_TRUE(LoadStressUnits(store).empty());
  units = {{.model = "A", .extModule = "M", .channel = "COM", .settings = "COM3,115200"},
           {.model = "B", .extModule = "", .channel = "LAN", .settings = "x"},
           {.model = "C",
            .extModule = "",
            .channel = "USB",
            .settings = "y",
            .command = "#sys -o set -p user --name admin --password secret"}};
  SaveStressUnits(units, store);
  auto loaded = LoadStressUnits(store);
  ASSERT_EQ(loaded.size(), 3u);
  EXPECT_EQ(loaded[0].settings, "COM3,115200");
  // A command with a password is stored as an empty text, and an empty command loads as the ping.
  EXPECT_EQ(loaded[2].command, "#status -o ping");
  EXPECT_EQ(store.Text("StressTest", "U2_Command"), "");

  // Without the second unit, C moves up to U1. The slots behind it have to be overwritten with
  // empty texts, up to U15 at least, or the old C would load again as a third unit.
  units.erase(units.begin() + 1);
  SaveStressUnits(units, store);
  EXPECT_EQ(store.Text("StressTest", "U1_Model"), "C");
  EXPECT_EQ(store.Text("StressTest", "U2_Model", "missing"), "");
  EXPECT_EQ(store.Text("StressTest", "U15_Port", "missing"), "");
}

TEST_F(StressTestTest, PasswordsAreNotShown) {
  ProgrammerSimulator simulator({.card = card.Path()});
  units = {Unit(simulator, "#sys -o set -p protection --password secret --enable yes")};
  test.RunParallel(1);
  EXPECT_EQ(Result(0), "PASS 1/1");
  // The masked form has to be there as well; looking only for the missing password would also pass
  // if the command were not shown at all.
  for (const auto& texts : {statuses[0], lines[0]}) {
    EXPECT_THAT(texts, Contains(HasSubstr("--password ****")));
    EXPECT_THAT(texts, Not(Contains(HasSubstr("secret"))));
  }
}

}  // namespace
}  // namespace qz
