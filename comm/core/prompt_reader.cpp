#include "comm/core/prompt_reader.h"

namespace qz {
namespace {

constexpr std::size_t kReadOn = 256 * 1024;  // of an answer that is too long

}  // namespace

bool ReadPromptLine(ByteChannel& channel, Reply& reply, Milliseconds timeout,
                    std::size_t capacity) {
  reply = {};
  std::string text;
  char last = 0;
  std::size_t size = 0;
  for (std::uint8_t byte = 0; channel.Read({&byte, 1}, timeout); last = static_cast<char>(byte)) {
    ++size;
    const bool fits = size <= capacity;
    const bool final = byte == '\n' && IsFinal(last);
    if (final || size > capacity + kReadOn) {
      if (fits) text.pop_back();
      reply = {std::move(text), fits ? last : '\0'};
      return fits;
    }
    if (fits) text += static_cast<char>(byte);
  }
  return false;
}

}  // namespace qz
