// What the command terminal offers for typing.
#pragma once

#include <array>
#include <cstddef>
#include <deque>
#include <string>

namespace qz {

// A command to complete: the user replaces the words in angle brackets.
struct CommandTemplate {
  const char* caption;
  const char* command;
};
extern const std::array<CommandTemplate, 11> kCommandTemplates;

// The commands sent last, the newest first.
class CommandHistory {
 public:
  static constexpr std::size_t kMaximum = 100;

  // A password isn't kept: the command ends before it, where the user types it again.
  void Add(std::string command);
  // The command at the cursor, which then moves to the next older or newer one, round at the ends.
  std::string TakeOlder() { return Take(1); }
  std::string TakeNewer() { return Take(commands_.size() - 1); }

 private:
  std::string Take(std::size_t step);

  std::deque<std::string> commands_;
  std::size_t cursor_ = 0;
};

}  // namespace qz
