#include "comm/core/link.h"

#include <algorithm>
#include <fstream>
#include <thread>

#include "comm/core/connection.h"
#include "comm/core/prompt_reader.h"
#include "common/container_head.h"
#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr std::size_t kShortReply = 100;
constexpr std::size_t kMaximumSentName = 44;
constexpr std::size_t kMaximumReceivedName = 45;

class WaitScope {
 public:
  WaitScope(Connection& connection, const WaitCallback& wait) : connection_(connection) {
    connection_.SetWait(wait);
  }
  ~WaitScope() { connection_.SetWait({}); }
  WaitScope(const WaitScope&) = delete;
  WaitScope& operator=(const WaitScope&) = delete;

 private:
  Connection& connection_;
};

// The first run of 32 hexadecimal digits.
std::string FindMd5(const std::string& text) {
  constexpr const char* kDigits = "0123456789abcdefABCDEF";
  for (std::size_t start = 0; (start = text.find_first_of(kDigits, start)) != text.npos;) {
    const std::size_t end = std::min(text.find_first_not_of(kDigits, start), text.size());
    if (end - start >= 32) return text.substr(start, 32);
    start = end;
  }
  return {};
}

}  // namespace

bool IsCommandValue(std::string_view text) {
  return !text.empty() && !HasControlCharacter(text) && text.find_first_of(" \"") == text.npos;
}

bool IsCreatable(std::string_view path) {
  return IsCommandValue(path) && !IsFinal(path.back());
}

bool IsSendableName(std::string_view name) {
  const std::string narrow = ToNarrow(name);
  return IsCreatable(narrow) && narrow.size() <= kMaximumSentName;
}

std::string ProgrammerPath(std::string_view folder, std::string_view name) {
  std::string path(folder);
  if (!path.ends_with('\\')) path += '\\';
  return path.append(name);
}

Link::Link(const LinkTimes& times) : times_(times) {}
Link::~Link() = default;

LinkError Link::Open(std::string_view channel, std::string_view settings,
                     const WaitCallback& wait) {
  connection_.reset();
  OpenedConnection opened{nullptr, LinkError::InvalidChannel};
  if (EqualsIgnoreCase(channel, "LAN")) opened = OpenLan(settings, wait);
  if (EqualsIgnoreCase(channel, "COM")) opened = OpenSerial(settings, "");
  // A virtual serial port has no rate of its own: any does.
  if (EqualsIgnoreCase(channel, "USB")) opened = OpenSerial(settings, "115200");
  connection_ = std::move(opened.connection);
  return opened.error;
}

LinkError Link::Close() {
  if (!connection_) return LinkError::NotOpen;
  connection_.reset();
  return LinkError::None;
}

LinkError Link::SendCommand(std::string_view command) {
  if (!connection_) return LinkError::NotOpen;
  // The rest of an answer, or a late one, must not pass for the answer to this command.
  connection_->Commands().DiscardInput();
  const std::string line = std::string(command) + '\n';
  return connection_->Commands().Write(AsBytes(line)) ? LinkError::None
                                                      : LinkError::CommandTransmission;
}

LinkError Link::ReadReply(Reply& reply, Milliseconds timeout, const WaitCallback& wait,
                          std::size_t capacity) {
  if (!connection_) return LinkError::NotOpen;
  const WaitScope scope(*connection_, wait);
  const bool read = ReadPromptLine(connection_->Commands(), reply, timeout, capacity);
  return read ? LinkError::None : LinkError::CommandReception;
}

LinkError Link::Execute(std::string_view command, Reply& reply, Milliseconds timeout,
                        const WaitCallback& wait, std::size_t capacity) {
  return Execute(command, reply, {timeout, timeout, {}, wait, capacity});
}

LinkError Link::Execute(std::string_view command, Reply& reply, const Exchange& exchange) {
  if (!connection_) return LinkError::NotOpen;
  const auto begin = Clock::now();
  if (SendCommand(command) != LinkError::None) return LinkError::CommandExecution;
  do {
    if (exchange.beforeLine) exchange.beforeLine();
    if (ReadReply(reply, exchange.lineTimeout, exchange.wait, exchange.capacity) !=
        LinkError::None) {
      return LinkError::CommandExecution;
    }
  } while (reply.status == '*' &&
           (exchange.timeout == kNoTimeout || Clock::now() - begin < exchange.timeout));
  return LinkError::None;
}

LinkError Link::ExecuteShort(const std::string& command, Reply& reply, const WaitCallback& wait,
                             Milliseconds timeout) {
  return Execute(command, reply, {timeout, 0ms, {}, wait, kShortReply});
}

LinkError Link::EndTransfer(const WaitCallback& wait) {
  const auto ping = [&](Milliseconds timeout) {
    Reply reply;
    return ExecuteShort("#status -o ping", reply, wait, timeout) == LinkError::None &&
           reply.status == '>';
  };
  if (ping(times_.line)) return LinkError::None;
  // On a serial line, a programmer that missed the end of the transfer takes the command for a part
  // of it; one that did not takes the confirmation for a part of the next command.
  if (!connection_->HasDatagrams()) {
    YmodemConfirmEnd(connection_->Transfers());
    if (ping(times_.again) || ping(times_.again)) return LinkError::None;
  }
  return LinkError::FileTransmission;
}

LinkError Link::CompareMd5(const std::filesystem::path& file, const std::string& path,
                           const WaitCallback& wait, bool& same) {
  same = false;
  std::array<std::uint8_t, ContainerHead::kSize> bytes{};
  std::ifstream stream(file, std::ios::binary);
  if (!stream.read(reinterpret_cast<char*>(bytes.data()), bytes.size())) return LinkError::None;
  const auto head = ContainerHead::Parse(bytes);
  if (!head || !StartsWithIgnoreCase(head->magic, ".QZ")) return LinkError::None;

  Reply reply;
  const std::string command = Format("#fs -o get -p info -f %s -r %s", path, "md5");
  if (ExecuteShort(command, reply, wait, times_.line) != LinkError::None)
    return LinkError::Md5Timeout;
  same = reply.status == '>' && EqualsIgnoreCase(FindMd5(reply.text), HexText(head->md5));
  return LinkError::None;
}

bool Link::StartTransfer(Direction direction) {
  if (!connection_->HasDatagrams()) return true;
  ByteChannel& channel = connection_->Transfers();
  channel.DiscardInput();  // late blocks of an earlier transfer
  const std::array<std::uint8_t, 2> datagram = {0, static_cast<std::uint8_t>(direction)};
  return channel.Write(datagram);
}

LinkError Link::Send(const YmodemSource& source, const std::string& path,
                     const TransferOptions& options) {
  Reply reply;
  const std::string command = Format("#fs -o send -f %s -p %s", path, options.protocol);
  if (ExecuteShort(command, reply, options.wait, times_.line) != LinkError::None ||
      reply.status != '>') {
    return LinkError::FileTransmission;
  }
  std::this_thread::sleep_for(10ms);  // the programmer gets ready
  {
    const WaitScope scope(*connection_, options.wait);
    if (!StartTransfer(Direction::ToProgrammer) ||
        !YmodemSend(connection_->Transfers(), source, options.progress, times_.transfer)) {
      return LinkError::FileTransmission;
    }
  }
  return EndTransfer(options.wait);
}

LinkError Link::SendFile(const std::filesystem::path& file, std::string_view folder,
                         const TransferOptions& options) {
  if (!connection_) return LinkError::NotOpen;
  if (!EqualsIgnoreCase(options.protocol, "ymodem")) return LinkError::InvalidProtocol;
  std::error_code error;
  const std::uint64_t size = std::filesystem::file_size(file, error);  // refuses a folder
  std::ifstream stream(file, std::ios::binary);
  if (error || !stream) return LinkError::FileNotOpened;

  const std::string name = ToNarrow(PathToUtf8(file.filename()));
  if (!IsSendableName(PathToUtf8(file.filename()))) return LinkError::InvalidFileName;
  const std::string path = ProgrammerPath(folder, name);
  if (!IsCommandValue(path)) return LinkError::InvalidDestination;
  if (!options.force) {
    bool same = false;
    const LinkError result = CompareMd5(file, path, options.wait, same);
    if (same || result != LinkError::None) return result;
  }
  const auto read = [&](std::span<std::uint8_t> bytes) {
    stream.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return static_cast<std::size_t>(stream.gcount());
  };
  return Send({name, size, read}, path, options);
}

LinkError Link::SendBuffer(Bytes data, std::string_view path, const TransferOptions& options) {
  if (!connection_) return LinkError::NotOpen;
  if (!EqualsIgnoreCase(options.protocol, "ymodem")) return LinkError::InvalidProtocol;
  const std::string_view name = LastPathComponent(path);
  if (name.empty() || !IsCreatable(path)) return LinkError::InvalidDestination;
  const auto read = [rest = data](std::span<std::uint8_t> bytes) mutable {
    std::ranges::copy(rest.first(bytes.size()), bytes.begin());
    rest = rest.subspan(bytes.size());
    return bytes.size();
  };
  return Send({std::string(name), data.size(), read}, std::string(path), options);
}

LinkError Link::ReceiveFile(std::string_view file, const std::filesystem::path& folder,
                            const TransferOptions& options) {
  if (!connection_) return LinkError::NotOpen;
  if (!EqualsIgnoreCase(options.protocol, "ymodem")) return LinkError::InvalidProtocol;
  // The name comes from the programmer's listing: it must stay inside the folder.
  const std::string_view name = LastPathComponent(file);
  if (name.empty() || name == "." || name == ".." || !IsCommandValue(file)) {
    return LinkError::FileNotOpened;
  }
  if (name.size() > kMaximumReceivedName) return LinkError::InvalidFileName;
  const std::filesystem::path target = folder / PathFromUtf8(FromNarrow(name));
  const std::string path(file);
  if (!options.force) {
    bool same = false;
    const LinkError result = CompareMd5(target, path, options.wait, same);
    if (same || result != LinkError::None) return result;
  }

  SafeFile stored(target);
  if (!stored.IsOpen()) return LinkError::FileReception;
  Reply reply;
  const std::string command = Format("#fs -o receive -f %s -p %s", path, options.protocol);
  if (ExecuteShort(command, reply, options.wait, times_.line) != LinkError::None) {
    return LinkError::FileReception;
  }
  if (reply.status != '>') {
    return reply.status == '!' ? LinkError::FileReading : LinkError::FileReception;
  }
  std::this_thread::sleep_for(100ms);  // the programmer opens its file
  {
    const WaitScope scope(*connection_, options.wait);
    const auto store = [&](Bytes data) { return stored.Write(data); };
    if (!StartTransfer(Direction::ToPc) ||
        !YmodemReceive(connection_->Transfers(), store, options.progress, times_.transfer) ||
        !stored.Commit()) {
      return LinkError::FileReception;
    }
  }
  return EndTransfer(options.wait);
}

}  // namespace qz
