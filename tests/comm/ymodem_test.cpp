#include "comm/core/ymodem.h"

#include <gtest/gtest.h>

#include <future>
#include <thread>

#include "common/checksum.h"
#include "tests/comm/memory_line.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr std::uint8_t kSoh = 0x01, kEot = 0x04, kAck = 0x06, kNak = 0x15, kCan = 0x18;

constexpr int kHurry = 10;
const YmodemTimes kTimes = YmodemTimes().Shortened(kHurry);

YmodemSource Source(const ByteVector& data) {
  return {"image.qzi", data.size(),
          [&data, position = std::size_t{0}](std::span<std::uint8_t> bytes) mutable {
            std::copy_n(data.begin() + static_cast<std::ptrdiff_t>(position), bytes.size(),
                        bytes.begin());
            position += bytes.size();
            return bytes.size();
          }};
}

struct Outcome {
  bool sent = false, received = false, same = false;
  bool operator==(const Outcome&) const = default;
};

constexpr Outcome kWhole{true, true, true};

Outcome Transfer(std::size_t size, MemoryChannel::Disturbance fromSender = {},
                 MemoryChannel::Disturbance fromReceiver = {}) {
  MemoryLine line;
  line.near.Disturb(std::move(fromSender));
  line.far.Disturb(std::move(fromReceiver));
  const ByteVector data = TestData(size);
  ByteVector stored;
  auto receiver = std::async(std::launch::async, [&] {
    return YmodemReceive(
        line.far,
        [&](Bytes bytes) {
          stored.insert(stored.end(), bytes.begin(), bytes.end());
          return true;
        },
        {}, kTimes);
  });
  Outcome outcome;
  outcome.sent = YmodemSend(line.near, Source(data), {}, kTimes);
  outcome.received = receiver.get();
  outcome.same = stored == data;
  return outcome;
}

// Does `change` to the n-th write.
MemoryChannel::Disturbance At(int n,
                              std::function<std::vector<ByteVector>(const ByteVector&)> change) {
  return [n, change = std::move(change)](int i, const ByteVector& bytes) {
    return i == n ? change(bytes) : std::vector<ByteVector>{bytes};
  };
}

std::vector<ByteVector> Lose(const ByteVector&) {
  return {};
}
std::vector<ByteVector> Repeat(const ByteVector& bytes) {
  return {bytes, bytes};
}
std::vector<ByteVector> Damage(ByteVector bytes) {
  bytes[bytes.size() / 2] ^= 0x10;
  return {bytes};
}
std::vector<ByteVector> Cut(const ByteVector& bytes) {
  return {ByteVector(bytes.begin(), bytes.end() - 7)};
}
std::vector<ByteVector> Late(const ByteVector& bytes) {
  std::this_thread::sleep_for(4s / kHurry);
  return {bytes};
}
std::vector<ByteVector> Refuse(const ByteVector&) {
  return {{kNak}};
}

// Beyond 256 blocks the block numbers start again.
TEST(Ymodem, KeepsFilesOfEverySize) {
  for (const std::size_t size : {0, 1, 1023, 1024, 1025, 2048, 300 * 1024 + 5}) {
    EXPECT_EQ(Transfer(size), kWhole) << size;
  }
}

// The writes of a sender: 1 header, 2 to 4 blocks, 5 end, 6 empty header. Those of a receiver:
// 1 'C', 2 ACK, 3 'C', 4 to 6 ACK, 7 ACK of the end, 8 'C', 9 ACK.
TEST(Ymodem, SurvivesADisturbedLine) {
  struct Case {
    const char* name;
    MemoryChannel::Disturbance fromSender, fromReceiver;
  };
  const Case cases[] = {
      {"header lost", At(1, Lose), {}},
      {"header damaged", At(1, Damage), {}},
      {"header repeated", At(1, Repeat), {}},
      {"first block lost", At(2, Lose), {}},
      {"block lost", At(3, Lose), {}},
      {"block damaged", At(3, Damage), {}},
      {"block cut short", At(3, Cut), {}},
      {"block repeated", At(3, Repeat), {}},
      {"block late", At(3, Late), {}},
      {"start of a block turned to an end",
       At(3,
          [](ByteVector bytes) {
            bytes[0] = kEot;
            return std::vector<ByteVector>{bytes};
          }),
       {}},
      {"end lost", At(5, Lose), {}},
      {"empty header damaged", At(6, Damage), {}},
      {"first request lost", {}, At(1, Lose)},
      {"header's answer lost", {}, At(2, Lose)},
      {"second request lost", {}, At(3, Lose)},
      {"block's answer lost", {}, At(5, Lose)},
      {"block refused", {}, At(5, Refuse)},
      {"end's answer lost", {}, At(7, Lose)},
      {"end refused", {}, At(7, Refuse)},
      {"last request lost", {}, At(8, Lose)},
  };
  std::vector<std::future<Outcome>> outcomes;
  for (const Case& c : cases) {
    outcomes.push_back(std::async(std::launch::async,
                                  [&c] { return Transfer(2500, c.fromSender, c.fromReceiver); }));
  }
  for (std::size_t i = 0; i < outcomes.size(); ++i) {
    EXPECT_EQ(outcomes[i].get(), kWhole) << cases[i].name;
  }
}

TEST(Ymodem, GivesUpAfterFiveErrorsInOneTransfer) {
  MemoryLine line;
  const ByteVector data = TestData(50 * 1024);
  auto peer = std::async(std::launch::async, [&] {
    ByteVector cancel(3);
    std::uint8_t number = 0;
    const auto answer = [&](std::initializer_list<std::uint8_t> bytes) {
      for (const std::uint8_t byte : bytes) line.far.Write({&byte, 1});
    };
    const auto readFrame = [&](std::size_t size) {
      ByteVector frame(size);
      EXPECT_TRUE(line.far.Read(frame, 5s));
      number = frame[1];
    };
    answer({'C'});
    readFrame(133);
    answer({kAck, 'C'});
    for (int refused = 0; refused < 5; ++refused) {  // one good block after each refused one
      readFrame(1029);
      answer({kNak});
      if (refused == 4) break;
      readFrame(1029);
      answer({kAck});
    }
    EXPECT_TRUE(line.far.Read(cancel, 5s));
    EXPECT_EQ(cancel, ByteVector(3, kCan));
    EXPECT_EQ(number, 5);
    return true;
  });
  EXPECT_FALSE(YmodemSend(line.near, Source(data), {}, kTimes));
  peer.get();
}

TEST(Ymodem, EndsWithoutAPeer) {
  MemoryLine line, other;
  const ByteVector data = TestData(10);
  const auto start = std::chrono::steady_clock::now();
  auto sender = std::async(std::launch::async,
                           [&] { return YmodemSend(line.near, Source(data), {}, kTimes); });
  EXPECT_FALSE(YmodemReceive(
      other.near, [](Bytes) { return true; }, {}, kTimes));
  EXPECT_FALSE(sender.get());
  EXPECT_LT(std::chrono::steady_clock::now() - start, 20s / kHurry);
}

// What a programmer sends in answer to our requests; one step for each.
bool ReceiveFrom(const std::vector<ByteVector>& steps, ByteVector& stored) {
  MemoryLine line;
  std::size_t next = 0;
  line.near.Disturb([&](int, const ByteVector& bytes) -> std::vector<ByteVector> {
    // The ACK of a header is followed by a 'C'; after a NAK the last step is repeated.
    const bool asks = bytes[0] == 'C' || (bytes[0] == kAck && next > 1);
    if (asks && next < steps.size()) line.near.Arrive(steps[next++]);
    if (bytes[0] == kNak) line.near.Arrive(steps[next - 1]);
    return {};
  });
  return YmodemReceive(
      line.near,
      [&](Bytes bytes) {
        stored.insert(stored.end(), bytes.begin(), bytes.end());
        return true;
      },
      {}, kTimes);
}

ByteVector Frame(std::uint8_t number, std::string_view text) {
  ByteVector frame(133);
  frame[0] = kSoh;
  frame[1] = number;
  frame[2] = static_cast<std::uint8_t>(~number);
  std::copy(text.begin(), text.end(), frame.begin() + 3);
  const std::uint16_t crc = Crc16(std::span(frame).subspan(3, 128), 0);
  frame[131] = static_cast<std::uint8_t>(crc >> 8);
  frame[132] = static_cast<std::uint8_t>(crc);
  return frame;
}

TEST(Ymodem, KeepsAllDataWhenNoSizeIsAnnounced) {
  ByteVector stored;
  EXPECT_FALSE(ReceiveFrom({Frame(0, "a.bin"), Frame(1, "data"), {kCan, kCan, kCan}}, stored));
  ASSERT_EQ(stored.size(), 128u);
  EXPECT_EQ(std::string(stored.begin(), stored.begin() + 4), "data");
}

TEST(Ymodem, RefusesAFileThatEndsTooSoon) {
  ByteVector stored;
  const std::string header(
      "a.bin\0"
      "200",
      9);
  EXPECT_FALSE(ReceiveFrom({Frame(0, header), Frame(1, "data"), {kEot}}, stored));
}

}  // namespace
}  // namespace qz
