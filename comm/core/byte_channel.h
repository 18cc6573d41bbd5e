#pragma once

#include <chrono>
#include <cstdint>
#include <span>

#include "common/bytes.h"

namespace qz {

using Milliseconds = std::chrono::milliseconds;

// Raw bytes to and from the other side of a file transfer: a serial line, or datagrams.
class ByteChannel {
 public:
  virtual ~ByteChannel() = default;

  // Sends all bytes; a datagram line sends them as one datagram.
  virtual bool Write(Bytes bytes) = 0;
  // Fills all of `bytes` before the time is up, or answers false; what came by then is lost.
  virtual bool Read(std::span<std::uint8_t> bytes, Milliseconds timeout) = 0;
  // Drops what has arrived and was not read.
  virtual void DiscardInput() = 0;
};

}  // namespace qz
