// The simulated programmer itself: its command language, its card and its state.
#pragma once

#include <array>
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "tests/programmer/faults.h"
#include "tests/programmer/test_board.h"

namespace qz {

struct SimulatorOptions {
  std::filesystem::path card;     // the folder that is its card
  std::uint32_t model = 0x10008;  // 10001, 10002, 10004, 10008 or 20001 hexadecimal
  bool module = false;            // a relay or demultiplexer module is connected
  std::string serialNumber = "00012345";
  std::string cipherPassword = "lemon";
  std::uint16_t port = 0;  // TCP and UDP; 0: a free one
  int hurry = 1;           // how many times shorter than usual it waits within transfers
  // Called from the simulator's thread with each command.
  std::function<void(std::string_view command)> onCommand = {};
};

struct Answer {
  bool done = true;
  std::string text;

  // What follows the answer.
  enum class Next { Nothing, ReceiveFile, SendFile, Reset } next = Next::Nothing;
  std::filesystem::path file = {};
};

class Programmer {
 public:
  explicit Programmer(SimulatorOptions options);

  Answer Execute(std::string_view line, const ActiveFaults& faults);
  void Restart();

 private:
  struct Row;
  class Request;
  static const Row kCommands[];

  Answer Done(const Request&);
  Answer Ping(const Request&);
  Answer RunErrors(const Request&);
  Answer Model(const Request&);
  Answer Versions(const Request&);
  Answer GetAssociation(const Request&);
  Answer SetAssociation(const Request&);
  Answer GetSetting(const Request&);
  Answer SetSetting(const Request&);
  Answer GetProtection(const Request&);
  Answer SetProtection(const Request&);
  Answer GetUser(const Request&);
  Answer SetUser(const Request&);
  Answer Reset(const Request&);
  Answer ListFolder(const Request&);
  Answer MakeFolder(const Request&);
  Answer Remove(const Request&);
  Answer FileChecksum(const Request&);
  Answer Transfer(const Request&);
  Answer Dump(const Request&);
  Answer Cipher(const Request&);
  Answer ReadVolatile(const Request&);
  Answer WriteVolatile(const Request&);
  Answer RunProject(const Request&);
  Answer ReadRegister(const Request&);
  Answer WriteRegister(const Request&);

  // Where a path of the programmer is: an existing file or folder, or one that can be made.
  std::optional<std::filesystem::path> Existing(std::string_view path) const;
  std::optional<std::filesystem::path> Creatable(std::string_view path) const;

  static constexpr std::size_t kSites = 8;

  SimulatorOptions options_;
  TestBoard board_;
  std::map<std::string, std::string> settings_;
  std::map<std::uint32_t, std::string> associations_;  // by slot
  std::optional<std::string> password_;                // while protected
  bool admin_ = false;
  std::array<std::array<std::uint8_t, 512>, kSites> volatile_{};
  std::array<std::string, kSites + 1> errors_;  // of the last run; 0: of the whole project
};

}  // namespace qz
