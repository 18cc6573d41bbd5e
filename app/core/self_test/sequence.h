// The self-test's exchanges with the programmer: lists of steps, and how they are run.
#pragma once

#include <chrono>
#include <cstdint>
#include <span>
#include <string>

#include "app/core/programmer/site_signals.h"
#include "app/core/self_test/board_prompt.h"
#include "devsel/core/model_tables.h"

namespace qz {

class TestRegisters;

// The site under test, with what lies between it and its test board.
struct TestedSite {
  Hardware hardware = Hardware::Gang;
  int site = 0;
  int layer = 0;       // of the demultiplexer
  bool relay = false;  // a relay barrier module
  bool demultiplexer = false;

  bool HasModule() const { return relay || demultiplexer; }
  // What closes the module's relays for this site, or selects its layer.
  std::uint8_t ModuleByte() const;
};

enum class Verb {
  Write,      // send a command
  Pause,      // for `value` milliseconds
  Read,       // the reply AND `mask` must be between `low` and `high`
  OthersOff,  // no other channel of the same board may have a voltage
  SetOutput,  // make a line an output (`value` 1) or an input
  SetLevel,   // of an output
  Expect,     // a line must read `value`
};

using Condition = bool (*)(const TestedSite& site);

// Commands and messages may name what depends on the site, see sequence.cpp.
struct Step {
  Verb verb;
  const char* command = "";
  const char* message = "";  // reported when the check fails
  IspLine line = IspLine::L01;
  std::uint32_t value = 0;
  std::uint32_t low = 0, high = 0, mask = 0xFFFFFFFF;
  Condition condition = nullptr;  // none: always

  constexpr Step When(Condition only) const {
    Step step = *this;
    step.condition = only;
    return step;
  }
};

constexpr Step Write(const char* command) {
  return {.verb = Verb::Write, .command = command};
}
constexpr Step Pause(std::uint32_t milliseconds) {
  return {.verb = Verb::Pause, .value = milliseconds};
}
constexpr Step Read(const char* command, std::uint32_t low, std::uint32_t high,
                    const char* message) {
  return {.verb = Verb::Read, .command = command, .message = message, .low = low, .high = high};
}
constexpr Step ReadBits(const char* command, std::uint32_t mask, std::uint32_t low,
                        std::uint32_t high, const char* message) {
  Step step = Read(command, low, high, message);
  step.mask = mask;
  return step;
}
constexpr Step OthersOff(const char* message) {
  return {.verb = Verb::OthersOff, .message = message, .high = 2000};
}
constexpr Step Drive(IspLine line) {
  return {.verb = Verb::SetOutput, .line = line, .value = 1};
}
constexpr Step Release(IspLine line) {
  return {.verb = Verb::SetOutput, .line = line, .value = 0};
}
constexpr Step Level(IspLine line, std::uint32_t level) {
  return {.verb = Verb::SetLevel, .line = line, .value = level};
}
constexpr Step Expect(IspLine line, std::uint32_t level, const char* message) {
  return {.verb = Verb::Expect, .message = message, .line = line, .value = level};
}

// What the self-test needs of its window.
class SelfTestView {
 public:
  virtual ~SelfTestView() = default;
  virtual void AppendReportLine(const std::string& text) = 0;
  virtual bool AskForBoard(const BoardPrompt& prompt) = 0;  // false: the user gave up
  virtual void ShowVerdict(const std::string& text, bool passed) = 0;
  virtual void Wait(std::chrono::milliseconds time) = 0;
};

// Stops at the first command that is refused, which is reported, and at the first failed check.
bool RunSequence(std::span<const Step> steps, const TestedSite& site, TestRegisters& registers,
                 SelfTestView& view);

}  // namespace qz
