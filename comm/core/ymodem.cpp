#include "comm/core/ymodem.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>
#include <vector>

#include "common/checksum.h"

namespace qz {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

enum Control : std::uint8_t {
  kSoh = 0x01,
  kStx = 0x02,
  kEot = 0x04,
  kAck = 0x06,
  kNak = 0x15,
  kCan = 0x18,
  kCrcRequest = 'C',
};

constexpr std::size_t kHeaderSize = 128;
constexpr std::size_t kBlockSize = 1024;
constexpr int kMaximumErrors = 5;

class Line {
 public:
  Line(ByteChannel& channel, const YmodemTimes& times) : channel_(channel), times_(times) {}

  bool Send(std::uint8_t byte) { return channel_.Write({&byte, 1}); }

  std::optional<std::uint8_t> Read(Clock::duration timeout) {
    std::uint8_t byte = 0;
    const auto time = std::chrono::ceil<Milliseconds>(std::max(timeout, Clock::duration::zero()));
    if (!channel_.Read({&byte, 1}, time)) return std::nullopt;
    return byte;
  }

  // Drops input until nothing came for a while; a line that never rests does not hold us forever.
  void Drain() { Drain(times_.quiet); }
  void Drain(Clock::duration quiet) {
    const auto end = Clock::now() + times_.reply;
    do {
      channel_.DiscardInput();
    } while (Read(quiet) && Clock::now() < end);
  }

  // Both answer false, the result of the transfer that they end.
  bool Cancel() {
    for (int i = 0; i < 3; ++i) Send(kCan);
    return false;
  }
  bool Cancelled() {
    // The other side sends more than one CAN; the next answer must not begin so.
    Drain(times_.quiet / 5);
    return false;
  }

 private:
  ByteChannel& channel_;
  const YmodemTimes& times_;
};

std::vector<std::uint8_t> Frame(std::uint8_t number, std::size_t size) {
  std::vector<std::uint8_t> frame(size + 5);
  frame[0] = size == kHeaderSize ? kSoh : kStx;
  frame[1] = number;
  frame[2] = static_cast<std::uint8_t>(~number);
  return frame;
}

std::span<std::uint8_t> Data(std::vector<std::uint8_t>& frame) {
  return std::span(frame).subspan(3, frame.size() - 5);
}

void Seal(std::vector<std::uint8_t>& frame) {
  const std::uint16_t crc = Crc16(Data(frame), 0);
  frame[frame.size() - 2] = static_cast<std::uint8_t>(crc >> 8);
  frame[frame.size() - 1] = static_cast<std::uint8_t>(crc);
}

class Sender {
 public:
  Sender(ByteChannel& channel, const YmodemSource& source, const TransferProgress& progress,
         const YmodemTimes& times)
      : channel_(channel),
        times_(times),
        line_(channel, times),
        source_(source),
        progress_(progress) {}

  bool Run() {
    if (!AwaitRequest() || !SendFrame(Header())) return false;
    if (!AwaitRequest()) return false;
    std::uint8_t number = 1;
    do {  // an empty file has one block, too
      auto frame = Frame(number++, kBlockSize);
      const std::size_t size = std::min<std::uint64_t>(kBlockSize, source_.size - done_);
      if (size != 0 && source_.read(Data(frame).first(size)) != size) return line_.Cancel();
      Seal(frame);
      done_ += size;
      if (progress_ && !progress_(source_.size, done_)) return line_.Cancel();
      if (!SendFrame(frame)) return false;
    } while (done_ < source_.size);
    if (!SendEnd()) return false;
    fileTaken_ = true;
    return SendFrame(Frame(0, kHeaderSize));  // the CRC of zeros is zero
  }

 private:
  std::vector<std::uint8_t> Header() const {
    auto frame = Frame(0, kHeaderSize);
    const std::string size = std::to_string(source_.size);
    // The name is for people; the size is what the receiver needs.
    const std::string name = source_.name.substr(0, kHeaderSize - size.size() - 2);
    const auto data = Data(frame);
    std::ranges::copy(name, data.begin());
    std::ranges::copy(size, data.begin() + static_cast<std::ptrdiff_t>(name.size()) + 1);
    Seal(frame);
    return frame;
  }

  // Counted over the whole transfer: a line that needs more is not fit for it.
  bool MayRetry() { return ++errors_ < kMaximumErrors || line_.Cancel(); }

  bool AwaitRequest() {
    for (;;) {
      const auto byte = line_.Read(times_.start);
      if (byte == kCrcRequest) return true;
      if (byte == kCan) return line_.Cancelled();
      if (byte) line_.Drain();
      if (!MayRetry()) return false;
    }
  }

  bool SendFrame(const std::vector<std::uint8_t>& frame) {
    for (;;) {
      channel_.DiscardInput();  // nothing that came before the frame can be its answer
      if (!channel_.Write(frame)) return line_.Cancel();
      const auto start = Clock::now();
      for (;;) {
        const auto byte = line_.Read(start + times_.reply - Clock::now());
        if (!byte) return fileTaken_ || line_.Cancel();
        if (byte == kCan) return line_.Cancelled();
        if (byte == kAck) return replySeen_ = true;
        if (byte == kNak || replySeen_) break;
        if (byte == kCrcRequest && Clock::now() > start + times_.crossing) break;
      }
      replySeen_ = true;
      if (!MayRetry()) return false;
    }
  }

  // Until the receiver asks for the next header.
  bool SendEnd() {
    do {
      channel_.DiscardInput();
      line_.Send(kEot);
      const auto byte = line_.Read(times_.reply);
      if (byte == kAck) return AwaitRequest();
      if (byte == kCrcRequest) return true;  // its ACK was lost
      if (byte == kCan) return line_.Cancelled();
      if (byte != kNak) return line_.Cancel();
    } while (MayRetry());
    return false;
  }

  ByteChannel& channel_;
  const YmodemTimes& times_;
  Line line_;
  const YmodemSource& source_;
  const TransferProgress& progress_;
  std::uint64_t done_ = 0;
  int errors_ = 0;
  bool replySeen_ = false;
  bool fileTaken_ = false;
};

class Receiver {
 public:
  Receiver(ByteChannel& channel, const std::function<bool(Bytes)>& store,
           const TransferProgress& progress, const YmodemTimes& times)
      : channel_(channel),
        times_(times),
        line_(channel, times),
        store_(store),
        progress_(progress) {}

  bool Run() {
    while (state_ == State::Running) {
      line_.Send(reply_);
      const auto start = line_.Read(times_.start);
      if (!start) {
        // Never a second ACK: the sender could take it for the block that was lost.
        Fail(AwaitsStart() ? kCrcRequest : kNak);
      } else if (start == kCan) {
        return line_.Cancelled();
      } else if (start == kEot) {
        TakeEnd();
      } else if ((start != kSoh && start != kStx) ||
                 !TakeBlock(start == kSoh ? kHeaderSize : kBlockSize)) {
        line_.Drain();
        Fail(kNak);
      }
    }
    return state_ == State::Complete;
  }

 private:
  enum class State { Running, Complete, Failed };

  bool AwaitsStart() const { return headerExpected_ || blocks_ == 1; }

  void Cancel() {
    line_.Cancel();
    state_ = State::Failed;
  }

  void Fail(std::uint8_t reply) {
    reply_ = reply;
    if (++errors_ >= kMaximumErrors) Cancel();
  }

  void Accept(std::uint8_t reply) {
    if (reply == kCrcRequest) line_.Send(kAck);
    reply_ = reply;
  }

  void TakeEnd() {
    if (headerExpected_ && fileDone_) {  // our ACK was lost
      line_.Send(kAck);
      return Fail(kCrcRequest);
    }
    // An end that comes too soon is a damaged block, and so may be one without an announced size:
    // ask again.
    const bool early = headerExpected_ || (size_ ? done_ < *size_ : !endSeen_);
    endSeen_ = true;
    if (early) {
      line_.Drain();
      return Fail(kNak);
    }
    fileDone_ = headerExpected_ = true;
    errors_ = 0;
    Accept(kCrcRequest);
  }

  // False for a damaged or unexpected block.
  bool TakeBlock(std::size_t size) {
    std::array<std::uint8_t, kBlockSize + 4> buffer;
    const auto rest = std::span(buffer).first(size + 4);
    const auto time = times_.quiet + times_.byte * rest.size();
    if (!channel_.Read(rest, std::chrono::ceil<Milliseconds>(time))) return false;
    const std::uint8_t number = rest[0];
    if ((number ^ rest[1]) != 0xFF || Crc16(rest.subspan(2), 0) != 0) return false;
    const Bytes data = rest.subspan(2, size);

    if (headerExpected_) return number == 0 && TakeHeader(data);
    if (number == static_cast<std::uint8_t>(blocks_ - 1)) {  // again: our reply was lost
      if (blocks_ == 1) line_.Send(kAck);
      Fail(blocks_ == 1 ? kCrcRequest : kAck);
      return true;
    }
    if (number != static_cast<std::uint8_t>(blocks_)) return false;
    TakeData(data);
    return true;
  }

  bool TakeHeader(Bytes data) {
    if (data[0] == 0) {  // no name; some senders leave other bytes behind it
      line_.Send(kAck);
      state_ = fileDone_ ? State::Complete : State::Failed;
      return true;
    }
    if (fileDone_) {  // a second file: there is one to receive
      Cancel();
      return true;
    }
    const std::string text(data.begin(), data.end());
    const auto digits = text.find_first_not_of(" +", text.find('\0') + 1);
    std::uint64_t size = 0;
    if (text.find('\0') != text.npos && digits != text.npos &&
        std::from_chars(text.data() + digits, text.data() + text.size(), size).ec == std::errc()) {
      size_ = size;
    }
    headerExpected_ = false;
    blocks_ = 1;
    errors_ = 0;
    Accept(kCrcRequest);
    return true;
  }

  void TakeData(Bytes data) {
    const std::size_t kept =
        size_ ? std::min<std::uint64_t>(data.size(), *size_ - done_) : data.size();
    if (kept != 0 && !store_(data.first(kept))) return Cancel();
    if (progress_ && !progress_(size_.value_or(0), done_)) return Cancel();
    done_ += kept;
    ++blocks_;
    errors_ = 0;
    Accept(kAck);
  }

  ByteChannel& channel_;
  const YmodemTimes& times_;
  Line line_;
  const std::function<bool(Bytes)>& store_;
  const TransferProgress& progress_;
  State state_ = State::Running;
  std::uint8_t reply_ = kCrcRequest;
  int errors_ = 0;  // since the last good block
  bool headerExpected_ = true;
  bool fileDone_ = false;
  bool endSeen_ = false;
  std::uint64_t blocks_ = 0;  // taken so far, with the header
  std::optional<std::uint64_t> size_;
  std::uint64_t done_ = 0;
};

}  // namespace

bool YmodemSend(ByteChannel& channel, const YmodemSource& source, const TransferProgress& progress,
                const YmodemTimes& times) {
  return Sender(channel, source, progress, times).Run();
}

bool YmodemReceive(ByteChannel& channel, const std::function<bool(Bytes)>& store,
                   const TransferProgress& progress, const YmodemTimes& times) {
  return Receiver(channel, store, progress, times).Run();
}

void YmodemConfirmEnd(ByteChannel& channel) {
  const YmodemTimes times;
  Line line(channel, times);
  line.Send(kAck);
  line.Drain(200ms);
}

void YmodemCancel(ByteChannel& channel) {
  const YmodemTimes times;
  Line line(channel, times);
  line.Cancel();
  line.Drain(300ms);  // the other side drops what comes right after it
}

}  // namespace qz
