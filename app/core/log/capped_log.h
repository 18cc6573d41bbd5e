#pragma once

#include <cstddef>
#include <cstdint>
#include <deque>
#include <string>

namespace qz {

struct LogColour {
  std::uint8_t red = 0, green = 0, blue = 0;
  bool operator==(const LogColour&) const = default;
};

// What a log view shows: at most 30000 characters with their line ends, the oldest lines go first.
class CappedLog {
 public:
  static constexpr std::size_t kMaximumSize = 30000;

  struct Line {
    LogColour colour;
    std::string text;  // without its line end
  };

  // `text` may hold several lines; of one that is too long by itself, the end is kept. Answers how
  // many of the lines before went, so that a view can follow.
  std::size_t Append(LogColour colour, const std::string& text);
  void Clear();

  const std::deque<Line>& Lines() const { return lines_; }
  std::size_t Size() const { return size_; }  // in characters

 private:
  std::deque<Line> lines_;
  std::size_t size_ = 0;
};

}  // namespace qz
