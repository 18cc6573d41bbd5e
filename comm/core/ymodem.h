// YMODEM with 1024-byte blocks and CRC-16, one file a transfer.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <span>
#include <string>

#include "comm/core/byte_channel.h"

namespace qz {

using TransferProgress = std::function<void(std::uint64_t total, std::uint64_t done)>;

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
                const TransferProgress& progress = {});

// `store` takes the data in order and answers false when it can't keep them. True only when the
// file is complete: drop what was stored otherwise. `progress` gets the bytes stored before each
// block, and 0 as total when the sender announced no size.
bool YmodemReceive(ByteChannel& channel, const std::function<bool(Bytes)>& store,
                   const TransferProgress& progress = {});

// For a sender that may have missed the answer to its last frame: repeats it, and drops what comes.
void YmodemConfirmEnd(ByteChannel& channel);

}  // namespace qz
