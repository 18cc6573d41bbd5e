#include "app/core/log/capped_log.h"

#include <algorithm>

#include "common/text.h"

namespace qz {
namespace {

constexpr std::size_t kLineEnd = 2;

bool StartsCharacter(char c) {
  return (static_cast<unsigned char>(c) & 0xC0) != 0x80;
}

std::size_t SizeOf(std::string_view line) {
  return static_cast<std::size_t>(std::ranges::count_if(line, StartsCharacter)) + kLineEnd;
}

// The last characters that fit.
std::string_view Tail(std::string_view line) {
  for (std::size_t size = SizeOf(line); size > CappedLog::kMaximumSize; --size) {
    do {
      line.remove_prefix(1);
    } while (!line.empty() && !StartsCharacter(line.front()));
  }
  return line;
}

}  // namespace

std::size_t CappedLog::Append(LogColour colour, const std::string& text) {
  const std::size_t before = lines_.size();
  std::size_t dropped = 0;
  for (std::string_view line : SplitLines(text)) {
    line = Tail(line);
    lines_.push_back({colour, std::string(line)});
    size_ += SizeOf(line);
    while (size_ > kMaximumSize) {
      size_ -= SizeOf(lines_.front().text);
      lines_.pop_front();
      ++dropped;
    }
  }
  return std::min(dropped, before);
}

void CappedLog::Clear() {
  lines_.clear();
  size_ = 0;
}

}  // namespace qz
