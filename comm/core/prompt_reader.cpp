#include "comm/core/prompt_reader.h"

namespace qz {

bool ReadPromptLine(ByteChannel& channel, Reply& reply, Milliseconds timeout,
                    std::size_t capacity) {
  std::string text;
  char last = 0;
  std::size_t size = 0;
  for (std::uint8_t byte = 0; channel.Read({&byte, 1}, timeout); last = static_cast<char>(byte)) {
    ++size;
    const bool fits = size <= capacity;
    if (byte == '\n' && IsFinal(last)) {
      if (fits) text.pop_back();
      reply = {std::move(text), fits ? last : '\0'};
      return fits;
    }
    if (fits) text += static_cast<char>(byte);
  }
  return false;
}

}  // namespace qz
