#pragma once

#include <memory>
#include <string>

#include "comm/core/programmer_link.h"

namespace qz {

class Connection;

// How long the link waits. Tests don't.
struct LinkTimes {
  Milliseconds line{10000};  // for an answer around a transfer
  Milliseconds again{1000};  // the same, when it may be lost
  YmodemTimes transfer = {};

  LinkTimes Shortened(int factor) const {
    return {line / factor, again / factor, transfer.Shortened(factor)};
  }
};

// The link to a real programmer.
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

  LinkError SendCommand(std::string_view command) override;
  LinkError ReadReply(Reply& reply, Milliseconds timeout, const WaitCallback& wait = {},
                      std::size_t capacity = kReplyCapacity) override;
  LinkError Execute(std::string_view command, Reply& reply, Milliseconds timeout,
                    const WaitCallback& wait = {}, std::size_t capacity = kReplyCapacity) override;
  LinkError Execute(std::string_view command, Reply& reply, const Exchange& exchange);

  LinkError SendFile(const std::filesystem::path& file, std::string_view folder,
                     const TransferOptions& options = {}) override;
  // Stores the bytes as the file `path` of the programmer.
  LinkError SendBuffer(Bytes data, std::string_view path, const TransferOptions& options = {});
  LinkError ReceiveFile(std::string_view file, const std::filesystem::path& folder,
                        const TransferOptions& options = {}) override;

 private:
  enum class Direction : std::uint8_t { ToPc = 1, ToProgrammer = 2 };

  LinkError ExecuteShort(const std::string& command, Reply& reply, const WaitCallback& wait,
                         Milliseconds timeout);
  LinkError Send(const YmodemSource& source, const std::string& path,
                 const TransferOptions& options);
  // Whether the programmer takes commands again after a transfer.
  LinkError EndTransfer(const WaitCallback& wait);
  // Whether the programmer's file `path` has the MD5 in the head of the local `file`.
  LinkError CompareMd5(const std::filesystem::path& file, const std::string& path,
                       const WaitCallback& wait, bool& same);
  bool StartTransfer(Direction direction);

  const LinkTimes times_;
  std::unique_ptr<Connection> connection_;
};

}  // namespace qz
