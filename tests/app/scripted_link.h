/*
 * Answers commands from a ScriptedProgrammer that a test can set up beforehand and inspect
 * afterwards, with no hardware behind it. The link holds just a reference to that struct, so the
 * recorded commands and the open flag outlive the link, and the struct must outlive it in turn. A
 * reply is looked up by the last command sent, so ReadReply needs a SendCommand before it; Execute
 * does both.
 */
#pragma once

#include <map>
#include <string>
#include <vector>

#include "comm/core/programmer_link.h"

namespace qz {

// A programmer that answers from a table.
struct ScriptedProgrammer {
  bool connects = true;
  bool doesTheRest = true;  // what the table lacks is done without a text; else it gets no answer
  std::map<std::string, Reply> replies = {};
  std::string refused = {};  // commands that begin so fail
  bool open = false;
  std::vector<std::string> commands = {};
  Milliseconds lastTimeout{0};  // of a reply
  bool takesFiles = true;
};

class ScriptedLink : public ProgrammerLink {
 public:
  explicit ScriptedLink(ScriptedProgrammer& programmer) : programmer_(programmer) {}

  LinkError Open(std::string_view, std::string_view, const WaitCallback&) override {
    programmer_.open = programmer_.connects;
    return programmer_.open ? LinkError::None : LinkError::NotReachable;
  }
  LinkError Close() override {
    programmer_.open = false;
    return LinkError::None;
  }
  bool IsOpen() const override { return programmer_.open; }
  LinkError SendCommand(std::string_view command, const WaitCallback&) override {
    programmer_.commands.emplace_back(command);
    return LinkError::None;
  }
  LinkError ReadReply(Reply& reply, Milliseconds timeout, const WaitCallback&,
                      std::size_t) override {
    programmer_.lastTimeout = timeout;
    // An empty prefix starts every string, so without this check an unset refused would fail all
    // commands. The prefix goes before the table: a refused command gets '!' even if replies has
    // an entry for it, and the link still reports None.
    if (!programmer_.refused.empty() &&
        programmer_.commands.back().starts_with(programmer_.refused)) {
      reply = {"", '!'};
      return LinkError::None;
    }
    const auto found = programmer_.replies.find(programmer_.commands.back());
    const bool known = found != programmer_.replies.end();
    if (!known && !programmer_.doesTheRest) return LinkError::CommandReception;
    reply = known ? found->second : Reply{"", '>'};
    return LinkError::None;
  }
  LinkError Execute(std::string_view command, Reply& reply, Milliseconds timeout,
                    const WaitCallback& wait, std::size_t capacity) override {
    SendCommand(command, wait);
    return ReadReply(reply, timeout, wait, capacity);
  }
  FileMatch CompareFile(const std::filesystem::path&, std::string_view,
                        const WaitCallback&) override {
    return FileMatch::Unknown;
  }
  LinkError SendFile(const std::filesystem::path&, std::string_view,
                     const TransferOptions& options) override {
    // 1 and 2 of 1000 both come to 0 percent, and the last call has a total of 0, which a receiver
    // working out a percentage must not divide by.
    for (const std::uint64_t done : {0, 1, 2, 500, 1000}) options.progress(1000, done);
    options.progress(0, 5);
    if (options.wait) options.wait();
    return programmer_.takesFiles ? LinkError::None : LinkError::FileTransmission;
  }
  LinkError SendBuffer(Bytes, std::string_view, const TransferOptions&) override {
    return programmer_.takesFiles ? LinkError::None : LinkError::FileTransmission;
  }
  LinkError ReceiveFile(std::string_view, const std::filesystem::path&,
                        const TransferOptions&) override {
    return LinkError::FileReception;
  }

 private:
  ScriptedProgrammer& programmer_;
};

}  // namespace qz
