/*
 * Collects the lines of a script and takes option values out of such lines. Texts are split on the
 * way in, so each stored entry is one line, and added commands are watched for the one that
 * switches the supply on. Comments and banners go in without that test.
 */
#include "app/core/project/script_lines.h"

#include <algorithm>

#include "common/text.h"

namespace qz {

namespace {

constexpr std::string_view kPowerLine = "#prog -o cmd -c pps -v ";
constexpr std::string_view kBanner = "/////////////////////////////////////////////////////";

// Position after the option's name, where its value would begin, or npos.
std::size_t FindOption(std::string_view line, std::string_view option) {
  for (std::size_t at = line.find(option); at != std::string_view::npos;
       at = line.find(option, at + 1)) {
    const std::size_t end = at + option.size();
    // A whole word: "-m" is not in "--maxsites", nor "-d" in a name like "abc-d12".
    if ((at == 0 || line[at - 1] == ' ') && (end == line.size() || line[end] == ' ')) return end;
  }
  // Nothing matched as a whole word.
  return std::string_view::npos;
}

}  // namespace

std::string_view WithoutIndent(std::string_view line) {
  return line.substr(std::min(line.find_first_not_of(" \t"), line.size()));
}

std::optional<std::string> GetOptionValue(std::string_view line, std::string_view option) {
  const std::size_t end = FindOption(line, option);
  if (end == std::string_view::npos) return std::nullopt;
  // An option at the very end of the line has an empty value, which differs from a missing option;
  // without the limit substr would throw.
  std::string_view value = line.substr(std::min(end + 1, line.size()));
  value = value.substr(0, value.find_first_of("\r\n"));
  if (value.starts_with('[') || value.starts_with('"')) {
    const std::size_t close = value.find(value.front() == '[' ? ']' : '"', 1);
    // For -v "a b" -x the value of -v is "a b" with its quotes. When the closing character is
    // missing, the rest of the line is taken; npos + 1 would wrap to 0 and give nothing.
    return std::string(value.substr(0, close == std::string_view::npos ? close : close + 1));
  }
  return std::string(value.substr(0, value.find(' ')));
}

void ScriptLines::Add(std::string_view text) {
  for (const std::string_view line : SplitLines(text)) {
    // Stays set once it is: a later "off" doesn't take it back.
    if (line.starts_with(kPowerLine) && line.substr(kPowerLine.size()) != "off") powerOn_ = true;
    lines_.emplace_back(line);
  }
}

void ScriptLines::Comment(std::string_view text) {
  // Each line gets its own mark, or the second line of a text would stand in the script as a
  // command.
  for (const std::string_view line : SplitLines(text)) lines_.push_back("// " + std::string(line));
}

void ScriptLines::Banner(const std::vector<std::string>& comments) {
  lines_.emplace_back(kBanner);
  for (const std::string& comment : comments) Comment(comment);
  lines_.emplace_back(kBanner);
}

}  // namespace qz
