#pragma once

#include <cstddef>

#include "comm/core/programmer_link.h"

namespace qz {

// Whether a line of an answer that ends in this character is its last one.
constexpr bool IsFinal(char last) {
  return last == '>' || last == '!' || last == '*';
}

// Reads one answer: bytes up to a line end that follows a status character; other line ends belong
// to the text. False when the line stays silent for `timeout`: `begun` keeps what came, for the
// next call. False also when the answer with its line end is longer than `capacity`: it is read on
// then, if possible to its end, and `reply` holds its beginning.
bool ReadPromptLine(ByteChannel& channel, Reply& reply, Milliseconds timeout, std::size_t capacity,
                    std::string& begun);

}  // namespace qz
