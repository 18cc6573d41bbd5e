#include "app/core/programmer/comm.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "app/core/log/log.h"
#include "app/core/state/settings.h"
#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr Milliseconds kTimeout{30000};

Reply Shown(const Reply& reply) {
  return {FromNarrow(reply.text), reply.status};
}

constexpr std::pair<LinkError, const char*> kTransferFailures[] = {
    {LinkError::InvalidFileName, "The programmer can't take this name."},
    {LinkError::InvalidDestination, "The programmer can't take the name of this folder."},
    {LinkError::FileNotOpened, "The file can't be opened."},
    {LinkError::FileReading, "The programmer can't read the file."},
    {LinkError::FileReception, "The file can't be stored, or the transfer broke off."},
    {LinkError::FileTransmission, "The programmer refused the file, or the transfer broke off."},
};

}  // namespace

class Comm::Awaiting {
 public:
  Awaiting(Comm& comm, const std::string& command, Milliseconds timeout) : comm_(comm) {
    comm_.waitEnded_ = false;
    comm_.awaited_ = {HidePasswords(command), Clock::now(), timeout != kNoTimeout};
  }
  ~Awaiting() { comm_.awaited_.reset(); }
  Awaiting(const Awaiting&) = delete;
  Awaiting& operator=(const Awaiting&) = delete;

 private:
  Comm& comm_;
};

Comm::Comm(MakeLink makeLink, Log& log, WaitCallback wait)
    : makeLink_(std::move(makeLink)), log_(log) {
  if (!wait) return;
  wait_ = [this, wait = std::move(wait)] {
    waitEnded_ = waitEnded_ || !wait();
    return !waitEnded_;
  };
}

// These may take minutes without a word; everything else answers soon or never.
Milliseconds Comm::TimeoutOf(std::string_view command) {
  constexpr std::string_view kLong[] = {"#exec ", "#fs -o enc ", "#fs -o dec ", " -p calc "};
  const bool takesLong = std::ranges::any_of(
      kLong, [&](std::string_view part) { return command.find(part) != command.npos; });
  return takesLong ? kNoTimeout : kTimeout;
}

bool Comm::SelectInstrument(int index) {
  if (index < 0 || index >= kInstruments) return false;
  current_ = static_cast<std::size_t>(index);
  return true;
}

bool Comm::Open(const Settings& settings) {
  return Open(settings.commPort, settings.commSettings);
}

bool Comm::Open(const std::string& channel, const std::string& settings) {
  const std::string name = channel + " " + settings;
  log_.CommOperation("OpenCommunication", name);
  auto& link = links_[current_];
  if (!link) link = makeLink_();
  const Awaiting awaiting(*this, name, kTimeout);
  if (link->Open(channel, settings, wait_) == LinkError::None) return true;
  log_.CommReply('!', "ERR");
  return false;
}

bool Comm::Close() {
  log_.CommOperation("CloseCommunication", "");
  waitEnded_ = false;
  return !Link() || !Link()->IsOpen() || Link()->Close() == LinkError::None;
}

bool Comm::ExecuteWithCallback(const std::string& command, Reply& reply, Milliseconds timeout) {
  log_.CommOperation("SendCommand", command);
  Reply answer;
  const Awaiting awaiting(*this, command, timeout);
  // A line end would start another command.
  const bool done = Link() && !HasControlCharacter(command) &&
                    Link()->Execute(ToNarrow(command), answer, timeout, wait_) == LinkError::None;
  replyTooLong_ = !done && !answer.text.empty() && answer.status == 0;
  listingEnd_.clear();
  if (!done && answer.status != 0) {
    const auto files = ParseFileListing(Shown(answer).text + answer.status, "");
    if (!files.empty()) listingEnd_ = files.back().name;
  }
  answered_ = done || replyTooLong_ || !listingEnd_.empty();
  if (!done) {
    log_.CommReply('!', "ERR");
    return false;
  }
  reply = Shown(answer);
  log_.CommReply(reply.status, reply.text);
  return true;
}

bool Comm::Execute(const std::string& command, std::string* reply) {
  Reply answer;
  if (!ExecuteWithCallback(command, answer, TimeoutOf(command)) || answer.status != '>')
    return false;
  if (reply) *reply = std::move(answer.text);
  return true;
}

bool Comm::SendCommand(const std::string& command) {
  log_.CommOperation("SendCommand", command);
  const Awaiting awaiting(*this, command, kTimeout);  // of what was sent before
  if (Link() && !HasControlCharacter(command) &&
      Link()->SendCommand(ToNarrow(command), wait_) == LinkError::None) {
    return true;
  }
  log_.CommReply('!', "ERR");
  return false;
}

bool Comm::ReadReply(const std::string& command, std::string& reply) {
  Reply answer;
  const Milliseconds timeout = TimeoutOf(command);
  const Awaiting awaiting(*this, command, timeout);
  if (!Link() || Link()->ReadReply(answer, timeout, wait_) != LinkError::None) return false;
  const std::string text = FromNarrow(answer.text) + answer.status;
  log_.CommReply(0, text);
  reply.clear();
  for (const char c : text) {
    if (c == '\n') reply += '\r';
    reply += c;
  }
  return true;
}

std::optional<std::uint32_t> Comm::QueryNumber(const std::string& command) {
  std::string reply;
  if (!Execute(command, &reply)) return std::nullopt;
  std::string_view text = Trim(reply);
  const bool hexadecimal = text.starts_with('h') || text.starts_with('H');
  if (hexadecimal) text.remove_prefix(1);
  std::uint32_t number = 0;
  const auto result =
      std::from_chars(text.data(), text.data() + text.size(), number, hexadecimal ? 16 : 10);
  if (result.ec != std::errc()) return std::nullopt;  // no number at all is no 0
  return number;
}

bool Comm::SetClock() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  return Execute(Format("#time -o set -p time -d %02d:%02d:%02d", local.tm_hour, local.tm_min,
                        local.tm_sec)) &&
         Execute(Format("#time -o set -p date -d %02d/%02d/%02d", local.tm_year + 1900,
                        local.tm_mon + 1, local.tm_mday));
}

bool Comm::ExecuteOnPath(const char* format, const std::string& path, std::string* reply) {
  return IsCommandValue(path) && Execute(Format(format, path), reply);
}

std::optional<std::vector<MYFILE>> Comm::FsReadDir(const std::string& folder) {
  std::string reply;
  if (!ExecuteOnPath("#fs -o dir -d %s", folder, &reply)) return std::nullopt;
  return ParseFileListing(reply, folder);
}

bool Comm::FsMakeDir(const std::string& folder) {
  return IsCreatable(folder) && ExecuteOnPath("#fs -o mkdir -d %s", folder);
}

bool Comm::FsDelete(bool folder, const std::string& path) {
  return ExecuteOnPath(folder ? "#fs -o rmdir -d %s" : "#fs -o del -f %s", path);
}

TransferOptions Comm::Transfer(const ShowPercent& show, bool force) {
  TransferOptions options;
  options.force = force;
  options.wait = wait_;
  options.progress = [this, show, last = -1](std::uint64_t total, std::uint64_t done) mutable {
    if (awaited_) awaited_->since = Clock::now();
    const int percent = total ? static_cast<int>(done * 100 / total) : last;
    if (percent == last) return true;  // a window can't follow every block of a fast line
    last = percent;
    if (show) show(percent);
    return true;
  };
  return options;
}

bool Comm::EndTransfer(LinkError error) {
  const auto* const row =
      std::ranges::find(kTransferFailures, error, &std::pair<LinkError, const char*>::first);
  transferFailure_ = error == LinkError::None             ? ""
                     : row != std::end(kTransferFailures) ? row->second
                                                          : "The programmer does not answer.";
  return error == LinkError::None;
}

bool Comm::SendFile(const std::string& file, const std::string& folder, const ShowPercent& show,
                    bool force) {
  log_.CommOperation("SendFile", file + "," + folder);
  const Awaiting awaiting(*this, "SendFile " + file, kNoTimeout);
  return EndTransfer(
      Link() ? Link()->SendFile(PathFromUtf8(file), ToNarrow(folder), Transfer(show, force))
             : LinkError::NotOpen);
}

bool Comm::SendText(const std::string& text, const std::string& path, const ShowPercent& show) {
  log_.CommOperation("SendFile", path);
  const Awaiting awaiting(*this, "SendFile " + path, kNoTimeout);
  return EndTransfer(Link() ? Link()->SendBuffer(AsBytes(text), ToNarrow(path), Transfer(show))
                            : LinkError::NotOpen);
}

bool Comm::ReceiveFile(const std::string& file, const std::string& folder, const ShowPercent& show,
                       bool force) {
  log_.CommOperation("ReceiveFile", file + "," + folder);
  const Awaiting awaiting(*this, "ReceiveFile " + file, kNoTimeout);
  return EndTransfer(
      Link() ? Link()->ReceiveFile(ToNarrow(file), PathFromUtf8(folder), Transfer(show, force))
             : LinkError::NotOpen);
}

FileMatch Comm::CompareFile(const std::string& file, const std::string& folder) {
  log_.CommOperation("CompareFile", file + "," + folder);
  const Awaiting awaiting(*this, "CompareFile " + file, kNoTimeout);
  return Link() ? Link()->CompareFile(PathFromUtf8(file), ToNarrow(folder), wait_)
                : FileMatch::Unknown;
}

std::optional<FileSums> Comm::ReadSums(const std::string& file) {
  const Awaiting awaiting(*this, "Reading " + file, kNoTimeout);
  return SumsOf(PathFromUtf8(file), wait_);
}

std::optional<ModuleVersion> Comm::ReadDriverModuleVersion(const std::string& module) {
  std::string reply;
  if (!Execute("#sys -o get -p ver -v drivers", &reply)) return std::nullopt;
  return ModuleLineVersion(FindModuleLine(reply, module));
}

}  // namespace qz
