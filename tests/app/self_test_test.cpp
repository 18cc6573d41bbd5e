/*
 * Runs the programmer self test against simulated hardware at two levels. SelfTestSequence sends
 * single sequences through BoardLink, which calls the simulated programmer directly and can
 * corrupt one register read, to make the checks fail one after another. HardwareTestRun drives the
 * whole HardwareTest through a Link to a ProgrammerSimulator, with faults given as text, and
 * compares the report, the verdict and the commands that arrived. RecordingView plays the user in
 * both. The commands count as much as the texts, since outputs have to be put back even after a
 * fault.
 */
#include <gmock/gmock.h>

#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
#include "app/core/self_test/hardware_test.h"
#include "app/core/self_test/sequences.h"
#include "app/core/state/project_state.h"
#include "comm/core/link.h"
#include "common/format.h"
#include "tests/programmer/simulator.h"

namespace qz {
namespace {

using testing::AllOf;
using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;
using testing::Not;

constexpr char kFailed[] = "Test ended. Errors detected.";
constexpr char kNoModel[] = "Could not detect a valid hardware model. Test ended.";

class RecordingView : public SelfTestView {
 public:
  int boards = 100;  // that the user inserts before giving up
  std::vector<std::string> report, prompts, verdicts;
  std::function<void()> onVerdict;

  void AppendReportLine(const std::string& text) override { report.push_back(text); }
  bool AskForBoard(const BoardPrompt& prompt) override {
    prompts.push_back(prompt.text);
    // The prompt is kept even when it is declined. With boards at 1 the first prompt is accepted
    // (1 to 0) and the second declined (0 to -1).
    return --boards >= 0;
  }
  void ShowVerdict(const std::string& text, bool) override {
    verdicts.push_back(text);
    if (onVerdict) onVerdict();
  }
  void Wait(std::chrono::milliseconds) override {}
};

// The simulated programmer without a line between. One of the registers read can be turned over.
class BoardLink : public ProgrammerLink {
 public:
  BoardLink(Programmer& programmer, const int& wrongRead)
      : programmer_(programmer), wrongRead_(wrongRead) {}

  LinkError Open(std::string_view, std::string_view, const WaitCallback&) override {
    return LinkError::None;
  }
  LinkError Close() override { return LinkError::None; }
  bool IsOpen() const override { return true; }
  LinkError SendCommand(std::string_view, const WaitCallback&) override {
    return LinkError::Transmission;
  }
  LinkError ReadReply(Reply&, Milliseconds, const WaitCallback&, std::size_t) override {
    return LinkError::Reception;
  }
  LinkError Execute(std::string_view command, Reply& reply, Milliseconds, const WaitCallback&,
                    std::size_t) override {
    const Answer answer = programmer_.Execute(command, {});
    reply = {answer.text, answer.done ? '>' : '!'};
    // The prefix is tested first, so reads_ counts register reads and not the writes between them.
    if (command.starts_with("#test -o get") && ++reads_ == wrongRead_) {
      const bool hexadecimal = answer.text.starts_with('h');
      // The bool serves as an offset: 1 skips the 'h' of a hexadecimal text, 0 keeps a decimal one
      // whole.
      const auto value = std::stoul(answer.text.substr(hexadecimal), {}, hexadecimal ? 16 : 10);
      // Flipping all 32 bits spoils the value in whichever bits a check looks at. A reading of
      // 2500 becomes 4294967295 - 2500 = 4294964795, the number in the message expected of the
      // preparation case. The new text is hexadecimal whatever the old one was.
      reply.text = Format("h%x", ~static_cast<std::uint32_t>(value));
    }
    return LinkError::None;
  }
  FileMatch CompareFile(const std::filesystem::path&, std::string_view,
                        const WaitCallback&) override {
    return FileMatch::Unknown;
  }
  LinkError SendFile(const std::filesystem::path&, std::string_view,
                     const TransferOptions&) override {
    return LinkError::FileTransmission;
  }
  LinkError SendBuffer(Bytes, std::string_view, const TransferOptions&) override {
    return LinkError::FileTransmission;
  }
  LinkError ReceiveFile(std::string_view, const std::filesystem::path&,
                        const TransferOptions&) override {
    return LinkError::FileReception;
  }

 private:
  Programmer& programmer_;
  // Refers to a local of the test's Run, which must outlive the link. 0 turns no read over, since
  // reads_ is at least 1 when compared.
  const int& wrongRead_;
  int reads_ = 0;
};

struct SequenceCase {
  const char* name;
  std::uint32_t model;
  TestedSite site;
  Sequence sequence;
  std::size_t checks;
  std::vector<std::string> some;  // of their messages
};

// GoogleTest finds this by argument-dependent lookup and prints the name instead of the raw bytes
// of the struct.
void PrintTo(const SequenceCase& value, std::ostream* out) {
  *out << value.name;
}

class SelfTestSequence : public testing::TestWithParam<SequenceCase> {
 protected:
  // Answers the report of the sequence, after a preparation without faults.
  std::vector<std::string> Run(int wrongRead, bool& passed) {
    const SequenceCase& test = GetParam();
    Programmer programmer({.card = {}, .model = test.model, .module = test.site.HasModule()});
    int wrong = 0;
    Settings settings;
    Log log(settings);
    RecordingView view;
    // Both sequences share one programmer, so the tested one starts from the state that the
    // preparation left. The fault number is still 0 in the first pass, and passed ends up with the
    // result of the second.
    for (const Sequence& sequence : {kPrepareTestHardware, test.sequence}) {
      // A new Comm makes a new link whose reads_ starts at 0, so wrongRead counts from the first
      // read of the tested sequence and not of the preparation.
      Comm comm([&] { return std::make_unique<BoardLink>(programmer, wrong); }, log, {});
      EXPECT_TRUE(comm.Open("", ""));
      TestRegisters registers(comm);
      passed = RunSequence(sequence, test.site, registers, view);
      EXPECT_TRUE(wrong != 0 || view.report.empty());
      wrong = wrongRead;
    }
    return view.report;
  }
};

// A healthy programmer passes, and whichever check is the only one to fail has its own message.
TEST_P(SelfTestSequence, PassesAndFindsEachFault) {
  bool passed = false;
  EXPECT_THAT(Run(0, passed), IsEmpty());
  EXPECT_TRUE(passed);

  std::vector<std::string> messages;
  // Turns over read 1, then 2, and so on. Past the last read nothing is corrupted, the sequence
  // passes and the loop ends: with 8 reads, run 9 passes and 8 messages remain. A corrupted read
  // that went unnoticed would also end the loop, and the count would fall short of checks.
  for (int wrongRead = 1;; ++wrongRead) {
    const auto report = Run(wrongRead, passed);
    if (passed) break;
    ASSERT_EQ(report.size(), 1u);
    messages.push_back(report[0]);
  }
  EXPECT_EQ(messages.size(), GetParam().checks);
  EXPECT_THAT(messages, IsSupersetOf(GetParam().some));
  EXPECT_THAT(messages, Not(Contains(HasSubstr("#test"))));
}

// When a sequence gains or loses a checked read, the count in its row has to follow. The messages
// are a sample, compared as a subset in no order. The preparation row runs the same sequence
// twice, first without a fault.
INSTANTIATE_TEST_SUITE_P(
    Hardware, SelfTestSequence,
    testing::Values(SequenceCase{"preparation",
                                 0x10004,
                                 {},
                                 kPrepareTestHardware,
                                 8,
                                 {"PPSC at 2.5V (ERR050) - value=4294964795mV"}},
                    SequenceCase{
                        "gang",
                        0x10004,
                        {.site = 3},
                        kTestProgrammingSite,
                        22,
                        {"PADC3-PDC6 (ERR080)", "PDC43-PDC26 (ERR090)", "RLY3-PDC25 (ERR098)"}},
                    SequenceCase{"relay module",
                                 0x10008,
                                 {.site = 5, .relay = true},
                                 kTestProgrammingSite,
                                 26,
                                 {"Open relays barrier:PPSC5-PPSC7",
                                  "Open relays barrier:PADC5-PDC10 (ERR081)"}},
                    SequenceCase{"demultiplexer",
                                 0x10008,
                                 {.site = 4, .layer = 1, .demultiplexer = true},
                                 kTestProgrammingSite,
                                 26,
                                 {"Open relays barrier:PPSC4-PPSC5"}},
                    SequenceCase{"single site",
                                 0x10001,
                                 {.hardware = Hardware::SingleSite},
                                 kTestProgrammingSite,
                                 21,
                                 {"PDC16-PDC1 (ERR100)"}},
                    SequenceCase{"its interface",
                                 0x10001,
                                 {.hardware = Hardware::SingleSite},
                                 kTestLowLevelInterface,
                                 6,
                                 {"OK/ERR1-SEL[3..0] (ERR101)", "BUSY-SEL[5..4] (ERR104)"}},
                    SequenceCase{"small",
                                 0x20001,
                                 {.hardware = Hardware::Small},
                                 kTestMicroSite,
                                 38,
                                 {"PADC0-PDC1 (ERR101)"}},
                    SequenceCase{"its interface",
                                 0x20001,
                                 {.hardware = Hardware::Small},
                                 kTestMicroLowLevelInterface,
                                 9,
                                 {"PDC16-OK/ERR (ERR200)", "PDC1-RLY=11 (ERR207)"}}));

// With a demultiplexer both examples have a single low bit: bit 0 for site 0 on layer 0 (0xFE is
// 11111110), bit 5 for site 4 on layer 1 (0xDF is 11011111). The relay module yields 0.
TEST(SelfTestSequence, ModuleByteSelectsTheLayer) {
  const auto byte = [](int site, int layer) {
    return TestedSite{.site = site, .layer = layer, .demultiplexer = true}.ModuleByte();
  };
  EXPECT_EQ(byte(0, 0), 0xFE);
  EXPECT_EQ(byte(4, 1), 0xDF);
  EXPECT_EQ((TestedSite{.site = 4, .relay = true}.ModuleByte()), 0);
}

class HardwareTestRun : public testing::Test {
 protected:
  // The settings claim model while the simulator reports answer, so the two can be made to
  // disagree. commands is replaced on each run, but view goes on collecting, so a test that checks
  // the view after a second run resets it first.
  void Run(const std::string& model, std::uint32_t answer, const std::string& module = "",
           const std::vector<std::string>& faults = {}) {
    state.settings.model = model;
    state.settings.extModule = module;
    ProgrammerSimulator simulator({.card = {}, .model = answer, .module = !module.empty()});
    for (const auto& fault : faults) simulator.AddFault(fault);
    ASSERT_TRUE(comm.Open("LAN", simulator.LanSettings()));
    // Notes how many commands had arrived when the verdict came, so a test can tell what was sent
    // after it. The callback refers to the local simulator and is valid only until Run returns;
    // the next Run replaces it.
    view.onVerdict = [&] { commandsAtVerdict = simulator.Commands().size(); };
    HardwareTest(state, comm, view).Run();
    commands = simulator.Commands();
    comm.Close();
  }

  // The order of these members matters: log is built from state.settings and comm from log, so
  // neither may move above what it needs.
  ProjectState state;
  Log log{state.settings};
  Comm comm{[] { return std::make_unique<Link>(); }, log, {}};
  RecordingView view;
  std::vector<std::string> commands;
  std::size_t commandsAtVerdict = 0;
};

TEST_F(HardwareTestRun, EveryModelPasses) {
  const struct {
    int edition;
    const char* model;
    std::uint32_t answer;
    const char* module;
    // Prompts expected. One board serves up to four sites, so eight sites take 2, and the three
    // layers of the QZ-DM8X3A make that 6.
    std::size_t boards;
  } kCases[] = {
      {0, "QZ-PRG01A", 0x10001, "", 1},
      {0, "QZ-PRG02A", 0x10002, "", 1},
      {0, "QZ-PRG04A", 0x10004, "", 1},
      {0, "QZ-PRG08A", 0x10008, "", 2},
      {0, "TF-808B", 0x10008, "", 2},
      {0, "Nimbo1", 0x20001, "", 1},
      {1, "VXC_GP_01", 0x10001, "", 1},
      {1, "VXC_GP_08", 0x10008, "", 2},
      {3, "BRIXA01", 0x10001, "", 1},
      {3, "BRIXA02", 0x10002, "", 1},
      {0, "QZ-PRG04A", 0x10004, "QZ-REB04A", 1},
      {0, "QZ-PRG08A", 0x10008, "QZ-DM8X3A", 6},
  };
  for (const auto& test : kCases) {
    SCOPED_TRACE(std::string(test.model) + " " + test.module);
    state.edition = test.edition;
    view = {};
    Run(test.model, test.answer, test.module);
    EXPECT_THAT(view.verdicts, ElementsAre("Test succesfully performed. No errors detected."));
    EXPECT_EQ(view.prompts.size(), test.boards);
    EXPECT_THAT(view.report, Not(Contains(HasSubstr("#"))));
    // The subtraction below is unsigned and would wrap around with fewer than two commands.
    ASSERT_GE(commands.size(), 2u);
    // The indicators stay on until the user has seen the verdict.
    EXPECT_EQ(commandsAtVerdict, commands.size() - 2);
    EXPECT_EQ(commands.back(), "#test -o set -a h90000005 -v h0");
  }
}

TEST_F(HardwareTestRun, AsksForTheBoards) {
  Run("QZ-PRG02A", 0x10002);
  EXPECT_THAT(view.prompts, ElementsAre("Insert Test Board QZ-TST08A into ISP connector"));
  EXPECT_THAT(
      view.report,
      ElementsAre("Starting hardware test...", "Autodetecting hardware model...",
                  "Hardware model QZ-PRG02A detected.", "Testing programming site 1...",
                  "Programming site 1 OK.", "Testing programming site 2...",
                  "Programming site 2 OK.", "Test succesfully performed. No errors detected."));

  view = {};
  Run("QZ-PRG08A", 0x10008, "QZ-DM8X3A");
  const std::string insert =
      "Insert Test Board QZ-TST08A into ISP%s connector of the external module QZ-DM8X3A.\n"
      "Insert the QZ-TST08A into the layer %sof the QZ-DM8X3A.";
  EXPECT_THAT(view.prompts, ElementsAre(Format(insert.c_str(), "A", "1 (bottom) "),
                                        Format(insert.c_str(), "B", "1 (bottom) "),
                                        Format(insert.c_str(), "A", "2 (step up) "),
                                        Format(insert.c_str(), "B", "2 (step up) "),
                                        Format(insert.c_str(), "A", "3 (top) "),
                                        Format(insert.c_str(), "B", "3 (top) ")));
}

// Each fault hits site 1 alone: site 2 is still tested and passes, yet the verdict is negative.
TEST_F(HardwareTestRun, FaultOfOneSiteIsNamedAndTheOthersAreTested) {
  const struct {
    const char* fault;
    const char* message;
  } kCases[] = {
      {"cut=1:L05", "PADC0-PDC0 (ERR080)"},
      {"cut=1:L06", "PDC1-PDC16 (ERR096)"},
      {"read=h90000025:4700", "PPSC at 5.0V (ERR070)"},
      {"fail@1 PAC_CH", "#test -o set -r PAC_CH -v h0"},
      // The outputs of the other sites aren't known: they are left alone.
      {"fail@1 get -a h90000012", "#test -o get -a h90000012"},
  };
  for (const auto& test : kCases) {
    SCOPED_TRACE(test.fault);
    view = {};
    Run("QZ-PRG02A", 0x10002, "", {test.fault});
    EXPECT_THAT(view.report,
                ElementsAre("Starting hardware test...", "Autodetecting hardware model...",
                            "Hardware model QZ-PRG02A detected.", "Testing programming site 1...",
                            test.message, "Programming site 1 error.",
                            "Testing programming site 2...", "Programming site 2 OK.", kFailed));
    EXPECT_THAT(view.verdicts, ElementsAre(kFailed));
    // False just for the last row, where the read of h90000012 itself fails. The later write to
    // that register is then expected to carry h0 in place of h1.
    const bool known = std::string(test.message) != "#test -o get -a h90000012";
    EXPECT_THAT(commands, Contains("#test -o set -a h90000011 -v h2"));
    EXPECT_THAT(commands, Contains(known ? "#test -o set -a h90000012 -v h1"
                                         : "#test -o set -a h90000012 -v h0"));
    EXPECT_EQ(commands.back(), "#test -o set -a h90000005 -v h0");
  }
}

// The limit lies 5 percent under 2.5 V: 2500 * 0.95 = 2375 mV still passes and 2374 fails. This
// supply is checked in the preparation, so after its fault no site is tested.
TEST_F(HardwareTestRun, SupplyVoltageAtItsLimits) {
  const std::string first = "@1 get -a h90000023";
  Run("QZ-PRG02A", 0x10002, "", {"read=h90000023:2375" + first});
  EXPECT_THAT(view.verdicts, Not(Contains(kFailed)));
  view = {};
  Run("QZ-PRG02A", 0x10002, "", {"read=h90000023:2374" + first});
  EXPECT_THAT(view.report, Contains("PPSC at 2.5V (ERR050) - value=2374mV"));
  EXPECT_THAT(view.report, Not(Contains("Testing programming site 1...")));
  EXPECT_THAT(view.verdicts, ElementsAre(kFailed));
}

// The site passes, and the interface fault is enough to fail the test. The last command is the
// write to h90000012 here, not the one to h90000005 that ends a passing run of this model.
TEST_F(HardwareTestRun, LowLevelInterfaceFault) {
  Run("QZ-PRG01A", 0x10001, "", {"read=h90000015:0"});
  EXPECT_THAT(view.report, IsSupersetOf({"Programming site 1 OK.", "BUSY-START (ERR103)",
                                         "Low-Level Interface signals error.", kFailed}));
  EXPECT_EQ(commands.back(), "#test -o set -a h90000012 -v h1");
}

// 0x10004 is the number of QZ-PRG04A, and 0x30001 belongs to no model used in these tests. Either
// way the model query is the only command sent, so no output is switched on a programmer that
// doesn't match the settings.
TEST_F(HardwareTestRun, EndsWhenTheModelIsAnotherOne) {
  for (const std::uint32_t answer : {0x10004u, 0x30001u}) {
    view = {};
    Run("QZ-PRG02A", answer);
    EXPECT_EQ(view.report.back(), kNoModel);
    EXPECT_THAT(view.verdicts, ElementsAre(kNoModel));
    EXPECT_THAT(commands, ElementsAre("#sys -o get -p model"));
  }
  view = {};
  // A refused lliop command gives the general failure verdict, not the one about the model, and
  // ends the run before any #test command.
  Run("Nimbo1", 0x20001, "", {"fail lliop"});
  EXPECT_THAT(view.verdicts, ElementsAre(kFailed));
  EXPECT_THAT(commands, Not(Contains(HasSubstr("#test"))));
}

// Unlike a fault of one site, a lost link ends the run, and the remaining sites are not tried.
TEST_F(HardwareTestRun, EndsWhenTheLinkIsLost) {
  Run("QZ-PRG08A", 0x10008, "", {"drop PAC_CH"});
  EXPECT_THAT(view.report, AllOf(Contains("Programming site 1 error."),
                                 Not(Contains("Testing programming site 2..."))));
  // The board doesn't stay under power.
  EXPECT_THAT(commands, Contains("#test -o set -a h90000022 -v h00").Times(2));
  EXPECT_THAT(view.verdicts, ElementsAre(kFailed));
}

// Whether the command is lost or refused, the write of h00 to h90000022 must appear exactly twice.
// The view isn't checked, so it needs no reset between the runs.
TEST_F(HardwareTestRun, OneFailedCommandOfTheResetLeavesNoPowerOn) {
  for (const char* fault : {"drop@2 PPSIO_USD0", "fail@2 PPSIO_USD0"}) {
    Run("QZ-PRG01A", 0x10001, "", {fault});
    EXPECT_THAT(commands, Contains("#test -o set -a h90000022 -v h00").Times(2)) << fault;
  }
}

// On this model a refused read of h90000012 is listed in the report but doesn't count as a fault.
// On QZ-PRG02A a failure of the same command makes site 1 fail.
TEST_F(HardwareTestRun, OutputsThatAModelHasNotDontFailIt) {
  Run("QZ-PRG01A", 0x10001, "", {"fail get -a h90000012"});
  EXPECT_THAT(view.report,
              AllOf(Contains("#test -o get -a h90000012"), Contains("Programming site 1 OK.")));
  EXPECT_THAT(view.verdicts, Not(Contains(kFailed)));
}

// The first prompt is accepted and the second declined, so site 4 is still tested and site 5
// isn't. The report ends by saying the test was not completed, while the verdict is the ordinary
// failure text. The closing write to h90000005 still has to come.
TEST_F(HardwareTestRun, EndsWhenTheUserGivesUp) {
  view.boards = 1;
  Run("QZ-PRG08A", 0x10008);
  EXPECT_THAT(view.report, AllOf(Contains("Programming site 4 OK."),
                                 Not(Contains("Testing programming site 5..."))));
  EXPECT_EQ(view.report.back(), "Test ended - not completed.");
  EXPECT_THAT(view.verdicts, ElementsAre(kFailed));
  EXPECT_EQ(commands.back(), "#test -o set -a h90000005 -v h0");
}

}  // namespace
}  // namespace qz
