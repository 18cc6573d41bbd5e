/*
 * Runs the self-test against the connected programmer and reports each stage to the view. Run
 * checks the model, TestSites walks through layers and sites and asks for the board where it must
 * be moved, and the low-level interface comes last. The step sequences do the measuring through
 * registers_, whose link state also decides whether further commands are sent. Before the verdict
 * the test hardware is reset, whatever the outcome of the sites.
 */
#include "app/core/self_test/hardware_test.h"

#include <algorithm>

#include "app/core/programmer/associations.h"
#include "app/core/programmer/comm.h"
#include "app/core/programmer/programmer_model.h"
#include "app/core/self_test/board_prompt.h"
#include "app/core/self_test/sequences.h"
#include "app/core/state/project_state.h"
#include "common/format.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

constexpr char kNoModel[] = "Could not detect a valid hardware model. Test ended.";
constexpr char kErrors[] = "Test ended. Errors detected.";
constexpr char kPassed[] = "Test succesfully performed. No errors detected.";

}  // namespace

HardwareTest::HardwareTest(const ProjectState& state, Comm& comm, SelfTestView& view)
    : state_(state), comm_(comm), view_(view), registers_(comm) {}

void HardwareTest::Run() {
  Report("Starting hardware test...");
  Report("Autodetecting hardware model...");
  const std::string code = QueryProgrammerModel(comm_, state_);
  if (!code.empty()) Report(Format("Hardware model %s detected.", code));
  const ProgrammerModel& model = FindModel(code);
  // The detected model must also be the one in the settings, since the module and the prompts that
  // follow are chosen from them.
  if (code.empty() || code != state_.settings.model) {
    Report(kNoModel);
    return view_.ShowVerdict(kNoModel, false);
  }
  if (model.hardware == Hardware::Small && !ClearAssociation(comm_, 0)) {
    Report(kErrors);
    return view_.ShowVerdict(kErrors, false);
  }

  const Outcome outcome = TestSites(model);
  if (outcome == Outcome::Passed) {
    ResetHardware();
    Report(kPassed);
    view_.ShowVerdict(kPassed, true);
    // The indicators are cleared only after ShowVerdict has returned.
    return ClearIndicators();
  }
  Report(outcome == Outcome::Stopped ? "Test ended - not completed." : kErrors);
  view_.ShowVerdict(kErrors, false);
}

// After a failure the hardware is reset already.
HardwareTest::Outcome HardwareTest::TestSites(const ProgrammerModel& model) {
  // Common way out of the loops when the test is stopped or has failed: it resets the hardware,
  // clears the indicators and hands the outcome through.
  const auto stop = [this](Outcome outcome) {
    ResetHardware();
    ClearIndicators();
    return outcome;
  };

  const ExternalModule& module = FindModule(state_.settings.extModule);
  TestedSite site{
      .hardware = model.hardware, .relay = module.relay, .demultiplexer = module.channels != 0};
  bool passed = true;
  // Without a demultiplexer channels is 0, and max still gives one pass. With four channels and
  // eight sites the board is asked for at sites 0 and 4 of each layer, eight times in all.
  for (site.layer = 0; site.layer < std::max(module.channels, 1); ++site.layer) {
    for (site.site = 0; site.site < model.sites; ++site.site) {
      if (site.site % kSitesOfBoard == 0 &&
          !view_.AskForBoard(
              MakeBoardPrompt(model, state_.settings.extModule, site.site, site.layer)))
        return stop(Outcome::Stopped);
      // Runs once for the whole test, and only after the first prompt was accepted, when the board
      // is in place.
      if (site.site == 0 && site.layer == 0 &&
          !RunSequence(kPrepareTestHardware, site, registers_, view_))
        return stop(Outcome::Failed);
      // TestSite stands first so that it runs even after an earlier site failed; the other way
      // round, && would skip it. One run thus reports all bad sites.
      passed = TestSite(site) && passed;
      if (!comm_.Answered()) return stop(Outcome::Failed);  // the link is lost
    }
  }
  if (!passed) return stop(Outcome::Failed);

  if (model.hardware == Hardware::Gang) return Outcome::Passed;
  // The loops left both counters past their ends. The interface is tested as site 0 on layer 0.
  site.site = site.layer = 0;
  // A failure here needs no stop(), as TestLowLevelInterface resets the hardware itself.
  return TestLowLevelInterface(site) ? Outcome::Passed : Outcome::Failed;
}

// The OK and ERR outputs show the result; those of the other sites stay as they are.
bool HardwareTest::TestSite(const TestedSite& site) {
  Report(Format("Testing programming site %d...", site.site + 1));
  const auto read = [this](const char* command) {
    const auto value = registers_.ReadRegister(command);
    if (!value) Report(registers_.LastTestCommand());
    return value;
  };
  // Both outputs are read before the sequence runs, because a gang programmer's new values are
  // built from them further down.
  const auto ok = read("#test -o get -a h90000011");
  const auto error = read("#test -o get -a h90000012");
  // Only a gang programmer has outputs of other sites to keep.
  const bool known = (ok && error) || site.hardware != Hardware::Gang;
  const bool small = site.hardware == Hardware::Small;
  // Without known outputs the sequence is not run at all and the site counts as failed.
  const bool passed =
      known && RunSequence(small ? kTestMicroSite : kTestProgrammingSite, site, registers_, view_);

  if (small) {
    Send(Format("#test -o set -a h90000011 -v h%x", passed ? 1u : 0u));
    Send(Format("#test -o set -a h90000012 -v h%x", passed ? 0u : 1u));
  } else if (site.hardware == Hardware::Gang && known) {
    // Each site has one bit in both registers. If site 2 passes while OK reads 3, bit is 4, OK
    // becomes 7 and the same bit is taken out of ERR.
    const std::uint32_t bit = 1u << site.site;
    const auto setOk = Format("#test -o set -a h90000011 -v h%x", passed ? *ok | bit : *ok & ~bit);
    const auto setError =
        Format("#test -o set -a h90000012 -v h%x", passed ? *error & ~bit : *error | bit);
    // The output that goes out is first, so that never both are lit.
    Send(passed ? setError : setOk);
    Send(passed ? setOk : setError);
  }
  Report(Format(passed ? "Programming site %d OK." : "Programming site %d error.", site.site + 1));
  return passed;
}

// Both branches put out one output before lighting the other. On failure the reset and the
// clearing come first, so that the error output is set last and stays.
bool HardwareTest::TestLowLevelInterface(const TestedSite& site) {
  Report("Testing Low-Level Interface signals...");
  const bool small = site.hardware == Hardware::Small;
  if (RunSequence(small ? kTestMicroLowLevelInterface : kTestLowLevelInterface, site, registers_,
                  view_)) {
    Send("#test -o set -a h90000012 -v h0");
    Send("#test -o set -a h90000011 -v h1");
    Report("Low-Level Interface signals OK.");
    return true;
  }
  ResetHardware();
  ClearIndicators();
  Send("#test -o set -a h90000011 -v h0");
  Send("#test -o set -a h90000012 -v h1");
  Report("Low-Level Interface signals error.");
  return false;
}

void HardwareTest::Send(const std::string& command) {
  if (!registers_.IsLinked()) return;  // what got no answer is in the report
  if (!registers_.WriteRegister(command)) Report(registers_.LastTestCommand());
}

// Its last commands take the power off the board: they are sent whatever becomes of the others, as
// long as the programmer answers.
void HardwareTest::ResetHardware() {
  // Each step is run as a sequence of its own, since RunSequence would end at the first failure
  // and leave out the rest. A step is repeated, once, only if the link was lost. A step that
  // failed over a working link is passed over, and a link still lost after the second try ends the
  // reset. The steps see a default TestedSite, so they can't depend on the site under test.
  for (const Step& step : kResetTestHardware) {
    for (int tries = 2; tries > 0; --tries) {
      registers_.TryAgain();
      if (RunSequence({&step, 1}, {}, registers_, view_) || registers_.IsLinked()) break;
    }
    if (!registers_.IsLinked()) return;
  }
}

void HardwareTest::ClearIndicators() {
  Send("#test -o set -a h90000010 -v h0");
  Send("#test -o set -a h90000005 -v h0");
}

}  // namespace qz
