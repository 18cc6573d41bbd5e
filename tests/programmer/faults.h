// Faults that a test or a developer switches on, written as "KIND[=VALUE][@N] [TEXT]": for each
// command that contains TEXT, or only for the N-th of them. FaultHelp() lists the kinds.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace qz {

struct Fault {
  std::string kind;
  std::string value;
  int only = 0;  // counts from 1; 0: every matching command
  std::string text;
  int seen = 0;

  int Number() const;
};

// Throws std::invalid_argument.
Fault ParseFault(std::string_view text);
std::string FaultHelp();

// The faults that are in force during one command.
class ActiveFaults {
 public:
  ActiveFaults() = default;
  // Counts the command for each of `all`.
  ActiveFaults(std::vector<Fault>& all, std::string_view command);

  const Fault* Find(std::string_view kind) const;
  std::vector<Fault> All(std::string_view kind) const;

 private:
  std::vector<Fault> faults_;
};

}  // namespace qz
