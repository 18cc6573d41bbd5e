#include "app/core/programmer/file_listing.h"

#include <array>
#include <charconv>
#include <chrono>

#include "comm/core/programmer_link.h"
#include "common/text.h"

namespace qz {
namespace {

template <typename Number>
bool ParseDecimal(std::string_view text, Number& value) {
  const char* const end = text.data() + text.size();
  const auto result = std::from_chars(text.data(), end, value);
  return result.ec == std::errc() && result.ptr == end;
}

// 0 when it is no valid local time.
std::time_t ParseTime(std::string_view date, std::string_view time) {
  std::array<int, 6> numbers{};
  std::size_t count = 0;
  for (const auto& [text, separators] : {std::pair{date, "/"}, std::pair{time, ":;"}}) {
    for (const std::string_view part : Tokens(text, separators)) {
      if (count == numbers.size() || !ParseDecimal(part, numbers[count++])) return 0;
    }
  }
  const auto [year, month, day, hour, minute, second] = numbers;
  const std::chrono::year_month_day valid{std::chrono::year(year), std::chrono::month(month),
                                          std::chrono::day(day)};
  if (count != numbers.size() || !valid.ok() || hour > 23 || minute > 59 || second > 59) return 0;
  std::tm local{};
  local.tm_year = year - 1900;
  local.tm_mon = month - 1;
  local.tm_mday = day;
  local.tm_hour = hour;
  local.tm_min = minute;
  local.tm_sec = second;
  local.tm_isdst = -1;
  return std::max<std::time_t>(std::mktime(&local), 0);
}

}  // namespace

// "2026/12/20 10:15:02 [DIR] images", "2026/12/20 10:15:02 [FILE] 1234 a.qzi" or, without the
// kind, "2026/12/20 10:15:02 1234 a.qzi".
std::vector<MYFILE> ParseFileListing(std::string_view answer, std::string_view folder) {
  std::vector<MYFILE> files;
  for (std::string_view line : Tokens(answer, "\r\n")) {
    MYFILE file;
    const std::string_view date = TakeWord(line);
    file.time = ParseTime(date, TakeWord(line));
    const std::string_view kind = TakeWord(line, " \t[]");
    file.folder = kind == "DIR";
    if (!file.folder && !ParseDecimal(kind, file.size)) {
      ParseDecimal(TakeWord(line), file.size);
    }
    file.name = Trim(line);  // with its blanks: a part of it would be another file
    // With folders in its name it would be another file once it is received.
    if (file.name.empty() || file.name.find_first_of("/\\") != file.name.npos) continue;
    file.path = ProgrammerPath(folder, file.name);
    files.push_back(std::move(file));
  }
  return files;
}

}  // namespace qz
