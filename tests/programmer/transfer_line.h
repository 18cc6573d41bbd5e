// The programmer's side of a file transfer, over its serial line or with datagrams.
#pragma once

#include <netinet/in.h>

#include <deque>
#include <optional>
#include <string>
#include <vector>

#include "comm/core/byte_channel.h"
#include "tests/programmer/faults.h"
#include "tests/programmer/file_handle.h"

namespace qz {

// Wakes everything that waits, until it is cleared.
class StopSignal {
 public:
  StopSignal();

  void Set();
  void Clear();
  bool IsSet() const;
  int File() const { return event_; }  // readable once it is set
  // Whether `file` is ready for `events` (of poll) in time; without a file it just waits.
  bool Wait(int file, short events, Milliseconds timeout) const;
  bool WriteAll(int file, Bytes bytes) const;

 private:
  FileHandle event_;
};

class TransferLine : public ByteChannel {
 public:
  // `file` is the serial line; or the datagram socket, with the peer's address and the connection
  // that carries the commands: the transfer ends when that one ends or goes on.
  // All waits are `hurry` times shorter than usual.
  TransferLine(const StopSignal& stop, const ActiveFaults& faults, int hurry, int file);
  TransferLine(const StopSignal& stop, const ActiveFaults& faults, int hurry, int file,
               sockaddr_in peer, int connection);

  bool Write(Bytes bytes) override;
  bool Read(std::span<std::uint8_t> bytes, Milliseconds timeout) override;
  void DiscardInput() override;
  // What came after the transfer: on a serial line the next command can be in it.
  std::string Rest() const { return {raw_.begin(), raw_.end()}; }

 private:
  using Buffer = std::vector<std::uint8_t>;

  bool Fill(std::size_t size, Milliseconds timeout);  // until `raw_` holds so many bytes
  bool Receive(Milliseconds timeout);
  bool Send(Bytes bytes);
  void TakeFrame();
  // What becomes of a frame on its way, in either direction.
  Buffer OnTheWay(Bytes frame);
  // The same for an answer; nothing when it gets lost.
  std::optional<std::uint8_t> AnswerOnTheWay(std::uint8_t answer);
  bool Hits(std::string_view fault) const;

  const StopSignal& stop_;
  const ActiveFaults& faults_;
  const int hurry_;
  int file_;
  std::optional<sockaddr_in> peer_;
  int connection_ = -1;
  std::deque<std::uint8_t> raw_;    // as it came in
  std::deque<std::uint8_t> input_;  // after the faults
  int frames_ = 0;
};

}  // namespace qz
