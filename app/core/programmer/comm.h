// Every exchange of the main program with a programmer: opens links, runs commands, moves files,
// and logs all of it.
#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/core/programmer/driver_module.h"
#include "app/core/programmer/file_listing.h"
#include "comm/core/programmer_link.h"
#include "common/file_sums.h"

namespace qz {

class Log;
struct Settings;

class Comm {
 public:
  static constexpr int kInstruments = 32;

  using MakeLink = std::function<std::unique_ptr<ProgrammerLink>()>;
  using Clock = std::chrono::steady_clock;
  using ShowPercent = std::function<void(int percent)>;

  // `wait` keeps the windows painted and throws their input away. It may ask what is Awaited, and
  // answers false to end the wait.
  Comm(MakeLink makeLink, Log& log, WaitCallback wait);

  // Which of the instruments, 0 to 31, all other calls talk to; 0 at the start. False, and no
  // change, for another number.
  bool SelectInstrument(int index);

  bool Open(const Settings& settings);
  bool Open(const std::string& channel, const std::string& settings);
  bool Close();  // true also when no link was open

  // How long the programmer may be silent during the command.
  static Milliseconds TimeoutOf(std::string_view command);
  // True when the programmer has done the command; only then is `reply` written.
  bool Execute(const std::string& command, std::string* reply = nullptr);
  // For commands that may run for long. True when an answer came, whatever its status.
  bool ExecuteWithCallback(const std::string& command, Reply& reply,
                           Milliseconds timeout = kNoTimeout);
  // Whether the last command got an answer, good or bad. Without one, further commands would only
  // wait in vain.
  bool Answered() const { return answered_; }
  // Whether that answer was longer than a reply can be; the command then counts as failed.
  bool ReplyTooLong() const { return replyTooLong_; }
  // The name of the file that ended the last folder listing before its time, because it looks like
  // the end of an answer. The command counts as failed then.
  const std::string& ListingEnd() const { return listingEnd_; }
  // What the programmer is doing now, while it lets a call of this class wait.
  struct AwaitedWork {
    std::string command;      // without its passwords
    Clock::time_point since;  // or since the last block of a transfer
    bool limited;             // else it may take as long as it likes, until the wait is ended
  };
  const std::optional<AwaitedWork>& Awaited() const { return awaited_; }
  // Whether the last call failed because its wait was ended; until the link is closed.
  bool WaitEnded() const { return waitEnded_; }
  bool SendCommand(const std::string& command);  // reads no reply
  // One more reply to `command`, for display: lines end with CR LF, the status is the last
  // character.
  bool ReadReply(const std::string& command, std::string& reply);
  // A number in decimal, or in hexadecimal after "h".
  std::optional<std::uint32_t> QueryNumber(const std::string& command);
  bool SetClock();  // to the PC's time

  // Paths with a blank are refused: the programmer would take another file.
  std::optional<std::vector<MYFILE>> FsReadDir(const std::string& folder);
  bool FsMakeDir(const std::string& folder);
  bool FsDelete(bool folder, const std::string& path);

  // Between a file of the PC and a folder of the programmer ("\images\"), and back.
  // One that the other side has already is transferred only by `force`.
  bool SendFile(const std::string& file, const std::string& folder, const ShowPercent& show = {},
                bool force = false);
  // A text that becomes the file `path` of the programmer.
  bool SendText(const std::string& text, const std::string& path, const ShowPercent& show = {});
  bool ReceiveFile(const std::string& file, const std::string& folder, const ShowPercent& show = {},
                   bool force = false);
  // Whether the folder of the programmer has exactly this file of the PC.
  FileMatch CompareFile(const std::string& file, const std::string& folder);
  // Of a file of the PC, which may lie on a slow server: this wait can be ended, too.
  std::optional<FileSums> ReadSums(const std::string& file);

  const std::string& TransferFailure() const {
    return transferFailure_;
  }  // why the last one failed

  // On the programmer; nothing when its list can't be read.
  std::optional<ModuleVersion> ReadDriverModuleVersion(const std::string& module);

 private:
  class Awaiting;

  bool EndTransfer(LinkError error);
  ProgrammerLink* Link() { return links_[current_].get(); }
  bool ExecuteOnPath(const char* format, const std::string& path, std::string* reply = nullptr);
  TransferOptions Transfer(const ShowPercent& show, bool force = false);

  MakeLink makeLink_;
  Log& log_;
  WaitCallback wait_;
  std::array<std::unique_ptr<ProgrammerLink>, kInstruments> links_;
  std::size_t current_ = 0;
  bool answered_ = true;
  bool replyTooLong_ = false;
  std::string listingEnd_;
  std::optional<AwaitedWork> awaited_;
  bool waitEnded_ = false;
  std::string transferFailure_;
};

}  // namespace qz
