// The link against the simulated programmer, on good and on bad lines.
#include "comm/core/link.h"

#include <fcntl.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <future>
#include <random>

#include "comm/core/connection.h"
#include "comm/core/whole_files.h"
#include "common/container_head.h"
#include "common/files.h"
#include "tests/comm/memory_line.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

struct Bench {
  // `hurry`: how many times shorter than usual both sides wait within transfers.
  explicit Bench(std::string_view channel = "LAN", int hurry = 1)
      : simulator(Options(hurry)), link(LinkTimes().Shortened(hurry)) {
    Open(channel);
  }
  void Open(std::string_view channel) {
    const bool lan = channel == "LAN";
    EXPECT_EQ(link.Open(channel, lan ? simulator.LanSettings() : simulator.SerialSettings()),
              LinkError::None);
  }
  SimulatorOptions Options(int hurry) {
    SimulatorOptions options;
    options.hurry = hurry;
    options.card = folder / "card";
    return options;
  }

  TestFolder folder;
  ProgrammerSimulator simulator;
  Link link;
};

std::string TestText(std::size_t size) {
  const ByteVector data = TestData(size);
  return {data.begin(), data.end()};
}

TEST(Link, ReadsAnswersHoweverTheyArrive) {
  for (const char* channel : {"LAN", "COM"}) {
    for (const char* fault : {"delay=1 #sys", "busy=3 #sys", "joined=3 #sys", "split #sys"}) {
      Bench bench(channel);
      bench.simulator.AddFault(fault);
      Reply reply;
      EXPECT_EQ(bench.link.Execute("#sys -o get -p model", reply, 5000ms), LinkError::None);
      EXPECT_EQ(reply.text, "h10008\n") << channel << fault;
      EXPECT_EQ(reply.status, '>');
    }
  }
}

TEST(Link, SendsOneCommandAtATime) {
  for (const char* channel : {"LAN", "COM"}) {
    Bench bench(channel);
    const std::string model = "#sys -o get -p model";
    Reply reply;
    for (const char* end : {"", "\n", "\r\n", "\n\n"}) {
      EXPECT_EQ(bench.link.Execute(model + end, reply, 5s), LinkError::None);
      EXPECT_EQ(reply.text + reply.status, "h10008\n>");
      EXPECT_EQ(bench.link.SendCommand(model + end), LinkError::None);
      EXPECT_EQ(bench.link.ReadReply(reply, 5s), LinkError::None);
      EXPECT_EQ(reply.text + reply.status, "h10008\n>");
    }
    bench.simulator.ClearCommands();
    EXPECT_EQ(bench.link.Execute(model + "\n" + model, reply, 5s), LinkError::CommandExecution);
    EXPECT_EQ(bench.link.SendCommand(model + "\r" + model), LinkError::CommandTransmission);
    EXPECT_EQ(bench.link.Execute(model, reply, 5s), LinkError::None);
    EXPECT_EQ(bench.simulator.Commands(), std::vector{model});
  }
}

TEST(Link, EndsItsWaitInTime) {
  Bench bench;
  bench.simulator.AddFault("delay=600 model");
  int waits = 0;
  Reply reply;
  const auto start = Clock::now();
  EXPECT_EQ(bench.link.Execute("#sys -o get -p model", reply, 300ms, [&] { return ++waits > 0; }),
            LinkError::CommandExecution);
  EXPECT_LT(Clock::now() - start, 550ms);
  EXPECT_GE(waits, 3);  // a window stays painted
  std::this_thread::sleep_for(500ms);
  // The answer that came too late is not the answer to another command.
  EXPECT_EQ(bench.link.Execute("#status -o ping", reply, 1000ms), LinkError::None);
  EXPECT_EQ(reply.text, "OK\n");
}

TEST(Link, TheRestOfAnAnswerIsNoAnswerToTheNextCommand) {
  for (const char* channel : {"LAN", "COM"}) {
    for (const char last : {'!', '>', '*'}) {
      Bench bench(channel);
      bench.simulator.AddFault("bare dir");
      for (int i = 0; i < 5; ++i)
        WriteFile(bench.folder / "card/images" / (std::to_string(i) + last), "");
      Reply reply;
      // No part of a listing passes for all of it.
      EXPECT_EQ(bench.link.Execute("#fs -o dir -d \\images", reply, 5000ms),
                LinkError::CommandExecution);
      EXPECT_EQ(bench.link.Execute("#sys -o get -p model", reply, 5000ms), LinkError::None);
      EXPECT_EQ(reply.text, "h10008\n") << channel << last;
    }
  }
}

// What must not spoil the commands that follow.
struct Trouble {
  const char* name;
  std::vector<const char*> faults;
  std::function<void(Link& link, const TestFolder& folder)> cause;
};

void PrintTo(const Trouble& trouble, std::ostream* out) {
  *out << trouble.name;
}

class LinkAfterTrouble : public testing::TestWithParam<std::tuple<const char*, Trouble>> {};

TEST_P(LinkAfterTrouble, GivesNoCommandAnOldAnswer) {
  const auto& [channel, trouble] = GetParam();
  Bench bench(channel, 10);
  for (const char* fault : trouble.faults) bench.simulator.AddFault(fault);
  trouble.cause(bench.link, bench.folder);
  if (!bench.link.IsOpen()) bench.Open(channel);

  Reply reply;
  EXPECT_EQ(bench.link.Execute("#exec -o prj -f \\none -s h01", reply, 10s), LinkError::None);
  EXPECT_EQ(reply.text + reply.status, "h00000001\n!");
  EXPECT_EQ(bench.link.Execute("#sys -o get -p model", reply, 10s), LinkError::None);
  EXPECT_EQ(reply.text + reply.status, "h10008\n>");
}

const Trouble kTroubles[] = {
    {"AnswerAfterTheTimeOut",
     {"delay=600 sn"},
     [](Link& link, auto&) {
       Reply reply;
       EXPECT_NE(link.Execute("#sys -o get -p sn", reply, 200ms), LinkError::None);
     }},
    {"EachPingLate",  // so late that the first answer is not that of the last ping
     {"delay=1300@2 ping", "delay=1300@3 ping"},
     [](Link& link, const TestFolder& folder) {
       WriteFile(folder / "late.bin", "data");
       link.SendFile(folder / "late.bin", "\\");
     }},
    {"WaitEnded",
     {"delay=400 sn"},
     [](Link& link, auto&) {
       Reply reply;
       const auto start = Clock::now();
       EXPECT_NE(link.Execute("#sys -o get -p sn", reply, kNoTimeout, [] { return false; }),
                 LinkError::None);
       EXPECT_LT(Clock::now() - start, 300ms);
     }},
    {"NoAnswerEver",
     {"silent sn"},
     [](Link& link, auto&) {
       Reply reply;
       EXPECT_NE(link.Execute("#sys -o get -p sn", reply, 100ms), LinkError::None);
     }},
    {"AnswerNotRead",
     {"busy=3 sn"},
     [](Link& link, auto&) {
       Reply reply;
       link.SendCommand("#sys -o get -p sn");
       EXPECT_EQ(link.ReadReply(reply, 1s), LinkError::None);
       EXPECT_EQ(reply.status, '*');
     }},
    {"SlowAfterAnOldAnswer",  // which must not pass for that of the ping
     {"delay=400@2 ping"},
     [](Link& link, auto&) { link.SendCommand("#sys -o get -p sn"); }},
    {"ManyAnswersNotRead",
     {"delay=5 -p"},
     [](Link& link, auto&) {
       for (int i = 0; i < 20; ++i)
         link.SendCommand(i % 2 ? "#sys -o get -p sn" : "#sys -o get -p ip");
     }},
    {"AnswersNotReadAndThenACutOne",  // which makes one answer of two while a serial line settles
     {"part=1@6 #sys"},
     [](Link& link, auto&) {
       for (int i = 0; i < 2; ++i) link.SendCommand("#status -o ping");
     }},
    {"LeftDuringACommand",
     {"delay=700 sn"},
     [](Link& link, auto&) {
       link.SendCommand("#sys -o get -p sn");
       link.Close();
     }},
    {"LeftAtTheStartOfATransfer",
     {},
     [](Link& link, auto&) {
       link.SendCommand("#fs -o send -f \\a -p ymodem");
       link.Close();
     }},
    {"TransferStartedTooLate",
     {"delay=1200 ymodem"},
     [](Link& link, const TestFolder& folder) {
       WriteFile(folder / "slow.bin", "data");
       EXPECT_NE(link.SendFile(folder / "slow.bin", "\\"), LinkError::None);
     }},
};

INSTANTIATE_TEST_SUITE_P(, LinkAfterTrouble,
                         testing::Combine(testing::Values("LAN", "COM"),
                                          testing::ValuesIn(kTroubles)),
                         [](const auto& test) {
                           return std::string(std::get<0>(test.param)) +
                                  std::get<1>(test.param).name;
                         });

TEST(Link, GivesNoCommandTheAnswersToAnEarlierProgram) {
  for (const char* fault : {"split", "delay=400"}) {
    Bench bench("COM", 10);
    bench.simulator.AddFault(fault);
    bench.link.Close();
    // Lines of a broken transfer, taken for commands.
    OpenSerial(bench.simulator.SerialSettings(), "")
        .connection->Commands()
        .Write(AsBytes("lines\nthat\nnobody\never\nasked\nfor\n"));
    bench.Open("COM");
    Reply reply;
    EXPECT_EQ(bench.link.Execute("#sys -o get -p model", reply, 10s), LinkError::None) << fault;
    EXPECT_EQ(reply.text + reply.status, "h10008\n>") << fault;
  }
}

TEST(Link, NoticesAClosedConnection) {
  Bench bench;
  bench.simulator.AddFault("drop ping");
  Reply reply;
  EXPECT_EQ(bench.link.Execute("#status -o ping", reply, kNoTimeout), LinkError::CommandExecution);
  // From then on nothing is waited for.
  const auto start = Clock::now();
  for (int i = 0; i < 3; ++i) {
    EXPECT_EQ(bench.link.Execute("#status -o ping", reply, kNoTimeout),
              LinkError::CommandExecution);
    EXPECT_EQ(bench.link.ReadReply(reply, kNoTimeout), LinkError::CommandReception);
  }
  EXPECT_LT(Clock::now() - start, 1s);
}

TEST(Link, TransfersFilesOverBadLines) {
  struct Case {
    const char* fault;
    LinkError sent, received;
  };
  // Frame 1 is the header, 2 to 4 are data, 5 ends the transfer.
  constexpr LinkError kNone = LinkError::None;
  constexpr Case kCases[] = {
      {"lose=1 ymodem", kNone, kNone},
      {"lose=3 ymodem", kNone, kNone},
      {"damage=3 ymodem", kNone, kNone},
      {"repeat=3 ymodem", kNone, kNone},
      {"late=3 ymodem", kNone, kNone},
      {"nak=3 ymodem", kNone, kNone},
      {"lose-answer=3 ymodem", kNone, kNone},
      {"lose-answer=5 ymodem", kNone, kNone},
      {"repeat=5 ymodem", kNone, kNone},
      {"nak=5 ymodem", kNone, kNone},
      {"stranger=3 ymodem", kNone, kNone},
      {"fail ymodem", LinkError::FileTransmission, LinkError::FileReading},
      {"busy=1 ymodem", LinkError::FileTransmission, LinkError::FileReception},
      {"drop ymodem", LinkError::FileTransmission, LinkError::FileReception},
      {"silent ymodem", LinkError::FileTransmission, LinkError::FileReception},
      {"fail ping", LinkError::FileTransmission, LinkError::FileTransmission},
  };
  const std::string data = TestText(2500);
  const auto run = [&](const char* channel, const Case& c) {
    const std::string name = std::string(channel) + " " + c.fault;
    Bench bench(channel, 10);
    bench.simulator.AddFault(c.fault);
    const auto& folder = bench.folder;
    const bool begun = c.sent == kNone || std::string_view(c.fault).ends_with("ping");

    WriteFile(folder / "a.bin", data);
    WriteFile(folder / "card/a.bin", "old");
    EXPECT_EQ(bench.link.SendFile(folder / "a.bin", "\\"), c.sent) << name;
    // What may be a part of the file doesn't stay on the card.
    const auto sent = c.sent == kNone ? std::optional(data) : std::nullopt;
    EXPECT_TRUE(ReadFile(folder / "card/a.bin") == (begun ? sent : "old")) << name;

    WriteFile(folder / "card/b.bin", data);
    WriteFile(folder / "b.bin", "old");
    Link& link = bench.link;  // opened anew: it may have lost its connection
    bench.Open(channel);
    EXPECT_EQ(link.ReceiveFile("\\b.bin", folder.Path()), c.received) << name;
    EXPECT_TRUE(ReadFile(folder / "b.bin") == (begun ? data : "old")) << name;
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder.Path()), {}), 3) << name;
    if (c.received != kNone) return;
    Reply reply;  // nothing of the transfer gets into it
    EXPECT_EQ(link.Execute("#sys -o get -p model", reply, 5000ms), kNone) << name;
    EXPECT_EQ(reply.text, "h10008\n") << name;
  };
  std::vector<std::future<void>> runs;
  for (const Case& c : kCases) {
    for (const char* channel : {"LAN", "COM"}) {
      // Over a serial line, a programmer that refuses every ping gets no other command.
      if (channel == std::string("COM") && std::string_view(c.fault).ends_with("ping")) continue;
      runs.push_back(std::async(std::launch::async, run, channel, std::cref(c)));
    }
  }
  for (auto& future : runs) future.get();
}

std::string TestImage(std::size_t size) {
  ContainerHead head;
  head.magic = ".QZI";
  head.length = static_cast<std::uint32_t>(size);
  head.md5 = Md5::Of(TestData(size));
  const auto bytes = head.ToBytes();
  return std::string(bytes.begin(), bytes.end()) + std::string(480, '\0') + TestText(size);
}

TEST(Link, LeavesNoPartOfAFileOnTheCard) {
  for (const char* channel : {"LAN", "COM"}) {
    for (const bool endsAll : {true, false}) {
      Bench bench(channel, 10);
      const std::string image = TestImage(4 << 20);
      WriteFile(bench.folder / "a.qzi", image);
      const std::filesystem::path there = bench.folder / "card/a.qzi";

      // The user ends the transfer, and perhaps also the wait for what follows it.
      TransferOptions options;
      bool begun = false, ended = false;
      options.progress = [&](std::uint64_t total, std::uint64_t done) {
        begun = done > total / 4;
        return true;
      };
      options.wait = [&] {
        const bool goesOn = !begun || (ended && !endsAll);
        ended = begun;
        return goesOn;
      };
      EXPECT_EQ(bench.link.SendFile(bench.folder / "a.qzi", "\\", options),
                LinkError::FileTransmission);
      EXPECT_TRUE(endsAll || !std::filesystem::exists(there)) << channel;
      // Later, another program may have sent the whole file.
      WriteFile(there, image);
      Reply reply;
      EXPECT_EQ(bench.link.Execute("#status -o ping", reply, 5s), LinkError::None);
      EXPECT_TRUE(ReadFile(there) == image) << channel;

      WriteFile(there, image.substr(0, image.size() / 2));
      EXPECT_EQ(bench.link.SendFile(bench.folder / "a.qzi", "\\"), LinkError::None);
      EXPECT_TRUE(ReadFile(there) == image) << channel;
    }
  }
}

// What must hold whatever happens: no answer belongs to another command, each file that is reported
// as sent is whole, and nothing hangs.
void TakeRandomSteps(const std::string& channel, unsigned seed) {
  constexpr const char* kFaults[] = {
      "delay=100", "delay=400 #s",  "delay=700@2",     "silent@1",
      "part=3@1",  "split",         "busy=2",          "busy=1@2 #st",
      "drop@2",    "lose=3 ymodem", "damage=4 ymodem", "late=3 ymodem",
      "nak=2",     "part=1@3 #sys", "silent@2 #sys",   "lose=5@1 ymodem"};
  constexpr std::pair<const char*, const char*> kCommands[] = {
      {"#sys -o get -p model", "h10008\n>"},
      {"#sys -o get -p sn", nullptr},
      {"#sys -o get -p user", "none\n>"},
      {"#status -o ping", "OK\n>"},
      {"#fs -o del -f \\none", "!"}};
  std::mt19937 random(seed);
  const auto pick = [&](std::size_t count) { return random() % count; };
  Bench bench(channel, 10);
  const auto file = bench.folder / "a.qzi";
  WriteFile(file, TestImage(5000));
  std::filesystem::path card = bench.folder / "card";
  std::string number = "00012345";
  const auto exchange = [&] {
    number = std::to_string(pick(2));
    card = bench.folder / ("card" + number);
    bench.simulator.Exchange(card, number);
  };
  for (int step = 0; step < 20; ++step) {
    if (pick(2) == 0) bench.simulator.ClearFaults();
    if (pick(2) == 0) bench.simulator.AddFault(kFaults[pick(std::size(kFaults))]);
    const auto start = Clock::now();
    const auto end = pick(4) == 0 ? start + Milliseconds(pick(300)) : Clock::time_point::max();
    const WaitCallback wait = [end] { return Clock::now() < end; };
    std::string what = channel + " " + std::to_string(seed) + "/" + std::to_string(step);
    switch (pick(12)) {
      case 0:
        bench.Open(channel);
        break;
      case 1:
        exchange();
        break;
      case 2:
        bench.link.SendCommand(kCommands[pick(std::size(kCommands))].first, wait);
        break;
      case 3:
        WriteFile(file, TestImage(1 + pick(6000)));
        [[fallthrough]];
      case 4:
      case 5:
      case 6: {
        TransferOptions options;
        options.wait = wait;
        options.force = pick(4) == 0;
        options.progress = [&](auto, auto) {
          // Nobody is that quick with a serial cable: the rest of the block would become commands.
          if (channel == "LAN" && pick(30) == 0) exchange();
          return pick(20) != 0;
        };
        if (bench.link.SendFile(file, "\\", options) == LinkError::None) {
          EXPECT_TRUE(ReadFile(card / "a.qzi") == ReadFile(file)) << what;
        }
        break;
      }
      default: {
        const auto& [command, answer] = kCommands[pick(std::size(kCommands))];
        Reply reply;
        if (bench.link.Execute(command, reply, 300ms, wait) == LinkError::None) {
          EXPECT_EQ(reply.text + reply.status, answer ? answer : number + "\n>")
              << what << " " << command;
        }
      }
    }
    EXPECT_LT(Clock::now() - start, 20s) << what;
  }
}

TEST(Link, HoldsThroughRandomTroubles) {
  std::vector<std::future<void>> runs;
  for (unsigned seed = 1; seed <= 20; ++seed) {
    for (const char* channel : {"LAN", "COM"})
      runs.push_back(std::async(std::launch::async, TakeRandomSteps, channel, seed));
  }
  for (auto& run : runs) run.get();
}

TEST(Link, WaitsForAProgrammerThatIsBusyAfterATransfer) {
  for (const char* channel : {"LAN", "COM"}) {
    Bench bench(channel);
    bench.simulator.AddFault("busy=1 #st");
    WriteFile(bench.folder / "a.bin", TestText(3000));
    EXPECT_EQ(bench.link.SendFile(bench.folder / "a.bin", "\\"), LinkError::None) << channel;
    EXPECT_EQ(ReadFile(bench.folder / "card/a.bin"), TestText(3000)) << channel;
  }
}

TEST(Link, SettlesWithProgrammersThatAnswerOtherwise) {
  for (const char* fault : {"fail user", "fail ping", "fail #s", "delay=200 #"}) {
    Bench bench("COM", 10);
    bench.simulator.AddFault(fault);
    Reply reply;
    EXPECT_EQ(bench.link.Execute("#time -o set -p time -d 09:05:03", reply, 1s), LinkError::None)
        << fault;
    EXPECT_EQ(reply.status, '>') << fault;
  }
}

// Something else at a serial port, which sends the same until a transfer is cancelled.
class Talker final : public Connection, public ByteChannel {
 public:
  explicit Talker(std::string_view text) : text_(text) {}
  ByteChannel& Commands() override { return *this; }
  ByteChannel& Transfers() override { return *this; }
  bool HasDatagrams() const override { return false; }
  void SetWait(const WaitCallback&) override {}
  bool WaitEnded() const override { return false; }
  bool Write(Bytes bytes) override {
    talks_ = bytes.size() > 1;
    return true;
  }
  bool Read(std::span<std::uint8_t> bytes, Milliseconds) override {
    for (auto& byte : bytes) byte = static_cast<std::uint8_t>(text_[next_++ % text_.size()]);
    return talks_;
  }
  void DiscardInput() override {}

 private:
  const std::string_view text_;
  std::size_t next_ = 0;
  bool talks_ = true;
};

TEST(Link, GivesUpOnALineThatNeverRests) {
  for (const char* text : {"x", "*\n", "OK>\n"}) {
    Talker talker(text);
    int unread = 0;
    EXPECT_FALSE(SerialSettler(talker, unread, {10ms, 1ms}).Settle(0ms)) << text;
  }
}

TEST(Link, TellsAtOnceThatTheAdapterWasPulled) {
  TestFolder folder;
  auto simulator = std::make_unique<ProgrammerSimulator>(SimulatorOptions{.card = folder / "card"});
  Link link;
  Reply reply;
  EXPECT_EQ(link.Open("COM", simulator->SerialSettings()), LinkError::None);
  EXPECT_EQ(link.Execute("#status -o ping", reply, 30s), LinkError::None);
  simulator.reset();
  const auto start = Clock::now();
  for (int i = 0; i < 3; ++i)
    EXPECT_EQ(link.Execute("#status -o ping", reply, 30s), LinkError::CommandExecution);
  EXPECT_LT(Clock::now() - start, 1s);
}

TEST(Link, WaitsForASilentProgrammerAsLongAsAskedFor) {
  Bench bench("COM", 10);
  bench.simulator.AddFault("silent #");
  Reply reply;
  const auto start = Clock::now();
  EXPECT_EQ(bench.link.Execute("#status -o ping", reply, 3s), LinkError::CommandExecution);
  EXPECT_GT(Clock::now() - start, 2900ms);
  EXPECT_LT(Clock::now() - start, 3700ms);
}

TEST(Link, SkipsAFileThatTheOtherSideHas) {
  Bench bench;
  const std::string image = TestImage(100);
  WriteFile(bench.folder / "a.qzi", image);

  const std::string query = "#fs -o get -p info -f \\images\\a.qzi -r md5";
  const std::string send = "#fs -o send -f \\images\\a.qzi -p ymodem";
  const std::string receive = "#fs -o receive -f \\images\\a.qzi -p ymodem";
  const std::string ping = "#status -o ping";
  const std::string calculate = "#fs -o get -p calc -f \\images\\a.qzi -r md5";
  const auto file = bench.folder / "a.qzi", there = bench.folder / "card/images/a.qzi";
  const auto commandsOf = [&](const auto& transfer) {
    bench.simulator.ClearCommands();
    EXPECT_EQ(transfer(), LinkError::None);
    EXPECT_EQ(ReadFile(there), ReadFile(file));
    return bench.simulator.Commands();
  };
  const std::string number = "#sys -o get -p sn";
  const auto sent = [&] { return bench.link.SendFile(file, "\\images"); };
  EXPECT_EQ(commandsOf(sent), (std::vector{query, number, send, ping, number}));
  EXPECT_EQ(commandsOf(sent), (std::vector{query, number}));
  const auto received = [&] {
    return bench.link.ReceiveFile("\\images\\a.qzi", bench.folder.Path());
  };
  EXPECT_EQ(commandsOf(received), std::vector{query});
  WriteFile(file, image.substr(0, 600));
  EXPECT_EQ(commandsOf(received), (std::vector{query, receive, ping}));
  TransferOptions force;
  force.force = true;
  EXPECT_EQ(commandsOf([&] {
              return bench.link.ReceiveFile("\\images\\a.qzi", bench.folder.Path(), force);
            }),
            (std::vector{receive, ping}));

  // The head alone doesn't tell whether the rest is there, as another program sent it.
  const std::string next = TestImage(200);
  WriteFile(file, next);
  WriteFile(there, next);
  EXPECT_EQ(commandsOf(sent), (std::vector{query, number, calculate}));
  EXPECT_EQ(commandsOf(sent), (std::vector{query, number}));
  WriteFile(file, image);
  WriteFile(there, image.substr(0, 100));
  EXPECT_EQ(commandsOf(sent), (std::vector{query, number, calculate, number, send, ping, number}));
}

TEST(Link, ReceivesIntoTheFileOfThatNameWhateverItsCase) {
  Bench bench;
  WriteFile(bench.folder / "card/dump_flash.bin", "new");
  WriteFile(bench.folder / "dump_FLASH.bin", "old");
  EXPECT_EQ(bench.link.ReceiveFile("\\dump_flash.bin", bench.folder.Path()), LinkError::None);
  EXPECT_EQ(ReadFile(bench.folder / "dump_FLASH.bin"), "new");
  EXPECT_FALSE(std::filesystem::exists(bench.folder / "dump_flash.bin"));
}

TEST(Link, KnowsWholeFilesOfThisProgrammerAlone) {
  for (const char* channel : {"LAN", "COM"}) {
    Bench bench(channel, 10);
    const auto file = bench.folder / "a.qzi";
    const std::string image = TestImage(3 << 20);
    WriteFile(file, image);
    const auto isCompared = [&](const std::string& card) {
      Link next(LinkTimes().Shortened(10));  // as for each board
      const bool lan = channel == std::string("LAN");
      next.Open(channel, lan ? bench.simulator.LanSettings() : bench.simulator.SerialSettings());
      bench.simulator.ClearCommands();
      EXPECT_EQ(next.SendFile(file, "\\"), LinkError::None);
      EXPECT_TRUE(ReadFile(bench.folder / card / "a.qzi") == image);
      return std::ranges::any_of(bench.simulator.Commands(), [](const std::string& command) {
        return command.find("calc") != command.npos;
      });
    };
    bench.link.Close();
    isCompared("card");
    EXPECT_FALSE(isCompared("card"));

    // Its transfer breaks off as the spare takes its place, which has the whole file.
    std::filesystem::create_directories(bench.folder / "spare");
    WriteFile(bench.folder / "spare/a.qzi", image);
    bench.Open(channel);
    TransferOptions options;
    options.force = true;
    bool exchanged = false;
    options.progress = [&](std::uint64_t total, std::uint64_t done) {
      if (done > total / 2 && !std::exchange(exchanged, true))
        bench.simulator.Exchange(bench.folder / "spare", "2");
      return true;
    };
    EXPECT_NE(bench.link.SendFile(file, "\\", options), LinkError::None);
    bench.link.Close();
    EXPECT_TRUE(ReadFile(bench.folder / "spare/a.qzi") == image);
    EXPECT_TRUE(isCompared("spare"));
    EXPECT_FALSE(isCompared("spare"));
    bench.simulator.Exchange(bench.folder / "card", "00012345");
    EXPECT_LT(std::filesystem::file_size(bench.folder / "card/a.qzi"), image.size());
    EXPECT_TRUE(isCompared("card"));

    // One that doesn't tell its number may be any.
    bench.simulator.AddFault("fail sn");
    EXPECT_TRUE(isCompared("card"));
    EXPECT_TRUE(isCompared("card"));
  }
}

TEST(Link, ForgetsAWholeFileWhenAnyLinkSendsIt) {
  const std::string lan = "LAN forgets", com = "COM forgets", path = "\\a.qzi";
  const Md5Digest md5{1};
  const auto known = [&] { return FindWholeFile(lan, path).serialNumber == "7"; };
  // The same programmer, by its other cable, also when it didn't tell its number.
  for (const char* number : {"7", ""}) {
    RememberWholeFile(lan, path, {"7", md5, FindWholeFile(lan, path).transfers});
    EXPECT_TRUE(known());
    BeginTransfer(com, path, "8");
    EXPECT_TRUE(known());
    BeginTransfer(com, "\\A.QZI", number);
    EXPECT_FALSE(known());
  }

  // A comparison that was under way tells of the file before.
  const WholeFile before = FindWholeFile(lan, path);
  BeginTransfer(lan, path, "7");
  RememberWholeFile(lan, path, {"7", md5, before.transfers});
  EXPECT_FALSE(known());
}

TEST(Link, RefusesNamesThatDoNotFitACommandOrTheFolder) {
  Bench bench;
  const auto try_ = [&](const std::string& name) {
    WriteFile(bench.folder / name, "data");
    return bench.link.SendFile(bench.folder / name, "\\");
  };
  EXPECT_EQ(try_("a b"), LinkError::InvalidFileName);
  EXPECT_EQ(try_("a\n#sys -o rst"), LinkError::InvalidFileName);
  EXPECT_EQ(try_(std::string(45, 'n')), LinkError::InvalidFileName);
  for (const char* name : {"a!", "a>", "a*"}) EXPECT_EQ(try_(name), LinkError::InvalidFileName);
  EXPECT_EQ(try_(std::string(44, 'n')), LinkError::None);
  EXPECT_EQ(bench.link.SendFile(bench.folder / "none", "\\"), LinkError::FileNotOpened);
  EXPECT_EQ(bench.link.SendFile(bench.folder.Path(), "\\"), LinkError::FileNotOpened);

  for (const char* name : {"", "\\", "\\a\\..", "\\a\\."}) {
    EXPECT_EQ(bench.link.ReceiveFile(name, bench.folder.Path()), LinkError::FileNotOpened) << name;
  }
  std::filesystem::create_directories(bench.folder / "in");
  WriteFile(bench.folder / "card" / std::string(45, 'n'), "data");
  EXPECT_EQ(bench.link.ReceiveFile("\\" + std::string(45, 'n'), bench.folder / "in"),
            LinkError::None);
  EXPECT_EQ(bench.link.ReceiveFile("\\" + std::string(46, 'n'), bench.folder / "in"),
            LinkError::InvalidFileName);
  EXPECT_EQ(bench.link.ReceiveFile("\\../../a", bench.folder / "in"), LinkError::FileReading);
}

TEST(Link, KeepsItsLineFromProgramsStartedMeanwhile) {
  for (const char* channel : {"LAN", "COM"}) {
    Bench bench(channel);
    for (const auto& file : std::filesystem::directory_iterator("/proc/self/fd")) {
      std::error_code gone;
      const std::string target = std::filesystem::read_symlink(file.path(), gone);
      const int number = std::stoi(file.path().filename());
      if (number < 3 || (!target.starts_with("socket") && !target.starts_with("/dev/pt"))) continue;
      EXPECT_EQ(fcntl(number, F_GETFD), FD_CLOEXEC) << channel << " " << target;
    }
  }
}

TEST(Link, TakesSettingsAsTheyAreWritten) {
  struct Case {
    const char *channel, *settings;
    LinkError error;
  };
  constexpr Case kCases[] = {
      {"USBX", "COM3", LinkError::InvalidChannel},
      {"com", "COM3", LinkError::InvalidBaudRate},
      {"COM", "COM3,9601", LinkError::InvalidBaudRate},
      {"COM", ",9600", LinkError::InvalidPort},
      {"COM", "", LinkError::InvalidPort},
      {"COM", "/nowhere,9600", LinkError::PortNotOpened},
      {"USB", "/nowhere", LinkError::PortNotOpened},
      {"LAN", "192.168.1:2101", LinkError::InvalidAddress},
      {"LAN", "127.0.0.1:99999", LinkError::InvalidAddress},
      {"lan", "127.0.0.1", LinkError::NotReachable},
      {"LAN", "a.b.c.d:2101", LinkError::NotReachable},
  };
  for (const Case& c : kCases) {
    Link link;
    EXPECT_EQ(link.Open(c.channel, c.settings), c.error) << c.channel << " " << c.settings;
    EXPECT_FALSE(link.IsOpen());
  }
  Bench bench;
  const std::string settings = bench.simulator.LanSettings();
  EXPECT_EQ(bench.link.Open("LAN", "127.000.0.001" + settings.substr(settings.find(':'))),
            LinkError::None);
  EXPECT_EQ(SerialDevice("COM3"), "/dev/ttyS2");
  EXPECT_EQ(SerialDevice("com12"), "/dev/ttyS11");
  EXPECT_EQ(SerialDevice("ttyUSB0"), "/dev/ttyUSB0");
  EXPECT_EQ(SerialDevice("/dev/pts/7"), "/dev/pts/7");
}

}  // namespace
}  // namespace qz
