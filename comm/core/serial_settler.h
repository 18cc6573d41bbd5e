#pragma once

#include <chrono>
#include <string>
#include <string_view>

#include "comm/core/connection.h"

namespace qz {

// Whether a part of a folder's listing ended because a file's name looks like the end of an answer:
// it breaks off within a row, "2026/12/20 09:05:03 [FILE] 120 name".
bool EndsInFileName(std::string_view text);

struct SettleTimes {
  Milliseconds silence{1500};  // first; then the programmer may be within a transfer
  Milliseconds quiet{300};     // after an answer that may be an older one

  SettleTimes Shortened(int factor) const { return {silence / factor, quiet / factor}; }
};

// Finds out when no older answer can follow on a serial line any more. Answers carry no mark of
// their question, but they come in its order.
class SerialSettler {
 public:
  // `unread`: how many answers may still come at most. It goes on counting.
  SerialSettler(Connection& connection, int& unread, const SettleTimes& times)
      : connection_(connection), unread_(unread), times_(times) {}

  bool Settle(Milliseconds patience);

 private:
  using Clock = std::chrono::steady_clock;

  bool AskInTurn(Milliseconds silence);
  bool Ask(std::string_view question);
  // One whole answer with its status, which begins before `start` has passed.
  bool Read(std::string& answer, Milliseconds start, Milliseconds silence);

  Connection& connection_;
  int& unread_;
  const SettleTimes times_;
  Clock::time_point end_;  // of the turn
  bool lost_ = false;      // the line takes nothing any more, as that of a pulled adapter
};

}  // namespace qz
