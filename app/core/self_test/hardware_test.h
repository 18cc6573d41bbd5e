#pragma once

#include "app/core/programmer/test_registers.h"
#include "app/core/self_test/sequence.h"

namespace qz {

class Comm;
struct ProjectState;

// Tests the connected programmer, with its test board, from start to verdict. The link is open.
class HardwareTest {
 public:
  HardwareTest(const ProjectState& state, Comm& comm, SelfTestView& view);

  void Run();

 private:
  enum class Outcome { Passed, Failed, Stopped };

  Outcome TestSites(const ProgrammerModel& model);
  bool TestSite(const TestedSite& site);
  bool TestLowLevelInterface(const TestedSite& site);
  void Send(const std::string& command);
  void ResetHardware();
  void ClearIndicators();
  void Report(const std::string& text) { view_.AppendReportLine(text); }

  const ProjectState& state_;
  Comm& comm_;
  SelfTestView& view_;
  TestRegisters registers_;
};

}  // namespace qz
