// Sends several programmers their command many times and counts how often it was done.
#pragma once

#include <string>
#include <vector>

#include "app/core/programmer/comm.h"
#include "app/core/stress_test/stress_units.h"

namespace qz {

// What a test reports. The calls come from within the test.
class StressTestView {
 public:
  virtual ~StressTestView() = default;
  virtual void Status(std::size_t unit, const std::string& text) = 0;
  virtual void Counts(std::size_t unit) = 0;
  // The first character tells the kind: ">" done, "!" failed.
  virtual void ResultLine(std::size_t unit, const std::string& text) = 0;
  virtual void Pause(Milliseconds time) = 0;
};

// Each unit has a link of its own: its index is that of the instrument.
class StressTest {
 public:
  // Files that a command fetches go into `folder`.
  StressTest(Comm& comm, std::vector<StressUnit>& units, StressTestView& view, std::string folder)
      : comm_(comm), units_(units), view_(view), folder_(std::move(folder)) {}

  void RunSingle(std::size_t unit);
  void RunSequential(std::uint32_t cycles);
  // The units take turns step by step, so that their commands run side by side.
  void RunParallel(std::uint32_t cycles);

 private:
  enum class Step { Open, Send, ReadReply, RunWhole, Failed, End, Finished };

  bool RunUnitTest(std::size_t unit);
  bool RunCommand(std::size_t unit);
  bool RunPlainCommand(std::size_t unit);
  bool Execute(const std::string& command, Reply& reply);
  bool SendAndCompare(std::size_t unit, const std::string& file);
  bool Receive(std::size_t unit, const std::string& file);

  Step MakeStep(std::size_t unit, Step step, std::uint32_t cycles);
  Step Stop(std::size_t unit);
  Step ReadAnswer(std::size_t unit, std::uint32_t cycles);
  Step NextRun(std::size_t unit, std::uint32_t cycles) const;

  void Reset();
  bool Open(std::size_t unit);
  bool Fail(std::size_t unit, const std::string& line, const std::string& status);
  void CountRun(std::size_t unit, bool passed);
  void ShowResult(std::size_t unit);

  Comm& comm_;
  std::vector<StressUnit>& units_;
  StressTestView& view_;
  std::string folder_;
  bool stopped_ = false;  // the user has ended a wait, and the test with it
};

}  // namespace qz
