// Transfers with an independent implementation over a pseudo-terminal.
#include <gtest/gtest.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>

#include <filesystem>
#include <thread>

#include "comm/core/connection.h"
#include "common/files.h"
#include "tests/comm/memory_line.h"
#include "tests/support/test_folder.h"

extern char** environ;

namespace qz {
namespace {

using namespace std::chrono_literals;
namespace fs = std::filesystem;

class Lrzsz : public testing::TestWithParam<std::size_t> {
 protected:
  void TearDown() override {
    connection_.reset();
    if (socat_ > 0) {
      kill(socat_, SIGTERM);
      waitpid(socat_, nullptr, 0);
    }
  }

  // Starts `command` in the folder, at the other end of a serial line.
  ByteChannel& Start(const std::string& command) {
    const std::string port = (folder_ / "port").string();
    const std::string terminal = "PTY,link=" + port + ",raw,echo=0";
    const std::string program = "SYSTEM:cd " + folder_.Path().string() + " && " + command;
    const char* const arguments[] = {"socat", terminal.c_str(), program.c_str(), nullptr};
    EXPECT_EQ(
        posix_spawnp(&socat_, "socat", nullptr, nullptr, const_cast<char**>(arguments), environ),
        0);
    for (int i = 0; i < 500 && !fs::exists(port); ++i) std::this_thread::sleep_for(10ms);
    connection_ = OpenSerial(port + ",115200", "").connection;
    EXPECT_TRUE(connection_);
    return connection_->Transfers();
  }

  TestFolder folder_;
  pid_t socat_ = 0;
  std::unique_ptr<Connection> connection_;
};

TEST_P(Lrzsz, TakesWhatIsSent) {
  const ByteVector data = TestData(GetParam());
  ByteChannel& channel = Start("rb -b -q");
  Bytes rest = data;
  EXPECT_TRUE(YmodemSend(channel, {"sent.bin", data.size(), [&](std::span<std::uint8_t> bytes) {
                                     std::ranges::copy(rest.first(bytes.size()), bytes.begin());
                                     rest = rest.subspan(bytes.size());
                                     return bytes.size();
                                   }}));
  const std::string expected(data.begin(), data.end());
  for (int i = 0; i < 300 && ReadFile(folder_ / "sent.bin") != expected; ++i) {
    std::this_thread::sleep_for(10ms);  // its last step
  }
  EXPECT_TRUE(ReadFile(folder_ / "sent.bin") == expected);
}

TEST_P(Lrzsz, SendsWhatIsTaken) {
  const ByteVector data = TestData(GetParam());
  ASSERT_TRUE(WriteFile(folder_ / "file.bin", std::string(data.begin(), data.end())));
  ByteChannel& channel = Start("sb -b -k -q file.bin");
  ByteVector stored;
  EXPECT_TRUE(YmodemReceive(channel, [&](Bytes bytes) {
    stored.insert(stored.end(), bytes.begin(), bytes.end());
    return true;
  }));
  EXPECT_TRUE(stored == data);
}

INSTANTIATE_TEST_SUITE_P(Sizes, Lrzsz, testing::Values(1, 1024, 300001));

}  // namespace
}  // namespace qz
