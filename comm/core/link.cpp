#include "comm/core/link.h"

#include <algorithm>
#include <fstream>
#include <optional>
#include <thread>

#include "comm/core/connection.h"
#include "comm/core/prompt_reader.h"
#include "comm/core/whole_files.h"
#include "common/container_head.h"
#include "common/file_sums.h"
#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr char kPing[] = "#status -o ping";
constexpr std::size_t kShortReply = 100;
constexpr int kUnreadByOthers = 1;
constexpr int kSlowestCard = 200;  // bytes of a checksum in a millisecond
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

std::optional<ContainerHead> ReadHead(std::istream& file) {
  std::array<std::uint8_t, ContainerHead::kSize> bytes{};
  file.read(reinterpret_cast<char*>(bytes.data()), bytes.size());
  return file ? ContainerHead::Find(bytes) : std::nullopt;
}

// Drops line ends behind a command, as one that was read from a file has them. False when one
// stands within it: a second command's answer would be taken for that of the next.
bool IsOneLine(std::string_view& command) {
  constexpr const char* kLineEnds = "\r\n";
  command = command.substr(0, command.find_last_not_of(kLineEnds) + 1);
  return command.find_first_of(kLineEnds) == command.npos;
}

FileMatch Match(const Reply& reply, const Md5Digest& md5) {
  const std::string answer = reply.status == '>' ? FindMd5(reply.text) : "";
  if (answer.empty()) return FileMatch::Unknown;
  return EqualsIgnoreCase(answer, HexText(md5)) ? FileMatch::Same : FileMatch::Different;
}

}  // namespace

std::string FindMd5(const std::string& text) {
  constexpr const char* kDigits = "0123456789abcdefABCDEF";
  for (std::size_t start = 0; (start = text.find_first_of(kDigits, start)) != text.npos;) {
    const std::size_t end = std::min(text.find_first_not_of(kDigits, start), text.size());
    if (end - start >= 32) return text.substr(start, 32);
    start = end;
  }
  return {};
}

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
  address_ = Format("%s %s", ToUpper(channel), settings);
  OpenedConnection opened{nullptr, LinkError::InvalidChannel};
  if (EqualsIgnoreCase(channel, "LAN")) opened = OpenLan(settings, wait);
  if (EqualsIgnoreCase(channel, "COM")) opened = OpenSerial(settings, "");
  // A virtual serial port has no rate of its own: any does.
  if (EqualsIgnoreCase(channel, "USB")) opened = OpenSerial(settings, "115200");
  if (opened.error != LinkError::None) return opened.error;
  connection_ = std::move(opened.connection);
  begun_.clear();
  settled_ = connection_->HasDatagrams();
  // On a serial line, the program that used it before may have left without its answers.
  unread_ = settled_ ? 0 : unread_ + kUnreadByOthers;
  return LinkError::None;
}

LinkError Link::Close() {
  if (!connection_) return LinkError::NotOpen;
  connection_.reset();
  return LinkError::None;
}

LinkError Link::SendLine(std::string_view command) {
  const std::string line = std::string(command) + '\n';
  if (connection_->Commands().Write(AsBytes(line))) return LinkError::None;
  settled_ = false;
  return LinkError::CommandTransmission;
}

bool Link::Settle(Milliseconds patience, const WaitCallback& wait) {
  if (connection_->HasDatagrams()) {
    connection_.reset();  // before: the programmer may take only one
    OpenedConnection opened = OpenLan(address_.substr(address_.find(' ') + 1), wait);
    connection_ = std::move(opened.connection);
    settled_ = opened.error == LinkError::None;
    unread_ = 0;
  } else {
    const WaitScope scope(*connection_, wait);
    settled_ = SerialSettler(*connection_, unread_, times_.settle)
                   .Settle(std::min(patience, times_.longest));
  }
  begun_.clear();
  return settled_;
}

LinkError Link::SendCommand(std::string_view command, const WaitCallback& wait) {
  if (!connection_) return LinkError::NotOpen;
  if (!IsOneLine(command)) return LinkError::CommandTransmission;
  if (!settled_ && !Settle(times_.longest, wait)) return LinkError::CommandTransmission;
  const LinkError error = SendLine(command);
  if (error == LinkError::None) ++unread_;
  return error;
}

LinkError Link::ReadReply(Reply& reply, Milliseconds timeout, const WaitCallback& wait,
                          std::size_t capacity) {
  if (!connection_) return LinkError::NotOpen;
  const WaitScope scope(*connection_, wait);
  if (!ReadPromptLine(connection_->Commands(), reply, timeout, capacity, begun_)) {
    settled_ = false;
    return LinkError::CommandReception;
  }
  if (reply.status != '*' && unread_ > 0) --unread_;
  if (EndsInFileName(reply.text)) settled_ = false;  // the rest is still to come
  return LinkError::None;
}

LinkError Link::Execute(std::string_view command, Reply& reply, Milliseconds timeout,
                        const WaitCallback& wait, std::size_t capacity) {
  // One that answers "*" is alive.
  return Execute(command, reply, {timeout, kNoTimeout, {}, wait, capacity});
}

LinkError Link::Execute(std::string_view command, Reply& reply, const Exchange& exchange) {
  if (!connection_) return LinkError::NotOpen;
  if (!IsOneLine(command)) return LinkError::CommandExecution;
  const auto begin = Clock::now();
  if (unread_ > 0) settled_ = false;
  if (!settled_ && !Settle(exchange.lineTimeout, exchange.wait)) return LinkError::CommandExecution;
  connection_->Commands().DiscardInput();
  if (SendLine(command) != LinkError::None) return LinkError::CommandExecution;
  ++unread_;
  do {
    if (exchange.beforeLine) exchange.beforeLine();
    if (ReadReply(reply, exchange.lineTimeout, exchange.wait, exchange.capacity) !=
            LinkError::None ||
        !settled_) {
      return LinkError::CommandExecution;
    }
  } while (reply.status == '*' &&
           (exchange.timeout == kNoTimeout || Clock::now() - begin < exchange.timeout));
  return LinkError::None;
}

LinkError Link::ExecuteShort(const std::string& command, Reply& reply, const WaitCallback& wait,
                             Milliseconds patience) {
  return Execute(command, reply, {times_.line, patience, {}, wait, kShortReply});
}

LinkError Link::EndTransfer(const WaitCallback& wait) {
  const auto ping = [&] {
    Reply reply;
    return ExecuteShort(kPing, reply, wait, times_.longest) == LinkError::None &&
           reply.status == '>';
  };
  if (ping()) return LinkError::None;
  // On a serial line, a programmer that missed the end of the transfer takes the command for a part
  // of it; one that did not takes the confirmation for a part of the next command.
  if (connection_->HasDatagrams()) return LinkError::FileTransmission;
  {
    const WaitScope scope(*connection_, wait);
    YmodemConfirmEnd(connection_->Transfers());
  }
  settled_ = false;
  return ping() ? LinkError::None : LinkError::FileTransmission;
}

LinkError Link::Locate(const std::filesystem::path& file, std::string_view folder,
                       std::string& path) {
  if (!connection_) return LinkError::NotOpen;
  if (!std::ifstream(file) || std::filesystem::is_directory(file)) return LinkError::FileNotOpened;
  const std::string name = PathToUtf8(file.filename());
  if (!IsSendableName(name)) return LinkError::InvalidFileName;
  path = ProgrammerPath(folder, ToNarrow(name));
  return IsCommandValue(path) ? LinkError::None : LinkError::InvalidDestination;
}

FileMatch Link::CompareFile(const std::filesystem::path& file, std::string_view folder,
                            const WaitCallback& wait) {
  std::string path;
  FileMatch match = FileMatch::Unknown;
  const bool done = Locate(file, folder, path) == LinkError::None &&
                    Compare(file, path, wait, match) == LinkError::None;
  return done ? match : FileMatch::Unknown;
}

LinkError Link::Compare(const std::filesystem::path& file, const std::string& path,
                        const WaitCallback& wait, FileMatch& match) {
  const LinkError error = CompareHead(file, path, wait, match);
  if (error != LinkError::None || match != FileMatch::Same) return error;
  return CompareWhole(file, path, wait, match);
}

LinkError Link::CompareHead(const std::filesystem::path& file, const std::string& path,
                            const WaitCallback& wait, FileMatch& match) {
  match = FileMatch::Unknown;
  std::ifstream stream(file, std::ios::binary);
  const auto head = ReadHead(stream);
  if (!head) return LinkError::None;

  Reply reply;
  const std::string command = Format("#fs -o get -p info -f %s -r md5", path);
  if (ExecuteShort(command, reply, wait) != LinkError::None) return LinkError::Md5Timeout;
  match = Match(reply, head->md5);
  return LinkError::None;
}

LinkError Link::CompareWhole(const std::filesystem::path& file, const std::string& path,
                             const WaitCallback& wait, FileMatch& match) {
  match = FileMatch::Unknown;
  const auto sums = SumsOf(file, wait);
  if (!sums) return LinkError::Md5Timeout;
  const WholeFile known = FindWholeFile(address_, path);
  const std::string serialNumber = SerialNumber(wait);
  if (!serialNumber.empty() && known.serialNumber == serialNumber && known.md5 == sums->whole) {
    match = FileMatch::Same;
    return LinkError::None;
  }

  Reply reply;
  const std::string command = Format("#fs -o get -p calc -f %s -r md5", path);
  const auto time = times_.line + Milliseconds(sums->size / kSlowestCard);
  if (Execute(command, reply, time, wait) != LinkError::None) return LinkError::Md5Timeout;
  match = Match(reply, sums->whole);
  if (match == FileMatch::Same)
    RememberWholeFile(address_, path, {serialNumber, sums->whole, known.transfers});
  return LinkError::None;
}

bool Link::StartTransfer(Direction direction) {
  if (!connection_->HasDatagrams()) return true;
  ByteChannel& channel = connection_->Transfers();
  channel.DiscardInput();  // late blocks of an earlier transfer
  const std::array<std::uint8_t, 2> datagram = {0, static_cast<std::uint8_t>(direction)};
  return channel.Write(datagram);
}

std::string Link::SerialNumber(const WaitCallback& wait) {
  Reply reply;
  const bool told =
      ExecuteShort("#sys -o get -p sn", reply, wait, times_.longest) == LinkError::None &&
      reply.status == '>';
  return told ? std::string(Trim(reply.text)) : "";
}

LinkError Link::Send(const YmodemSource& source, const std::string& path, bool hasHead,
                     const TransferOptions& options) {
  const std::string serialNumber = hasHead ? SerialNumber(options.wait) : "";
  const WholeFile begun = BeginTransfer(address_, path, serialNumber);
  Reply reply;
  const std::string command = Format("#fs -o send -f %s -p %s", path, options.protocol);
  if (ExecuteShort(command, reply, options.wait) != LinkError::None || reply.status != '>') {
    return LinkError::FileTransmission;
  }
  std::this_thread::sleep_for(10ms);  // the programmer gets ready
  int blocks = 0;
  Md5 md5;
  const auto read = [&](std::span<std::uint8_t> bytes) {
    ++blocks;
    const std::size_t size = source.read(bytes);
    md5.Update(bytes.first(size));
    return size;
  };
  {
    const WaitScope scope(*connection_, options.wait);
    if (!StartTransfer(Direction::ToProgrammer) ||
        !YmodemSend(connection_->Transfers(), {source.name, source.size, read}, options.progress,
                    times_.transfer)) {
      settled_ = false;
    }
  }
  const auto sameProgrammer = [&] {
    return serialNumber.empty() || SerialNumber(options.wait) == serialNumber;
  };
  if (settled_ && EndTransfer(options.wait) == LinkError::None) {
    // Another one at this address didn't get the file.
    if (!sameProgrammer()) return LinkError::FileTransmission;
    RememberWholeFile(address_, path, {serialNumber, md5.Finish(), begun.transfers});
    return LinkError::None;
  }
  // No part stays there, if the programmer answers now: later, another program may have sent the
  // whole. Before the first block was taken, it may still be an older file.
  if (blocks > 1 && sameProgrammer())
    ExecuteShort("#fs -o del -f " + path, reply, options.wait, times_.longest);
  return LinkError::FileTransmission;
}

LinkError Link::SendFile(const std::filesystem::path& file, std::string_view folder,
                         const TransferOptions& options) {
  if (!connection_) return LinkError::NotOpen;
  if (!EqualsIgnoreCase(options.protocol, "ymodem")) return LinkError::InvalidProtocol;
  std::string path;
  if (const LinkError error = Locate(file, folder, path); error != LinkError::None) return error;
  if (!options.force) {
    FileMatch match = FileMatch::Unknown;
    const LinkError error = Compare(file, path, options.wait, match);
    if (error != LinkError::None || match == FileMatch::Same) return error;
  }
  std::ifstream stream(file, std::ios::binary);
  const bool hasHead = ReadHead(stream).has_value();
  stream.clear();
  // Of the file that is open: another one may have its name by now.
  stream.seekg(0, std::ios::end);
  const auto size = static_cast<std::uint64_t>(stream.tellg());
  stream.seekg(0);
  if (!stream) return LinkError::FileNotOpened;
  const auto read = [&](std::span<std::uint8_t> bytes) {
    stream.read(reinterpret_cast<char*>(bytes.data()), static_cast<std::streamsize>(bytes.size()));
    return static_cast<std::size_t>(stream.gcount());
  };
  return Send({std::string(LastPathComponent(path)), size, read}, path, hasHead, options);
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
  return Send({std::string(name), data.size(), read}, std::string(path),
              ContainerHead::Find(data).has_value(), options);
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
  const std::string localName = FromNarrow(name);
  const std::filesystem::path target =
      FindIgnoringCase(folder, localName).value_or(folder / PathFromUtf8(localName));
  const std::string path(file);
  if (!options.force) {
    FileMatch match = FileMatch::Unknown;
    const LinkError error = CompareHead(target, path, options.wait, match);
    if (error != LinkError::None) return error;
    const auto sums = match == FileMatch::Same ? SumsOf(target, options.wait) : std::nullopt;
    if (sums && sums->FitsHead()) return LinkError::None;
  }

  SafeFile stored(target);
  if (!stored.IsOpen()) return LinkError::FileReception;
  Reply reply;
  const std::string command = Format("#fs -o receive -f %s -p %s", path, options.protocol);
  if (ExecuteShort(command, reply, options.wait) != LinkError::None) {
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
        !YmodemReceive(connection_->Transfers(), store, options.progress, times_.transfer)) {
      settled_ = false;
    }
    if (!settled_ || !stored.Commit()) return LinkError::FileReception;
  }
  return EndTransfer(options.wait);
}

}  // namespace qz
