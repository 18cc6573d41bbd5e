#include "comm/core/prompt_reader.h"

namespace qz {

bool ReadPromptLine(ByteChannel& channel, Reply& reply, Milliseconds timeout,
                    std::size_t capacity) {
  std::string text;
  while (text.size() < capacity) {
    std::uint8_t byte = 0;
    if (!channel.Read({&byte, 1}, timeout)) return false;
    const char last = text.empty() ? '\0' : text.back();
    if (byte == '\n' && IsFinal(last)) {
      text.pop_back();
      reply = {std::move(text), last};
      return true;
    }
    text += static_cast<char>(byte);
  }
  return false;
}

}  // namespace qz
