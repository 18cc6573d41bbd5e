/*
 * Drives simulators through Link and compares their answers, the recorded commands and the files
 * on their cards. Each simulator gets a card folder numbered in the order of starting, through
 * which the tests reach files behind the link's back. The rows of a table run in order on one
 * connection and build on the state that earlier ones left. The last test works on TestBoard
 * directly, without a simulator or a link.
 */
#include "tests/programmer/simulator.h"

#include <gmock/gmock.h>
#include <stdlib.h>

#include <list>

#include "cipher/cipher_file.h"
#include "comm/core/link.h"
#include "common/container_head.h"
#include "common/files.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {
namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::MatchesRegex;

constexpr Milliseconds kTimeout{5000};

class SimulatorTest : public testing::Test {
 protected:
  ProgrammerSimulator& Start(std::uint32_t model = 0x10008, bool module = false) {
    const fs::path card = folder_ / std::to_string(simulators_.size());
    return simulators_.emplace_back(
        SimulatorOptions{.card = card, .model = model, .module = module});
  }

  // The answer as one text, such as "h10008\n>".
  static std::string Ask(Link& link, std::string_view command) {
    Reply reply;
    if (link.Execute(command, reply, kTimeout) != LinkError::None) return "no answer";
    return reply.text + reply.status;
  }

  // Declared before the simulators so that it is destroyed after them, when their threads no
  // longer use the folder.
  TestFolder temporary_;
  const fs::path& folder_ = temporary_.Path();
  std::list<ProgrammerSimulator> simulators_;
};

TEST_F(SimulatorTest, AnswersTheCommands) {
  ProgrammerSimulator& simulator = Start(0x10004);
  Link link;
  ASSERT_EQ(link.Open("LAN", simulator.LanSettings()), LinkError::None);
  const fs::path card = folder_ / "0";
  // These are 18 bytes: the dump below fills one line with 16 and puts 01 7A on a second, though
  // it asks for 288.
  ASSERT_TRUE(WriteFile(card / "images" / "A.bin", "0123456789abcdef\x01z"));
  ASSERT_TRUE(WriteFile(card / "projects" / "p.qzp", "#load"));
  ASSERT_TRUE(WriteFile(card / "drivers" / "tgt_x.qzd", "...\nVersion=\"01.02.03.0A\"\n"));

  // Times depend on the run, so a pattern stands for them. Below, a dot also stands for characters
  // special to regular expressions, such as backslashes and brackets.
  const char* time = "[0-9/]+ [0-9:]+ ";
  // Writing 2 bytes at 510 just fits the 512 of a site; at 511 it doesn't. The read at 509 then
  // shows an untouched 0 before them. The last row asks for the error that the failed run above it
  // left.
  const struct {
    std::string command, answer;  // a regular expression
  } rows[] = {
      {"#status -o ping", "OK\n>"},
      {"#status  -o ping ", "OK\n>"},
      {"#status -o pong", "!"},
      {"#status -o ping -x 1", "!"},
      {"#sys -p model -o get", "h10004\n>"},
      {"#sys -o get -p ver -v drivers", "\"tgt_x\",\"[^\"]+\",\"01.02.03.0A\",\"[0-9/]+\"\n>"},
      {"#sys -o set -p lliop -s 7 --pars \"-f \\projects\\p.qzp --dmux 2\"", ">"},
      {"#sys -o get -p lliop -s 7", "\"-f .projects.p.qzp --dmux 2\"\n>"},
      {"#sys -o get -p lliop -s 64", "!"},
      {"#sys -o set -p clip -v 2200", ">"},
      {"#sys -o get -p clip", "2200\n>"},
      {"#fs -o dir -d \\images\\", std::string(time) + ".DIR. ..\n" + time + ".FILE. 18 A.bin\n>"},
      {"#fs -o dir -d \\none", "!"},
      {"#fs -o dir -d \\images\\..\\..", "!"},
      {"#fs -o mkdir -d \\new", ">"},
      {"#fs -o rmdir -d \\new", ">"},
      {"#fs -o rmdir -d \\images", "!"},
      {"#fs -o get -f \\IMAGES\\a.bin -p calc -r crc32", "h[0-9a-f]+\n>"},
      {"#fs -o dump -f \\images\\a.bin -a 0 -l 288",
       "00000000 30 31 32 33 34 35 36 37 38 39 61 62 63 64 65 66  0123456789abcdef \n"
       "00000010 01 7A  .z \n>"},
      {"#volatile -o write -s 2 -a 510 -l 2 -d [h01 hFF]", ">"},
      {"#volatile -o write -s 2 -a 511 -l 2 -d [h01 hFF]", "!"},
      {"#volatile -o read -s 2 -a 509 -l 3", "data .h00 h01 hFF.\n>"},
      {"#exec -o prj -f \\projects\\p.qzp -s h05 --dmux 1", ">"},
      {"#exec -o prj -f \\projects\\q.qzp -s h05", "h00000001\n!"},
      {"#status -o get -p err -l 3 -v 0", "h40000001 0 \"Project not found\"\n>"},
  };
  // Leaves out whatever Open may have sent, as the record is compared with the rows alone.
  simulator.ClearCommands();
  std::vector<std::string> commands;
  for (const auto& row : rows) {
    EXPECT_THAT(Ask(link, row.command), MatchesRegex(row.answer)) << row.command;
    commands.push_back(row.command);
  }
  EXPECT_EQ(simulator.Commands(), commands);
}

TEST_F(SimulatorTest, ProtectionAsksForThePassword) {
  Link link;
  ASSERT_EQ(link.Open("COM", Start().SerialSettings()), LinkError::None);
  // While protected, even the right password doesn't lift the protection for an operator: the user
  // has to become admin first, and a wrong password doesn't achieve that.
  const std::string_view rows[][2] = {
      {"#sys -o get -p user", "none\n>"},
      {"#sys -o set -p protection --password a --enable yes", ">"},
      {"#sys -o get -p protection", "level 02\n>"},
      {"#sys -o get -p user", "operator\n>"},
      {"#sys -o set -p protection --password a --enable no", "!"},
      {"#sys -o set -p user --name admin --password b", "!"},
      {"#sys -o set -p user --name admin --password a", ">"},
      {"#sys -o get -p user", "admin\n>"},
      {"#sys -o set -p protection --password a --enable no", ">"},
      {"#sys -o get -p user", "none\n>"},
  };
  for (const auto& row : rows) EXPECT_EQ(Ask(link, row[0]), row[1]) << row[0];
}

TEST_F(SimulatorTest, TransfersFilesOverBothLinksSideBySide) {
  std::string contents(100001, '\0');
  // i * 7 alone would repeat every 256 bytes; i / 256 shifts each stretch by one, so byte 0 is 0
  // and byte 256 is 1, and lost or swapped blocks show. The length of 100001 is no multiple of a
  // YMODEM block, so the last one is partly filled.
  for (std::size_t i = 0; i < contents.size(); ++i)
    contents[i] = static_cast<char>(i * 7 + i / 256);
  const fs::path file = folder_ / "a.bin";
  ASSERT_TRUE(WriteFile(file, contents));
  fs::create_directory(folder_ / "back");

  Link lan, serial;
  ASSERT_EQ(lan.Open("LAN", Start().LanSettings()), LinkError::None);
  ASSERT_EQ(serial.Open("COM", Start().SerialSettings()), LinkError::None);
  for (Link* link : {&lan, &serial}) {
    ASSERT_EQ(link->SendFile(file, "\\images\\"), LinkError::None);
    // Otherwise the second round could pass with the file that the first one received.
    fs::remove(folder_ / "back" / "a.bin");
    ASSERT_EQ(link->ReceiveFile("\\images\\a.bin", folder_ / "back"), LinkError::None);
    EXPECT_EQ(ReadFile(folder_ / "back" / "a.bin"), contents);
  }
  EXPECT_EQ(ReadFile(folder_ / "0" / "images" / "a.bin"), contents);
  EXPECT_EQ(ReadFile(folder_ / "1" / "images" / "a.bin"), contents);

  // The key has to come from the password that SimulatorOptions has by default, for the simulator
  // deciphers the file on its card with its own.
  ASSERT_TRUE(EncipherFile(file, folder_ / "a.bin.qzef", DeriveCipherKey("lemon")).ok);
  ASSERT_EQ(lan.SendFile(folder_ / "a.bin.qzef", "\\"), LinkError::None);
  EXPECT_EQ(Ask(lan, "#fs -o dec --if \\a.bin.qzef --of \\a.bin"), ">");
  EXPECT_EQ(ReadFile(folder_ / "0" / "a.bin"), contents);
}

TEST_F(SimulatorTest, FaultsHitTheCommandsTheyName) {
  ProgrammerSimulator& simulator = Start();
  Link link;
  ASSERT_EQ(link.Open("LAN", simulator.LanSettings()), LinkError::None);
  ASSERT_TRUE(WriteFile(folder_ / "0" / "projects" / "p", ""));
  // Hits the second ping only; the first and third get through.
  simulator.AddFault("fail@2 ping");
  // Gives site 3 this error in the first run alone: site 2 has none, and the second run succeeds.
  simulator.AddFault("error=3@1 h40000012 17 \"No answer\"");
  EXPECT_EQ(Ask(link, "#status -o ping"), "OK\n>");
  EXPECT_EQ(Ask(link, "#status -o ping"), "!");
  EXPECT_EQ(Ask(link, "#status -o ping"), "OK\n>");
  EXPECT_EQ(Ask(link, "#exec -o prj -f projects\\p -s h0F"), "h20000000\n!");
  EXPECT_EQ(Ask(link, "#status -o get -p err -l 3 -v 3"), "h40000012 17 \"No answer\"\n>");
  EXPECT_EQ(Ask(link, "#status -o get -p err -l 3 -v 2"), ">");
  EXPECT_EQ(Ask(link, "#exec -o prj -f projects\\p -s h0F"), ">");

  simulator.AddFault("drop ping");
  EXPECT_EQ(Ask(link, "#status -o ping"), "no answer");
  simulator.ClearFaults();
  // The drop closed the TCP connection, so clearing the faults isn't enough and the link has to
  // open anew.
  link.Close();
  ASSERT_EQ(link.Open("LAN", simulator.LanSettings()), LinkError::None);
  EXPECT_EQ(Ask(link, "#status -o ping"), "OK\n>");
  EXPECT_EQ(Ask(link, "#sys -o rst"), ">");
  EXPECT_EQ(Ask(link, "#status -o ping"), "no answer");

  // In turn: no name, an unknown name, a number where none belongs, a missing number, and a count
  // below 1.
  for (const char* fault : {"", "burn", "fail=1", "delay", "fail@0 x"})
    EXPECT_THROW(simulator.AddFault(fault), std::invalid_argument) << fault;
}

TEST(TestBoardTest, JoinsTheLinesOfASite) {
  std::vector<Fault> cuts = {ParseFault("cut=1:L07")};
  const ActiveFaults healthy, cut(cuts, "");
  TestBoard board(0x10004, false);
  // L04 of the first site (PDC40) drives L03 (PDC17) and L07 (PDC18).
  board.Write("h80000018", 0x100);
  board.Write("h80000010", 0x100);
  // 0x60000 is bits 17 and 18, for PDC17 and PDC18. Cutting L07 takes away bit 18 and leaves
  // 0x20000.
  EXPECT_EQ(board.Read("h80000008", healthy), 0x60000u);
  EXPECT_EQ(board.Read("h80000008", cut), 0x20000u);
  // A pull-up on L02 (PDC1) raises L06 (PDC16), until the relay of the site closes.
  board.Write("h80000018", 0);
  board.Write("PDCU_PU", 2);
  board.Write("h90000013", 0xFF);
  // Bit 1 is the pulled line, PDC1, and bit 16 is PDC16 joined to it: 0x2 + 0x10000.
  EXPECT_EQ(board.Read("h80000008", healthy), 0x10002u);
  // 0xFE clears bit 0, which closes the relay of the first site.
  board.Write("h90000013", 0xFE);
  EXPECT_EQ(board.Read("h80000008", healthy), 0u);
  EXPECT_FALSE(board.Write("NO_NAME", 1));
}

}  // namespace
}  // namespace qz
