#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "comm/core/programmer_link.h"
#include "comm/core/serial_settler.h"

namespace qz {

class Connection;

// How long the link waits. Tests don't.
struct LinkTimes {
  Milliseconds line{10000};     // for an answer around a transfer
  Milliseconds longest{30000};  // for a serial line to settle, or for one that answers "*"
  SettleTimes settle = {};
  YmodemTimes transfer = {};

  LinkTimes Shortened(int factor) const {
    return {line / factor, longest / factor, settle.Shortened(factor), transfer.Shortened(factor)};
  }
};

// The link to a real programmer.
//
// Answers carry no mark of their question. After anything that may leave an old one on its way (a
// time-out, a wait that was ended, a broken transfer, a serial port just opened) the link is not
// settled: before the next command a LAN link connects anew, and a serial one asks questions. When
// it can't be settled the command fails unsent.
class Link final : public ProgrammerLink {
 public:
  // How the answer of one command is awaited.
  struct Exchange {
    Milliseconds lineTimeout;          // silence that ends a line
    Milliseconds timeout;              // after it no further line is read when '*' announced one
    std::function<void()> beforeLine;  // called once for each
    WaitCallback wait;
    std::size_t capacity = kReplyCapacity;
  };

  explicit Link(const LinkTimes& times = {});
  ~Link() override;

  LinkError Open(std::string_view channel, std::string_view settings,
                 const WaitCallback& wait = {}) override;
  LinkError Close() override;
  bool IsOpen() const override { return connection_ != nullptr; }

  LinkError SendCommand(std::string_view command, const WaitCallback& wait = {}) override;
  LinkError ReadReply(Reply& reply, Milliseconds timeout, const WaitCallback& wait = {},
                      std::size_t capacity = kReplyCapacity) override;
  LinkError Execute(std::string_view command, Reply& reply, Milliseconds timeout,
                    const WaitCallback& wait = {}, std::size_t capacity = kReplyCapacity) override;
  LinkError Execute(std::string_view command, Reply& reply, const Exchange& exchange);

  FileMatch CompareFile(const std::filesystem::path& file, std::string_view folder,
                        const WaitCallback& wait = {}) override;
  LinkError SendFile(const std::filesystem::path& file, std::string_view folder,
                     const TransferOptions& options = {}) override;
  LinkError SendBuffer(Bytes data, std::string_view path,
                       const TransferOptions& options = {}) override;
  LinkError ReceiveFile(std::string_view file, const std::filesystem::path& folder,
                        const TransferOptions& options = {}) override;

 private:
  using Clock = std::chrono::steady_clock;
  enum class Direction : std::uint8_t { ToPc = 1, ToProgrammer = 2 };

  LinkError SendLine(std::string_view command);
  bool Settle(Milliseconds patience, const WaitCallback& wait);

  // A command around a transfer. A programmer that is busy, "*", is awaited only for `patience`.
  LinkError ExecuteShort(const std::string& command, Reply& reply, const WaitCallback& wait,
                         Milliseconds patience = {});
  // Empty when it doesn't tell.
  std::string SerialNumber(const WaitCallback& wait);
  // `hasHead`: the file can be compared later.
  LinkError Send(const YmodemSource& source, const std::string& path, bool hasHead,
                 const TransferOptions& options);
  // Whether the programmer takes commands again after a transfer.
  LinkError EndTransfer(const WaitCallback& wait);
  // Where the programmer has, or gets, a file of the PC.
  LinkError Locate(const std::filesystem::path& file, std::string_view folder, std::string& path);
  LinkError Compare(const std::filesystem::path& file, const std::string& path,
                    const WaitCallback& wait, FileMatch& match);
  // Whether the programmer's file `path` has the MD5 in the head of the local `file`.
  LinkError CompareHead(const std::filesystem::path& file, const std::string& path,
                        const WaitCallback& wait, FileMatch& match);
  // Of one with the same head, which may be a part only: whether the rest is the same, too.
  LinkError CompareWhole(const std::filesystem::path& file, const std::string& path,
                         const WaitCallback& wait, FileMatch& match);
  bool StartTransfer(Direction direction);

  const LinkTimes times_;
  std::string address_;  // channel and settings
  std::unique_ptr<Connection> connection_;
  bool settled_ = true;
  int unread_ = 0;     // answers to commands that were sent since it was settled
  std::string begun_;  // what came of the next answer
};

}  // namespace qz
