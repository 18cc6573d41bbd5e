// YMODEM with 1024-byte blocks and CRC-16, one file a transfer.
#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "comm/core/byte_channel.h"

namespace qz {

// False ends the transfer.
using TransferProgress = std::function<bool(std::uint64_t total, std::uint64_t done)>;

// How long each side waits. Tests don't.
struct YmodemTimes {
  using Time = std::chrono::microseconds;

  Time start = std::chrono::seconds(3);   // for a 'C', or for the start of a block
  Time reply = std::chrono::seconds(10);  // for the answer to a block
  Time quiet = std::chrono::seconds(1);
  // A receiver repeats its 'C' every few seconds: one that comes sooner crossed the header.
  Time crossing = std::chrono::seconds(1);
  Time byte = std::chrono::milliseconds(3);  // more than one takes at 4800 baud

  YmodemTimes Shortened(int factor) const {
    return {start / factor, reply / factor, quiet / factor, crossing / factor, byte / factor};
  }
};

struct YmodemSource {
  std::string name;  // as 8-bit text
  std::uint64_t size = 0;
  // Fills the buffer with the next bytes; fewer mean that the data can't be read.
  std::function<std::size_t(std::span<std::uint8_t>)> read;
};

// False when the other side cancelled, fell silent or refused too often; it was told so then.
// Silence after the whole file is no failure: a receiver that missed the end would ask for it.
// `progress` gets the bytes sent after each block.
bool YmodemSend(ByteChannel& channel, const YmodemSource& source,
                const TransferProgress& progress = {}, const YmodemTimes& times = {});

// `store` takes the data in order and answers false when it can't keep them. True only when the
// file is complete: drop what was stored otherwise. `progress` gets the bytes stored before each
// block, and 0 as total when the sender announced no size.
bool YmodemReceive(ByteChannel& channel, const std::function<bool(Bytes)>& store,
                   const TransferProgress& progress = {}, const YmodemTimes& times = {});

// For a sender that may have missed the answer to its last frame: repeats it, and drops what comes.
void YmodemConfirmEnd(ByteChannel& channel);

// For another side that may still be within a transfer: ends that, and drops what comes.
void YmodemCancel(ByteChannel& channel);

}  // namespace qz
