#include "comm/vxcomm/vxcomm.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include "common/files.h"
#include "common/text.h"
#include "tests/comm/memory_line.h"
#include "tests/programmer/simulator.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

SimulatorOptions Options(const TestFolder& folder) {
  SimulatorOptions options;
  options.card = folder / "card";
  return options;
}

std::string LastError() {
  char16_t text[200];
  EXPECT_EQ(VX_GetLastErrorMessageW(text, 200), 0);
  return ToUtf8(text);
}

TEST(Vxcomm, ServesAProgramInC) {
  TestFolder folder;
  ProgrammerSimulator simulator(Options(folder));
  const ByteVector data = TestData(10 << 20);
  WriteFile(folder / "big.bin", std::string(data.begin(), data.end()));
  std::filesystem::create_directories(folder / "back");
  for (const std::string& link :
       {"LAN " + simulator.LanSettings(), "COM " + simulator.SerialSettings()}) {
    const auto start = std::chrono::steady_clock::now();
    const std::string command = "'" VXCOMM_CLIENT "' " + link + " " + folder.Path().string();
    EXPECT_EQ(std::system(command.c_str()), 0) << link;
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - start;
    std::printf("%s: 20 MiB in %.1f s\n", link.c_str(), seconds.count());
  }
}

TEST(Vxcomm, RefusesWhatIsNoOpenHandle) {
  int something = 0;
  for (VX_HANDLE handle : {VX_HANDLE(nullptr), reinterpret_cast<VX_HANDLE>(&something)}) {
    EXPECT_EQ(VX_SendFrameA(handle, "#status -o ping"), 1);
    EXPECT_EQ(VX_CloseCommPortW(handle), 1);
    EXPECT_EQ(LastError(), "Invalid Handle");
  }
}

TEST(Vxcomm, TellsWhyItFailed) {
  EXPECT_EQ(VX_OpenCommPortW(u"USB", u"COM3"), nullptr);
  EXPECT_EQ(LastError(),
            "Error. Invalid communication channel. Valid channel are LAN, COM and USB.");
  EXPECT_EQ(VX_OpenCommPortW(u"COM", u"COM3"), nullptr);
  EXPECT_EQ(LastError(), "Error. Invalid baudrate.");

  char text[10];
  EXPECT_EQ(VX_GetLastErrorMessageA(text, sizeof text), 80);
  EXPECT_STREQ(text, "Error. In");
  VX_GetLastErrorMessageA(nullptr, 10);
  VX_GetLastErrorMessageW(nullptr, 10);
  VX_GetLastErrorMessageA(text, 0);
}

TEST(Vxcomm, FailsWithoutAFreeFileDescriptor) {
#ifdef __SANITIZE_ADDRESS__
  GTEST_SKIP() << "the sanitizers need file descriptors themselves";
#endif
  rlimit limit{};
  getrlimit(RLIMIT_NOFILE, &limit);
  const rlimit none{0, limit.rlim_max};
  setrlimit(RLIMIT_NOFILE, &none);
  const VX_HANDLE link = VX_OpenCommPortA("LAN", "127.0.0.1:2101");
  setrlimit(RLIMIT_NOFILE, &limit);
  EXPECT_EQ(link, nullptr);
  EXPECT_NE(LastError(), "");
}

VX_HANDLE openLink = nullptr;
int reports = 0;

TEST(Vxcomm, CancelsATransferWhoseProgramClosesTheLink) {
  TestFolder folder;
  ProgrammerSimulator simulator(Options(folder));
  WriteFile(folder / "a.bin", "one block");
  WriteFile(folder / "card/b.bin", "one block");
  const auto close = [](int, int) {
    ++reports;
    EXPECT_EQ(VX_CloseCommPortA(openLink), 0);
  };
  const auto open = [&](const std::string& channel) {
    const bool lan = channel == "LAN";
    const std::string settings = lan ? simulator.LanSettings() : simulator.SerialSettings();
    openLink = VX_OpenCommPortA(channel.c_str(), settings.c_str());
    reports = 0;
  };
  for (const char* channel : {"LAN", "COM"}) {
    open(channel);
    EXPECT_EQ(VX_SendFileA(openLink, "ymodem", (folder / "a.bin").c_str(), "\\", 1, close), 18);
    EXPECT_EQ(reports, 1);
    EXPECT_EQ(VX_CloseCommPortA(openLink), 1);
    open(channel);
    EXPECT_EQ(VX_ReceiveFileA(openLink, "ymodem", "\\b.bin", folder.Path().c_str(), 1, close), 22);
    EXPECT_EQ(reports, 1);
    EXPECT_FALSE(std::filesystem::exists(folder / "b.bin"));
  }
}

int waits = 0;

TEST(Vxcomm, ReadsAnswersLineByLine) {
  TestFolder folder;
  ProgrammerSimulator simulator(Options(folder));
  const VX_HANDLE link = VX_OpenCommPortW(u"lan", ToUtf16(simulator.LanSettings()).c_str());
  ASSERT_NE(link, nullptr);
  simulator.AddFault("busy=2 model");
  const char16_t* const command = u"#sys -o get -p model";
  const auto wait = [](int zero) { waits += 1 + zero; };
  char16_t answer[100];
  int status = 1;

  EXPECT_EQ(VX_ExeCommand_CBW(link, command, answer, 100, -1, &status, wait), 0);
  EXPECT_EQ(waits, 3);
  EXPECT_EQ(status, '>');
  EXPECT_EQ(ToUtf8(answer), "h10008\n");

  // Without time, one line is read; the others can be fetched.
  EXPECT_EQ(VX_ExeCommandW(link, command, answer, 100, 0, &status), 0);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(ToUtf8(answer), "");
  EXPECT_EQ(VX_GetFrameW(link, answer, 100, 1000), 0);
  EXPECT_EQ(ToUtf8(answer), "*");
  EXPECT_EQ(VX_GetFrameW(link, answer, 100, 1000), 0);
  EXPECT_EQ(ToUtf8(answer), "h10008\n>");

  // When the time is up, the beginning waits for the rest.
  simulator.AddFault("split sn");
  EXPECT_EQ(VX_SendFrameW(link, u"#sys -o get -p sn"), 0);
  while (VX_GetFrameW(link, answer, 100, 0) != 0) continue;
  EXPECT_EQ(ToUtf8(answer), "00012345\n>");

  // A buffer that is too short.
  for (const int size : {5, 0, -1}) {
    EXPECT_EQ(VX_ExeCommandW(link, command, answer, size, -1, &status), 14) << size;
  }
  EXPECT_EQ(VX_ExeCommandW(link, command, nullptr, 0, -1, &status), 0);  // no answer wanted
  EXPECT_EQ(LastError(), "Error. An error occurred during the command execution.");
  EXPECT_EQ(VX_SendBufferW(link, u"ymodem", nullptr, 5, u"\\a", nullptr), 18);
  EXPECT_EQ(VX_SendFileW(link, u"zmodem", u"a", u"\\", 0, nullptr), 17);
  EXPECT_EQ(VX_CloseCommPortW(link), 0);
  EXPECT_EQ(LastError(), "Error. Invalid protocol type. Valid protocol is ymodem.");
}

}  // namespace
}  // namespace qz
