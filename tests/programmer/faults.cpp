/*
 * Turns the text of a fault into a Fault and decides which faults apply to a command. One table of
 * kinds serves the parser, the help text and the matching. The caller keeps the list of parsed
 * faults for as long as it counts, because the number of commands seen so far is stored in them.
 * For each command an ActiveFaults takes copies of those that apply, and the code that answers the
 * command asks it by kind.
 */
#include "tests/programmer/faults.h"

#include <algorithm>
#include <charconv>
#include <stdexcept>

#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

struct Kind {
  std::string_view name;
  std::string_view value;  // what the value is; empty: there is none
  bool textIsMessage;      // the text isn't part of a command
  std::string_view help;
};

// A kind with a value description requires "=VALUE", one without it forbids it. The help lists the
// kinds in this order.
constexpr Kind kKinds[] = {
    {"fail", "", false, "answer \"!\" and do nothing"},
    {"silent", "", false, "never answer"},
    {"drop", "", false, "close the connection instead of answering"},
    {"delay", "MS", false, "answer so many milliseconds later"},
    {"busy", "COUNT", false, "so many \"*\" lines first"},
    {"joined", "COUNT", false, "the same, all in one segment with the answer"},
    {"split", "", false, "the answer byte by byte"},
    {"part", "COUNT", false, "only so many bytes of the answer"},
    {"bare", "", false, "lines of data as they are, though one may end like an answer"},
    {"lose", "FRAME", false, "lose this frame of the transfer; 1 is the header"},
    {"damage", "FRAME", false, "flip a bit of it"},
    {"repeat", "FRAME", false, "let it arrive twice"},
    {"late", "FRAME", false, "let it arrive 4 seconds late"},
    {"nak", "FRAME", false, "turn the ACK for it into a NAK"},
    {"lose-answer", "FRAME", false, "lose the ACK for it"},
    {"stranger", "FRAME", false, "LAN: a datagram from another port comes before it"},
    {"error", "SITE", true, "each run has the error line TEXT on this site; 0 is the project"},
    {"cut", "SITE:LINE", false, "part an ISP line from its net, such as 1:L05"},
    {"read", "REGISTER:VALUE", false, "a test register reads so, such as h90000023:2000"},
};

}  // namespace

// Reads the digits at the start and ignores the rest: "1:L05" gives 1. Text without a leading
// number gives 0.
int Fault::Number() const {
  int number = 0;
  std::from_chars(value.data(), value.data() + value.size(), number);
  return number;
}

// Splits at the first blank. "delay=500@2 #exec" gives the kind "delay", the value "500", only = 2
// and the text "#exec".
Fault ParseFault(std::string_view text) {
  Fault fault;
  std::string_view head = text.substr(0, text.find(' '));
  fault.text = Trim(text.substr(head.size()));
  // Searched in the head alone, so an "@" in TEXT belongs to the text.
  if (const auto at = head.find('@'); at != head.npos) {
    const std::string_view number = head.substr(at + 1);
    std::from_chars(number.data(), number.data() + number.size(), fault.only);
    if (fault.only <= 0) throw std::invalid_argument("Not a count: " + std::string(text));
    head = head.substr(0, at);
  }
  // Without "=" the whole head is the kind and the value is empty; the limits keep substr within
  // the head.
  const auto equals = std::min(head.find('='), head.size());
  fault.kind = head.substr(0, equals);
  fault.value = head.substr(std::min(equals + 1, head.size()));
  const auto kind = std::ranges::find(kKinds, fault.kind, &Kind::name);
  if (kind == std::end(kKinds) || kind->value.empty() != fault.value.empty())
    throw std::invalid_argument("Not a fault: " + std::string(text));
  return fault;
}

std::string FaultHelp() {
  std::string help;
  for (const Kind& kind : kKinds) {
    const std::string name =
        std::string(kind.name) + (kind.value.empty() ? "" : "=") + std::string(kind.value);
    help += Format("  %-22s %s\n", name, kind.help);
  }
  return help;
}

// The faults have to come from ParseFault: the lookup of the kind isn't checked here.
ActiveFaults::ActiveFaults(std::vector<Fault>& all, std::string_view command) {
  for (Fault& fault : all) {
    const auto kind = std::ranges::find(kKinds, fault.kind, &Kind::name);
    // An empty text is found in any command. The text of an error message can't select commands,
    // so "#exec" does.
    const std::string_view part = kind->textIsMessage ? "#exec" : std::string_view(fault.text);
    if (command.find(part) == command.npos) continue;
    // Counts before comparing, so @1 means the first matching command.
    ++fault.seen;
    if (fault.only == 0 || fault.only == fault.seen) faults_.push_back(fault);
  }
}

// The first one given wins. The pointer is good as long as this object lives.
const Fault* ActiveFaults::Find(std::string_view kind) const {
  const auto fault = std::ranges::find(faults_, kind, &Fault::kind);
  return fault == faults_.end() ? nullptr : &*fault;
}

std::vector<Fault> ActiveFaults::All(std::string_view kind) const {
  std::vector<Fault> found;
  std::ranges::copy_if(faults_, std::back_inserter(found),
                       [kind](const Fault& fault) { return fault.kind == kind; });
  return found;
}

}  // namespace qz
