/*
 * Interprets the step tables of the self-test. RunSequence goes through the steps in order, leaves
 * out those whose condition doesn't hold for the site, and stops at the first that fails. A Runner
 * carries out one step at a time: it fills the site's names into the command, uses the registers
 * and compares what it reads. A failure is put into the report where it is found, so callers need
 * only the bool.
 */
#include "app/core/self_test/sequence.h"

#include <fmt/args.h>
#include <fmt/format.h>

#include "app/core/programmer/test_registers.h"

namespace qz {
namespace {

// Register of site 0; the others follow one by one, so site 3 has 0x90000028.
constexpr std::uint32_t kFirstChannel = 0x90000025;

class Runner {
 public:
  Runner(const TestedSite& site, TestRegisters& registers, SelfTestView& view)
      : site_(site), registers_(registers), view_(view) {}

  bool Run(const Step& step) {
    switch (step.verb) {
      case Verb::Write:
        return Sent(registers_.WriteRegister(Text(step.command)));
      case Verb::Pause:
        view_.Wait(std::chrono::milliseconds(step.value));
        return true;
      case Verb::Read:
        return ReadValue(step);
      case Verb::OthersOff:
        return OthersAreOff(step);
      case Verb::SetOutput:
        // L01 is written and read by register calls of its own, here as in ExpectLevel; the other
        // lines go by their pin bits.
        return Sent(step.line == IspLine::L01 ? registers_.WriteField(Pin(step), Bit(step))
                                              : registers_.WritePinBitB(Pin(step), Bit(step)));
      case Verb::SetLevel:
        return Sent(registers_.WritePinBitA(Pin(step), Bit(step)));
      case Verb::Expect:
        return ExpectLevel(step);
    }
    return false;
  }

 private:
  unsigned Pin(const Step& step) const { return FindSiteSignal(site_.site, step.line).pin; }
  static std::uint8_t Bit(const Step& step) { return static_cast<std::uint8_t>(step.value); }

  std::uint32_t PinBit(IspLine line) const {
    // The bit within a 32-bit register: pin 37 gives 37 % 32 = 5, so 0x20.
    return 1u << FindSiteSignal(site_.site, line).pin % 32;
  }

  // The names that a step's texts may hold in braces.
  std::string Text(const char* text, std::uint32_t value = 0, int other = 0) const {
    fmt::dynamic_format_arg_store<fmt::format_context> names;
    constexpr const char* kLines[kIspLines] = {"L01", "L02", "L03", "L04", "L05", "L06", "L07"};
    for (int line = 0; line < kIspLines; ++line) {
      const SiteSignal signal = FindSiteSignal(site_.site, static_cast<IspLine>(line));
      names.push_back(fmt::arg(kLines[line], signal.name));
    }
    names.push_back(fmt::arg("bitL02", PinBit(IspLine::L02)));
    names.push_back(fmt::arg("bitL05", PinBit(IspLine::L05)));
    names.push_back(fmt::arg("site", site_.site));
    names.push_back(fmt::arg("siteBit", 1u << site_.site));
    names.push_back(fmt::arg("other", other));
    names.push_back(fmt::arg("channel", kFirstChannel + static_cast<unsigned>(site_.site)));
    names.push_back(fmt::arg("module", site_.ModuleByte()));
    names.push_back(fmt::arg("value", value));
    return fmt::vformat(text, names);
  }

  // Passes the result through and, if a command failed, reports that command. Checked does the
  // same for a wrong value, with the step's message.
  bool Sent(bool done) {
    if (!done) view_.AppendReportLine(registers_.LastTestCommand());
    return done;
  }

  bool Checked(bool right, const std::string& message) {
    if (!right) view_.AppendReportLine(message);
    return right;
  }

  bool ReadValue(const Step& step) {
    const auto value = registers_.ReadRegister(Text(step.command));
    if (!Sent(value.has_value())) return false;
    // Only the masked bits are compared, and both limits are included. With mask 0xFF and limits
    // 0x10 to 0x20, a value of 0x118 counts as 0x18 and is right. The message shows the value as
    // it was read, unmasked.
    const std::uint32_t bits = *value & step.mask;
    return Checked(step.low <= bits && bits <= step.high, Text(step.message, *value));
  }

  bool OthersAreOff(const Step& step) {
    // The integer division finds the first site on the same board: for site 6 it is 4, so 4, 5 and
    // 7 are checked. The first site without an answer or above the limit ends the check.
    const int first = site_.site / kSitesOfBoard * kSitesOfBoard;
    for (int other = first; other < first + kSitesOfBoard; ++other) {
      if (other == site_.site) continue;
      const auto value = registers_.ReadRegister(
          fmt::format("#test -o get -a h{:x}", kFirstChannel + static_cast<unsigned>(other)));
      if (!Sent(value.has_value()) ||
          !Checked(*value <= step.high, Text(step.message, *value, other)))
        return false;
    }
    return true;
  }

  bool ExpectLevel(const Step& step) {
    const auto level = step.line == IspLine::L01 ? registers_.ReadStatusBit(Pin(step))
                                                 : registers_.ReadPinBit(Pin(step));
    // Sent must come first: it ends the expression when there is no level, which may then not be
    // dereferenced.
    return Sent(level.has_value()) && Checked(*level == (step.value != 0), Text(step.message));
  }

  const TestedSite& site_;
  TestRegisters& registers_;
  SelfTestView& view_;
};

}  // namespace

std::uint8_t TestedSite::ModuleByte() const {
  if (!demultiplexer) return 0;
  // Each board has four bits, one for each layer. Layer 1 gives 0xFD, used as it is for sites 0 to
  // 3. For site 5 it is shifted to 0xFD0, filled up to 0xFDF and cut to 0xDF, so the lower four
  // bits select nothing.
  const unsigned select = (1u << layer) ^ 0xFF;  // a 0 bit selects
  return static_cast<std::uint8_t>(site < kSitesOfBoard ? select : select << 4 | 0xF);
}

bool RunSequence(std::span<const Step> steps, const TestedSite& site, TestRegisters& registers,
                 SelfTestView& view) {
  Runner runner(site, registers, view);
  for (const Step& step : steps) {
    // A step left out is no failure, so a sequence in which no step applies passes.
    if (step.condition && !step.condition(site)) continue;
    if (!runner.Run(step)) return false;
  }
  return true;
}

}  // namespace qz
