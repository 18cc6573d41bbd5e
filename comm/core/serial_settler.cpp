#include "comm/core/serial_settler.h"

#include <algorithm>

#include "comm/core/prompt_reader.h"
#include "comm/core/ymodem.h"
#include "common/text.h"

namespace qz {
namespace {

// Of a programmer that was off for long, no answers come any more, however many were awaited.
constexpr int kMostAnswers = 100;
constexpr int kLongestTurn = 10;  // silences; something else may talk on the line without end

// What a programmer within a transfer sends, and no answer holds.
bool IsTransferControl(std::uint8_t byte) {
  return byte > 0 && byte < ' ' && byte != '\t' && byte != '\r' && byte != '\n';
}

bool IsKindOfUser(std::string_view answer) {
  constexpr std::string_view kUsers[] = {"none", "operator", "admin"};
  // The rest of a cut answer may stand before it.
  const std::string text = ToLower(Trim(answer.substr(0, answer.size() - 1)));
  return std::ranges::any_of(kUsers, [&](std::string_view user) { return text.ends_with(user); });
}

}  // namespace

bool EndsInFileName(std::string_view text) {
  const auto row = Tokens(text.substr(text.rfind('\n') + 1), " \t");
  return row.size() > 2 && row[0].find('/') == 4 && row[1].find(':') != row[1].npos &&
         row[2].starts_with('[');
}

bool SerialSettler::Settle(Milliseconds patience) {
  const auto end = Clock::now() + std::max(patience, times_.silence);
  for (Milliseconds silence = times_.silence;; silence *= 2) {
    // Only silence ends with the patience: a programmer may answer slowly.
    silence = std::min(silence, std::chrono::ceil<Milliseconds>(end - Clock::now()));
    if (AskInTurn(silence)) break;
    if (connection_.WaitEnded() || lost_) return false;
    // It may be within a transfer, and take the question for a part of that.
    YmodemCancel(connection_.Transfers());
    if (Clock::now() >= end) return false;
  }
  unread_ = 0;
  return true;
}

// One question is asked until more answers have come than were outstanding: all that may follow are
// answers to it, and the first other one belongs to the next question. It is asked once more than
// that: bytes that cancelled a transfer may have spoilt the first.
bool SerialSettler::AskInTurn(Milliseconds silence) {
  end_ = Clock::now() + kLongestTurn * silence;
  std::string user, answer;
  for (int left = std::min(unread_, kMostAnswers) + 2; left > 0; --left) {
    if (!Ask("#sys -o get -p user\n") || !Read(user, silence, silence)) return false;
  }
  if (!Ask("#status -o ping\n") || !Read(answer, silence, silence)) return false;
  // Only after a kind of user it is certain that no other answer comes from elsewhere: another
  // program, or lines of a broken transfer that the programmer took for commands.
  const bool known = IsKindOfUser(user);
  for (;;) {
    // Such lines are answered "!", as a question is that was spoilt. Few programmers refuse a ping:
    // only a whole silence tells that it was one.
    const bool kindOfUser = IsKindOfUser(answer);
    const bool pinged = answer.back() != '!' && !kindOfUser && answer != user;
    if (known && pinged) return true;
    if (!Read(answer, pinged ? times_.quiet : silence, silence))
      return !kindOfUser && !connection_.WaitEnded() && Clock::now() < end_;
  }
}

bool SerialSettler::Ask(std::string_view question) {
  ++unread_;
  lost_ = !connection_.Commands().Write(AsBytes(question));
  return !lost_;
}

bool SerialSettler::Read(std::string& answer, Milliseconds start, Milliseconds silence) {
  answer.clear();
  Milliseconds timeout = start;
  for (std::uint8_t byte = 0; connection_.Commands().Read({&byte, 1}, timeout); timeout = silence) {
    if (IsTransferControl(byte) || Clock::now() >= end_) return false;
    if (byte != '\n' || answer.empty() || !IsFinal(answer.back())) {
      answer += static_cast<char>(byte);
    } else if (answer.back() == '*' || EndsInFileName(answer)) {
      answer.clear();  // the rest follows
    } else {
      if (unread_ > 0) --unread_;  // others' answers come uncounted
      return true;
    }
  }
  return false;
}

}  // namespace qz
