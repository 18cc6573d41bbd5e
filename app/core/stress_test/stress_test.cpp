#include "app/core/stress_test/stress_test.h"

#include <algorithm>

#include "app/core/log/log.h"
#include "common/checksum.h"
#include "common/files.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr std::string_view kSend = "#fs -o send", kReceive = "#fs -o receive";
constexpr char kStopped[] = "STOPPED";
constexpr auto kPauseAfterFailure = 5000ms;
constexpr Milliseconds kSilence{60000};  // longer, and the programmer is lost

bool IsFileCommand(std::string_view command) {
  return command.starts_with(kSend) || command.starts_with(kReceive);
}

std::string Argument(std::string_view command, std::string_view start) {
  return std::string(Trim(command.substr(start.size())));
}

// In one line.
std::string Shown(std::string_view answer) {
  std::string line;
  for (const std::string_view part : Tokens(answer, "\r\n")) {
    if (!line.empty()) line += ' ';
    line += part;
  }
  return line;
}

}  // namespace

void StressTest::RunSingle(std::size_t unit) {
  CountRun(unit, RunUnitTest(unit));
}

void StressTest::RunSequential(std::uint32_t cycles) {
  Reset();
  for (std::uint32_t cycle = 0; cycle < cycles; ++cycle) {
    for (std::size_t unit = 0; unit < units_.size() && !stopped_; ++unit) RunSingle(unit);
  }
  for (std::size_t unit = 0; unit < units_.size(); ++unit) ShowResult(unit);
}

void StressTest::RunParallel(std::uint32_t cycles) {
  Reset();
  std::vector<Step> steps;
  for (const StressUnit& unit : units_) {
    steps.push_back(IsFileCommand(unit.command) ? Step::RunWhole : Step::Open);
  }
  while (std::ranges::any_of(steps, [](Step step) { return step != Step::Finished; })) {
    for (std::size_t unit = 0; unit < units_.size(); ++unit) {
      if (steps[unit] == Step::Finished) continue;
      comm_.SelectInstrument(static_cast<int>(unit));
      steps[unit] = stopped_ ? Stop(unit) : MakeStep(unit, steps[unit], cycles);
    }
  }
}

StressTest::Step StressTest::MakeStep(std::size_t unit, Step step, std::uint32_t cycles) {
  const std::string& command = units_[unit].command;
  switch (step) {
    case Step::Open:
      if (!Open(unit)) return Step::Failed;
      view_.Status(unit, "OPEN OK");
      return Step::Send;
    case Step::Send:
      view_.Status(unit, HidePasswords(command));
      if (comm_.SendCommand(command)) return Step::ReadReply;
      Fail(unit, "!ERR;SEND", "ERR:SEND CMD");
      return Step::Failed;
    case Step::ReadReply:
      return ReadAnswer(unit, cycles);
    case Step::RunWhole:
      if (!RunUnitTest(unit)) return Step::Failed;
      CountRun(unit, true);
      return NextRun(unit, cycles);
    case Step::Failed:
      CountRun(unit, false);
      comm_.Close();
      view_.Pause(kPauseAfterFailure);
      return NextRun(unit, cycles);
    case Step::End:
      comm_.Close();
      ShowResult(unit);
      return Step::Finished;
    case Step::Finished:
      break;
  }
  return Step::Finished;
}

StressTest::Step StressTest::Stop(std::size_t unit) {
  comm_.Close();
  view_.Status(unit, kStopped);
  return Step::Finished;
}

StressTest::Step StressTest::ReadAnswer(std::size_t unit, std::uint32_t cycles) {
  std::string answer;
  if (!comm_.ReadReply(units_[unit].command, answer)) {
    Fail(unit, "!ERR;GET", "ERR:GETANSWER");
    return Step::Failed;
  }
  if (answer.ends_with('*')) {
    view_.Status(unit, "WAIT");
    return Step::ReadReply;
  }
  const std::string shown = Shown(answer);
  if (!answer.ends_with('>')) {
    Fail(unit, "!FAIL;" + shown, shown.size() > 1 ? shown : "FAIL");
    return Step::Failed;
  }
  view_.ResultLine(unit, ">PASS;" + shown);
  CountRun(unit, true);
  view_.Status(unit, "OK");
  comm_.Close();
  return NextRun(unit, cycles);
}

StressTest::Step StressTest::NextRun(std::size_t unit, std::uint32_t cycles) const {
  if (units_[unit].runs >= cycles) return Step::End;
  return IsFileCommand(units_[unit].command) ? Step::RunWhole : Step::Open;
}

bool StressTest::RunUnitTest(std::size_t unit) {
  comm_.SelectInstrument(static_cast<int>(unit));
  const bool passed = Open(unit) && RunCommand(unit);
  return comm_.Close() && passed;
}

bool StressTest::RunCommand(std::size_t unit) {
  const std::string& command = units_[unit].command;
  if (command.starts_with(kSend)) return SendAndCompare(unit, Argument(command, kSend));
  if (command.starts_with(kReceive)) return Receive(unit, Argument(command, kReceive));
  return RunPlainCommand(unit);
}

bool StressTest::RunPlainCommand(std::size_t unit) {
  const std::string& command = units_[unit].command;
  view_.Status(unit, "RUNNING");
  Reply reply;
  if (!Execute(command, reply)) {
    return Fail(unit, "!ERR;TIMEOUT", "TIMEOUT");
  }
  if (reply.status != '>') return Fail(unit, "!ERR;" + Shown(reply.text), "FAIL");
  view_.ResultLine(unit, ">PASS;" + Shown(reply.text));
  view_.Status(unit, "PASS");
  return true;
}

bool StressTest::Execute(const std::string& command, Reply& reply) {
  return comm_.ExecuteWithCallback(command, reply, std::max(kSilence, Comm::TimeoutOf(command)));
}

bool StressTest::SendAndCompare(std::size_t unit, const std::string& file) {
  view_.Status(unit, "SENDING");
  const auto contents = ReadFile(PathFromUtf8(file));
  const std::string name = PathToUtf8(PathFromUtf8(file).filename());
  // The name goes into the commands below: one with a blank would delete another file.
  if (!contents || !IsCommandValue(name)) return Fail(unit, "!ERR;NO FILE FOUND", "FILE OPEN");

  // It may not be there yet.
  Reply reply;
  if (!Execute("#fs -o del -f \\images\\" + name, reply)) {
    return Fail(unit, "!ERR;TIMEOUT DELETE", "TIMEOUT");
  }
  if (!comm_.SendFile(file, "\\images\\")) return Fail(unit, "!ERR;TIMEOUT", "TIMEOUT");
  view_.ResultLine(unit, ">SEND;OK");
  view_.Status(unit, "SEND OK");

  view_.Status(unit, "CALC CRC32");
  const std::string query = "#fs -o get -f \\images\\" + name + " -p calc -r crc32";
  if (!Execute(query, reply)) {
    return Fail(unit, "!ERR;TIMEOUT GET CHECKSUM", "TIMEOUT");
  }
  const std::string answer = Shown(reply.text);
  const auto sum = ParseNumberText(answer);
  if (reply.status != '>' || (!answer.empty() && sum && *sum != Crc32(AsBytes(*contents)))) {
    return Fail(unit, "!ERR;" + answer, "FAIL");
  }
  view_.ResultLine(unit, ">CRC32;" + answer);
  view_.Status(unit, "PASS");
  return true;
}

bool StressTest::Receive(std::size_t unit, const std::string& file) {
  view_.Status(unit, "RECEIVING");
  if (!comm_.ReceiveFile(file, folder_)) return Fail(unit, "!ERR;RECEIVE FILE", "ERROR");
  view_.ResultLine(unit, ">RECEIVE;OK");
  view_.Status(unit, "PASS");
  return true;
}

void StressTest::Reset() {
  stopped_ = false;
  for (std::size_t i = 0; i < units_.size(); ++i) {
    units_[i].runs = units_[i].passes = 0;
    view_.Status(i, {});
    view_.Counts(i);
  }
}

bool StressTest::Open(std::size_t unit) {
  const StressUnit& tested = units_[unit];
  view_.ResultLine(unit, "#START;" + HidePasswords(tested.command));
  view_.Status(unit, "OPEN PORT");
  return comm_.Open(tested.channel, tested.settings) ||
         Fail(unit, "!ERR;OPEN PORT", "ERR:OPEN PORT");
}

bool StressTest::Fail(std::size_t unit, const std::string& line, const std::string& status) {
  const bool stopped = comm_.WaitEnded();
  stopped_ = stopped_ || stopped;
  units_[unit].failure = stopped ? kStopped : status;
  view_.ResultLine(unit, stopped ? "!ERR;STOPPED" : line);
  view_.Status(unit, units_[unit].failure);
  return false;
}

void StressTest::CountRun(std::size_t unit, bool passed) {
  ++units_[unit].runs;
  if (passed) ++units_[unit].passes;
  view_.Counts(unit);
}

void StressTest::ShowResult(std::size_t unit) {
  const StressUnit& tested = units_[unit];
  if (tested.runs > 0) view_.Status(unit, tested.passes == tested.runs ? "PASS" : tested.failure);
}

}  // namespace qz
