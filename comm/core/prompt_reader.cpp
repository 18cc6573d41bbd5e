#include "comm/core/prompt_reader.h"

#include <utility>

namespace qz {
namespace {

constexpr std::size_t kReadOn = 256 * 1024;  // of an answer that is too long

}  // namespace

bool ReadPromptLine(ByteChannel& channel, Reply& reply, Milliseconds timeout, std::size_t capacity,
                    std::string& begun) {
  reply = {};
  std::string text = std::exchange(begun, {});
  for (std::uint8_t byte = 0; channel.Read({&byte, 1}, timeout);) {
    const bool final = byte == '\n' && !text.empty() && IsFinal(text.back());
    if (final && text.size() < capacity) {
      reply.status = text.back();
      text.pop_back();
      reply.text = std::move(text);
      return true;
    }
    if (final || text.size() >= capacity + kReadOn) {
      reply.text = text.substr(0, capacity);
      return false;
    }
    text += static_cast<char>(byte);
  }
  begun = std::move(text);
  return false;
}

}  // namespace qz
