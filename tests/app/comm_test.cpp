#include "app/core/programmer/comm.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <ctime>

#include "app/core/log/log.h"
#include "app/core/programmer/test_registers.h"
#include "comm/core/link.h"
#include "common/container_head.h"
#include "common/files.h"
#include "tests/app/scripted_link.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::ElementsAre;

class CommTest : public testing::Test {
 protected:
  CommTest() {
    log_.SetWindow([this](LogColour, const std::string& line) {
      const auto time = line.find(';');
      shown_.push_back(time == line.npos ? line : line.substr(time + 1));
    });
    EXPECT_TRUE(comm_.Open("COM", "COM3,115200"));
    shown_.clear();
  }

  Settings settings_;
  Log log_{settings_};
  ScriptedProgrammer programmer_{.doesTheRest = false};
  std::vector<std::string> shown_;
  Comm comm_{[this] { return std::make_unique<ScriptedLink>(programmer_); }, log_, {}};
};

TEST_F(CommTest, AnAnswerCountsOnlyWhenTheCommandIsDone) {
  programmer_.replies = {{"good", {"caf\xE9\n", '>'}}, {"bad", {"text", '!'}}};
  std::string reply = "before";
  EXPECT_FALSE(comm_.Execute("bad", &reply));
  EXPECT_FALSE(comm_.Execute("silent", &reply));
  EXPECT_FALSE(comm_.Execute("good\nbad", &reply));
  EXPECT_EQ(reply, "before");
  EXPECT_TRUE(comm_.Execute("good", &reply));
  EXPECT_EQ(reply, "caf\u00E9\n");
  EXPECT_THAT(programmer_.commands, ElementsAre("bad", "silent", "good"));
  EXPECT_THAT(shown_,
              ElementsAre("SendCommand(bad)", "text!", "SendCommand(silent)", "ERR!",
                          "SendCommand(good\nbad)", "ERR!", "SendCommand(good)", "caf\u00E9\n>"));

  EXPECT_TRUE(comm_.SendCommand("good"));
  EXPECT_TRUE(comm_.ReadReply("good", reply));
  EXPECT_EQ(reply, "caf\u00E9\r\n>");
  EXPECT_LT(programmer_.lastTimeout, kNoTimeout);
  // These may take as long as they like.
  for (const char* command : {"#exec -o prj -f a.qzp -s h01", "#fs -o get -f a -p calc -r md5",
                              "#fs -o dec --if a.qzef --of a"}) {
    comm_.ReadReply(command, reply);
    EXPECT_EQ(programmer_.lastTimeout, kNoTimeout) << command;
  }
}

TEST_F(CommTest, ReadsNumbers) {
  programmer_.replies = {{"hex", {"h80000020\n", '>'}},
                         {"decimal", {"12\n", '>'}},
                         {"empty", {"", '>'}},
                         {"prefix", {"h\n", '>'}},
                         {"failed", {"12\n", '!'}}};
  EXPECT_EQ(comm_.QueryNumber("hex"), 0x80000020u);
  EXPECT_EQ(comm_.QueryNumber("decimal"), 12u);
  for (const char* command : {"empty", "prefix", "failed", "silent"}) {
    EXPECT_EQ(comm_.QueryNumber(command), std::nullopt) << command;
  }
}

TEST_F(CommTest, EachInstrumentHasItsLink) {
  EXPECT_FALSE(comm_.SelectInstrument(32));
  EXPECT_FALSE(comm_.SelectInstrument(-1));
  EXPECT_TRUE(comm_.SelectInstrument(31));
  EXPECT_TRUE(comm_.Close());  // was never open
  EXPECT_FALSE(comm_.Execute("good"));
  programmer_.connects = false;
  EXPECT_FALSE(comm_.Open("COM", "COM4,115200"));
  programmer_.replies = {{"good", {"", '>'}}};
  comm_.SelectInstrument(0);
  EXPECT_TRUE(comm_.Execute("good"));
  EXPECT_TRUE(comm_.Close());
}

TEST_F(CommTest, RefusesPathsThatACommandCannotHold) {
  EXPECT_FALSE(comm_.FsDelete(false, "\\a b"));
  EXPECT_FALSE(comm_.FsMakeDir("\\a\tb"));
  EXPECT_FALSE(comm_.FsReadDir(""));
  EXPECT_THAT(programmer_.commands, ElementsAre());
}

TEST_F(CommTest, ShowsTheProgressOfATransfer) {
  std::vector<int> percents;
  EXPECT_TRUE(comm_.SendFile("a.qzi", "\\images\\", [&](int p) { percents.push_back(p); }));
  EXPECT_THAT(percents, ElementsAre(0, 50, 100));
  EXPECT_FALSE(comm_.ReceiveFile("\\images\\a.qzi", "."));
}

TEST_F(CommTest, WritesTestRegistersWhole) {
  programmer_.replies = {{"#test -o get -a h80000014", {"h100\n", '>'}},
                         {"#test -o get -a h80000008", {"", '!'}},
                         {"#test -o get -a h80000020", {"4\n", '>'}},
                         {"#test -o set -a h80000004 -v h8", {"", '>'}},
                         {"#test -o set -a h80000018 -v h2", {"", '>'}},
                         {"#test -o set -a h80000024 -v hff00", {"", '>'}}};
  TestRegisters registers(comm_);
  EXPECT_EQ(registers.ReadPinBit(40), true);
  EXPECT_EQ(registers.ReadPinBit(41), false);
  EXPECT_EQ(registers.ReadPinBit(3), std::nullopt);
  EXPECT_EQ(registers.LastTestCommand(), "#test -o get -a h80000008");
  EXPECT_EQ(registers.ReadStatusBit(2), true);
  EXPECT_TRUE(registers.WritePinBitA(3, 1));
  EXPECT_TRUE(registers.WritePinBitB(33, 1));
  EXPECT_TRUE(registers.WriteField(8, 0xFF));
}

TEST(FileListing, ReadsBothLineForms) {
  std::tm local{};
  local.tm_year = 126;
  local.tm_mon = 11;
  local.tm_mday = 20;
  local.tm_hour = 10;
  local.tm_min = 15;
  local.tm_sec = 2;
  local.tm_isdst = -1;
  const std::time_t time = std::mktime(&local);
  EXPECT_THAT(ParseFileListing("2026/12/20 10:15:02 [DIR] ..\n"
                               "2026/12/20 10:15:02 [DIR] images\r\n\n"
                               "2026/12/20 10:15:02 [FILE] 5000000000 a b.qzi\n"
                               "2026/12/20 10:15:02 1234 c.qzi\n"
                               "2026/13/20 10:15:02 [FILE] 1 old\n"
                               "nonsense\n",
                               "\\x"),
              ElementsAre(MYFILE{"..", "\\x\\..", true, 0, time},
                          MYFILE{"images", "\\x\\images", true, 0, time},
                          MYFILE{"a b.qzi", "\\x\\a b.qzi", false, 5000000000, time},
                          MYFILE{"c.qzi", "\\x\\c.qzi", false, 1234, time},
                          MYFILE{"old", "\\x\\old", false, 1, 0}));
  EXPECT_EQ(ParseFileListing("2026/12/20 10:15:02 1 a", "\\")[0].path, "\\a");
}

TEST(DriverModule, FindsTheLineOfExactlyThisModule) {
  const std::string answer =
      "\"tgt_mlx8_lin\",\"(c) Maker, 2020\",\"09.00.00.00\",\"2026/12/20\"\n"
      "\"tgt_mlx8\",\"(c) Maker, 2020\",\"01.02.0A.04\",\"2026/12/20\"\n";
  EXPECT_EQ(ModuleLineVersion(FindModuleLine(answer, "tgt_mlx8.qzd")), 0x01020A04u);
  EXPECT_EQ(ModuleLineVersion(FindModuleLine(answer, "tgt_mlx.qzd")), 0u);
}

// A module with the members "readme" and "Version.TXT".
std::string Module(std::uint32_t count, std::uint32_t offset, const std::string& text) {
  std::string file(512 + 80, '\0');
  const std::span bytes(reinterpret_cast<std::uint8_t*>(file.data()), file.size());
  WriteLe32(bytes, 32, count);
  file.replace(512, 6, "readme");
  file.replace(552, 11, "Version.TXT");
  WriteLe32(bytes, 552 + 32, static_cast<std::uint32_t>(text.size()));
  WriteLe32(bytes, 552 + 36, offset);
  return file + text;
}

TEST(DriverModule, ReadsTheVersionInTheFile) {
  const TestFolder folder;
  std::filesystem::create_directories(folder / "drivers");
  const auto read = [&](const std::string& contents) {
    WriteFile(folder / "drivers/tgt_a.qzd", contents);
    return ReadModuleFileVersion(folder.Path(), "TGT_A.qzd");
  };
  const std::string text = "Name=a\r\nVersion=\"01.02.03.0f\"\r\n";
  EXPECT_EQ(read(Module(2, 592, text)), 0x0102030Fu);
  EXPECT_EQ(read(Module(1, 592, text)), 0u);
  EXPECT_EQ(read(Module(2, 592, "Version=")), 0u);
  EXPECT_EQ(read(Module(2, 0xFFFFFFF0, text)), 0u);
  EXPECT_EQ(read(Module(0xFFFFFFFF, 592, text).substr(0, 540)), 0u);
  EXPECT_EQ(read(""), 0u);
  EXPECT_EQ(ReadModuleFileVersion(folder.Path(), "tgt_b.qzd"), std::nullopt);
  EXPECT_EQ(ReadModuleFileVersion(folder.Path(), ""), std::nullopt);
}

TEST(Comm, WorksWithAProgrammer) {
  const TestFolder folder;
  SimulatorOptions options;
  options.card = folder / "card";
  ProgrammerSimulator simulator(options);
  Settings settings;
  settings.commPort = "LAN";
  settings.commSettings = simulator.LanSettings();
  Log log(settings);
  Comm comm([] { return std::make_unique<Link>(); }, log, [] { return true; });

  ASSERT_TRUE(comm.Open(settings));
  EXPECT_TRUE(comm.SetClock());
  EXPECT_EQ(comm.QueryNumber("#sys -o get -p model"), 0x10008u);
  WriteFile(folder / "a.bin", std::string(5000, 'x'));
  EXPECT_TRUE(comm.FsMakeDir("\\new"));
  EXPECT_TRUE(comm.SendFile(PathToUtf8(folder / "a.bin"), "\\new"));
  const auto files = comm.FsReadDir("\\new");
  ASSERT_TRUE(files);
  const auto file = std::ranges::find(*files, "a.bin", &MYFILE::name);
  ASSERT_NE(file, files->end());
  EXPECT_EQ(file->size, 5000);
  EXPECT_NEAR(static_cast<double>(file->time), static_cast<double>(std::time(nullptr)), 60);
  EXPECT_FALSE(comm.FsDelete(true, "\\new"));  // not empty
  EXPECT_TRUE(comm.FsDelete(false, file->path));
  EXPECT_TRUE(comm.FsDelete(true, "\\new"));
  EXPECT_FALSE(comm.FsReadDir("\\new"));

  // A name that looks like the end of an answer.
  WriteFile(folder / "card/images/OLD>", "");
  simulator.AddFault("bare dir");
  EXPECT_FALSE(comm.FsReadDir("\\images"));
  EXPECT_EQ(comm.ListingEnd(), "OLD>");
  EXPECT_TRUE(comm.Answered());
  EXPECT_TRUE(comm.Close());
}

TEST(Comm, GoesOnAfterAnEndedWait) {
  ProgrammerSimulator simulator({.card = {}});
  simulator.AddFault("silent #exec");
  Settings settings;
  Log log(settings);
  bool waitOn = true;
  Comm comm([] { return std::make_unique<Link>(); }, log, [&] { return waitOn; });
  ASSERT_TRUE(comm.Open("COM", simulator.SerialSettings()));
  ASSERT_TRUE(comm.SendCommand("#exec"));
  waitOn = false;
  std::string reply;
  EXPECT_FALSE(comm.ReadReply("#exec", reply));
  EXPECT_TRUE(comm.WaitEnded());
  waitOn = true;
  EXPECT_TRUE(comm.SendCommand("#status -o ping"));
  EXPECT_TRUE(comm.ReadReply("#status -o ping", reply));
}

}  // namespace
}  // namespace qz
