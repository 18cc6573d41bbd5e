/*
 * Carries the bytes of a file transfer over a serial line or in datagrams and lets chosen faults
 * strike them on the way. Received bytes gather in raw_, then pass the faults frame by frame into
 * input_, from which Read() serves its caller; written frames pass the same faults before they are
 * sent. Both directions share one frame counter, which decides the frame that a fault hits.
 * Waiting goes through the stop signal, so setting it cuts a wait short.
 */
#include "tests/programmer/transfer_line.h"

#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>

namespace qz {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr std::uint8_t kSoh = 0x01, kStx = 0x02, kAck = 0x06, kNak = 0x15;
constexpr auto kWriteTimeout = 10000ms;
constexpr auto kLate = 4000ms;  // more than a receiver waits for a frame

Milliseconds Left(Clock::time_point end) {
  // Rounds up, so that a remaining fraction of a millisecond does not become a poll without
  // waiting, and stops at 0, because poll takes a negative timeout as endless.
  return std::max(std::chrono::ceil<Milliseconds>(end - Clock::now()), 0ms);
}

}  // namespace

StopSignal::StopSignal() : event_(eventfd(0, EFD_CLOEXEC), "stop signal") {}

void StopSignal::Set() {
  eventfd_write(event_, 1);
}

void StopSignal::Clear() {
  eventfd_t count = 0;
  eventfd_read(event_, &count);
}

bool StopSignal::IsSet() const {
  pollfd event{event_, POLLIN, 0};
  return poll(&event, 1, 0) > 0;
}

bool StopSignal::Wait(int file, short events, Milliseconds timeout) const {
  // A negative file is ignored by poll, which leaves a plain wait that only the stop signal ends
  // early.
  std::array<pollfd, 2> files{{{event_, POLLIN, 0}, {file, events, 0}}};
  poll(files.data(), files.size(), static_cast<int>(timeout.count()));
  // The stop signal wins even when the file is ready too. Errors and hang-ups also count as ready;
  // the read or write that follows meets them.
  return files[0].revents == 0 && files[1].revents != 0;
}

bool StopSignal::WriteAll(int file, Bytes bytes) const {
  while (!bytes.empty()) {
    if (!Wait(file, POLLOUT, kWriteTimeout)) return false;
    ssize_t count = send(file, bytes.data(), bytes.size(), MSG_NOSIGNAL);
    // A serial line is no socket, so send refuses it and plain write takes over.
    if (count < 0 && errno == ENOTSOCK) count = write(file, bytes.data(), bytes.size());
    if (count < 0 && errno != EAGAIN) return false;
    bytes = bytes.subspan(static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
  }
  return true;
}

TransferLine::TransferLine(const StopSignal& stop, const ActiveFaults& faults, int hurry, int file)
    : stop_(stop), faults_(faults), hurry_(hurry), file_(file) {}

TransferLine::TransferLine(const StopSignal& stop, const ActiveFaults& faults, int hurry, int file,
                           sockaddr_in peer, int connection)
    : stop_(stop),
      faults_(faults),
      hurry_(hurry),
      file_(file),
      peer_(peer),
      connection_(connection) {}

bool TransferLine::Hits(std::string_view fault) const {
  const Fault* found = faults_.Find(fault);
  // Frames count from 1, in both directions together. Answers do not count, so a fault of an
  // answer hits the one that follows the frame with its number.
  return found && found->Number() == frames_;
}

TransferLine::Buffer TransferLine::OnTheWay(Bytes frame) {
  ++frames_;
  Buffer result(frame.begin(), frame.end());
  if (Hits("late")) stop_.Wait(-1, 0, kLate / hurry_);
  // Flips one bit in the middle byte, index 66 of 133. The order matters: a repeated copy is added
  // undamaged, and losing the frame removes both copies.
  if (Hits("damage")) result[result.size() / 2] ^= 0x10;
  if (Hits("repeat")) result.insert(result.end(), frame.begin(), frame.end());
  if (Hits("lose")) result.clear();
  return result;
}

std::optional<std::uint8_t> TransferLine::AnswerOnTheWay(std::uint8_t answer) {
  if (answer == kAck && Hits("lose-answer")) return std::nullopt;
  return answer == kAck && Hits("nak") ? kNak : answer;
}

bool TransferLine::Send(Bytes bytes) {
  if (!peer_) return stop_.WriteAll(file_, bytes);
  return sendto(file_, bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&*peer_),
                sizeof *peer_) == static_cast<ssize_t>(bytes.size());
}

bool TransferLine::Write(Bytes bytes) {
  if (bytes.size() == 1) {
    const auto answer = AnswerOnTheWay(bytes[0]);
    // A lost answer still counts as written, since a real sender would not notice the loss either.
    return !answer || Send({&*answer, 1});
  }
  const Buffer frame = OnTheWay(bytes);
  if (peer_ && Hits("stranger")) {
    const FileHandle other(socket(AF_INET, SOCK_DGRAM, 0), "UDP socket");
    sendto(other, "\x18\x18\x18", 3, 0, reinterpret_cast<const sockaddr*>(&*peer_), sizeof *peer_);
  }
  // Steps by the original size, so a repeated frame goes out as two datagrams and a lost one as
  // none.
  for (std::size_t i = 0; i < frame.size(); i += bytes.size())
    if (!Send(Bytes(frame).subspan(i, bytes.size()))) return false;
  return true;
}

bool TransferLine::Receive(Milliseconds timeout) {
  const auto end = Clock::now() + timeout;
  for (;;) {
    // What has come counts, even when the connection has ended since.
    if (!stop_.Wait(file_, POLLIN, 0ms)) {
      if (stop_.IsSet() || (connection_ >= 0 && stop_.Wait(connection_, POLLIN, 0ms))) return false;
      // The wait watches only the file and the stop signal, so short slices let the loop look at
      // the command connection in between.
      const auto slice = connection_ >= 0 ? std::min(Left(end), 20ms) : Left(end);
      if (!stop_.Wait(file_, POLLIN, slice)) {
        if (Left(end) == 0ms) return false;
        continue;
      }
    }
    std::array<std::uint8_t, 2048> bytes;
    sockaddr_in sender{};
    socklen_t size = sizeof sender;
    const ssize_t count = peer_ ? recvfrom(file_, bytes.data(), bytes.size(), 0,
                                           reinterpret_cast<sockaddr*>(&sender), &size)
                                : read(file_, bytes.data(), bytes.size());
    if (count < 0) return false;
    // Datagrams from anyone but the peer are dropped, and the wait goes on with the time that is
    // left.
    if (peer_ &&
        (sender.sin_port != peer_->sin_port || sender.sin_addr.s_addr != peer_->sin_addr.s_addr))
      continue;
    raw_.insert(raw_.end(), bytes.begin(), bytes.begin() + count);
    return true;
  }
}

bool TransferLine::Fill(std::size_t size, Milliseconds timeout) {
  const auto end = Clock::now() + timeout;
  while (raw_.size() < size)
    if (!Receive(Left(end))) return false;
  return true;
}

// Moves the next frame, or the next single byte, from the raw input to the input.
void TransferLine::TakeFrame() {
  const std::uint8_t start = raw_.front();
  const std::size_t size = start == kSoh ? 133 : start == kStx ? 1029 : 1;
  if (size == 1) {
    raw_.pop_front();
    if (const auto answer = AnswerOnTheWay(start)) input_.push_back(*answer);
    return;
  }
  // When time runs out, the part that did come is passed on as a short frame.
  Fill(size, 1000ms / hurry_);
  const auto end = raw_.begin() + static_cast<std::ptrdiff_t>(std::min(size, raw_.size()));
  const Buffer frame = OnTheWay(Buffer(raw_.begin(), end));
  raw_.erase(raw_.begin(), end);
  input_.insert(input_.end(), frame.begin(), frame.end());
}

bool TransferLine::Read(std::span<std::uint8_t> bytes, Milliseconds timeout) {
  const auto end = Clock::now() + timeout;
  while (input_.size() < bytes.size()) {
    if (!Fill(1, Left(end))) {
      // Drops a partial read, so that its bytes do not stand before the next frame.
      input_.clear();
      return false;
    }
    TakeFrame();
  }
  const auto last = input_.begin() + static_cast<std::ptrdiff_t>(bytes.size());
  std::copy(input_.begin(), last, bytes.begin());
  input_.erase(input_.begin(), last);
  return true;
}

void TransferLine::DiscardInput() {
  while (Receive(0ms)) {
  }
  raw_.clear();
  input_.clear();
}

}  // namespace qz
