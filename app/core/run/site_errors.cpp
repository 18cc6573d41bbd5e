/*
 * Turns the programmer's raw answers into text for people. DescribeErrors picks the messages meant
 * for the user out of the error lines and puts the raw lines below them. DescribeVersions asks the
 * programmer for its own version and then for that of the driver module.
 */
#include "app/core/run/site_errors.h"

#include <cstdint>
#include <string_view>

#include "app/core/programmer/comm.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr std::uint32_t kReported = 0x40000000;  // the error is one for the user

// The views point into the parsed text and must not outlive it.
struct ErrorLine {
  std::uint32_t code = 0;
  std::string_view projectLine, message;
};

// Each TakeWord goes on where the last one stopped, so the order of the calls is the order of the
// fields. 'h40000012 17 "No answer"' gives 0x40000012, "17" and "No answer".
ErrorLine ParseErrorLine(std::string_view text) {
  ErrorLine line;
  line.code = ReadDigits(TakeWord(text, "hH ,"), 16);
  line.projectLine = TakeWord(text, "\t ,");
  line.message = TakeWord(text, "\"");
  return line;
}

// A line of quoted fields without its quotes and without the maker's notice.
std::string PlainVersionLine(std::string_view line) {
  if (line.find('"') == line.npos) return std::string(line);
  std::string plain;
  // Splitting at the quotes puts the quoted fields at the odd indexes and the separators at the
  // even ones: '"Abc","1.2"' has Abc at 1 and 1.2 at 3.
  const auto parts = Split(line, '"');
  for (std::size_t i = 1; i < parts.size(); i += 2) {
    if (StartsWithIgnoreCase(parts[i], "(c)")) continue;
    plain.append(plain.empty() ? "" : ", ").append(parts[i]);
  }
  return plain;
}

}  // namespace

std::string DescribeErrors(const std::string& errors, int site) {
  std::string text;
  for (const std::string_view line : Tokens(errors, "\r\n")) {
    const ErrorLine error = ParseErrorLine(line);
    if (!(error.code & kReported)) continue;
    // The heading is written once, with the project line of the first reported error. Without such
    // an error the text is just the raw lines under their own heading.
    if (text.empty()) {
      text = Format("Project line %s generated the following errors", error.projectLine) +
             (site > 0 ? Format(" on site %d", site) : "") + ":\n";
    }
    text.append("\n").append(error.message);
  }
  if (!text.empty()) text += "\n\n";
  return text + "Extended error information:\n\n" + errors;
}

std::string DescribeVersions(Comm& instrument, const std::string& module) {
  std::string versions, answer;
  if (instrument.Execute("#sys -o get -p ver -v sys", &answer)) {
    for (const std::string_view line : Tokens(answer, "\r\n")) {
      versions += PlainVersionLine(line) + "\n";
    }
  }
  // A programmer that stays silent is asked once.
  if (instrument.Answered() && instrument.Execute("#sys -o get -p ver -v drivers", &answer)) {
    versions += PlainVersionLine(FindModuleLine(answer, module));
  }
  return versions.empty() ? versions : "Driver Version information:\n\n" + versions;
}

}  // namespace qz
