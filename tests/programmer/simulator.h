// A simulated programmer on the network and on a pseudo-terminal, for tests and for work without
// hardware:
//
//   ProgrammerSimulator simulator({.card = folder, .model = 0x10004});
//   link.Open("LAN", simulator.LanSettings());   // or "COM", simulator.SerialSettings()
//   simulator.AddFault("fail@2 #fs -o send");    // faults.h; "programmer_simulator --help"
//   EXPECT_EQ(simulator.Commands(), ...);
//
// Any number of them can run side by side.
#pragma once

#include <cstdint>
#include <list>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "tests/programmer/file_handle.h"
#include "tests/programmer/programmer.h"
#include "tests/programmer/transfer_line.h"

namespace qz {

class ProgrammerSimulator {
 public:
  // Runs from here on, in a thread of its own. Throws std::system_error when it can't.
  explicit ProgrammerSimulator(SimulatorOptions options);
  ~ProgrammerSimulator();
  ProgrammerSimulator(const ProgrammerSimulator&) = delete;
  ProgrammerSimulator& operator=(const ProgrammerSimulator&) = delete;

  std::string LanSettings() const;     // "127.0.0.1:2101"
  std::string SerialSettings() const;  // "/dev/pts/5,115200"

  std::vector<std::string> Commands() const;  // all that came since the last ClearCommands
  void ClearCommands();

  // Another programmer takes the place of this one, at the same cable and address.
  void Exchange(const std::filesystem::path& card, std::string_view serialNumber);

  void AddFault(std::string_view fault);  // throws std::invalid_argument
  void ClearFaults();

 private:
  struct Connection {
    FileHandle file;
    bool serial = false;
    std::string input = {};
  };

  struct Ports {  // with one number
    explicit Ports(std::uint16_t port);
    FileHandle commands, datagrams;
  };

  static Ports OpenPorts(std::uint16_t port);
  std::string AddTerminal();  // answers its name
  void Run();
  bool TakeInput(Connection& connection);  // false when the connection has ended
  bool Handle(Connection& connection, const std::string& command);
  bool Send(const Connection& connection, const Answer& answer, const ActiveFaults& faults);
  std::optional<sockaddr_in> AwaitStart(std::uint8_t direction) const;
  void Transfer(Connection& connection, const Answer& answer, const ActiveFaults& faults);

  SimulatorOptions options_;
  Programmer programmer_;
  StopSignal stop_;
  Ports ports_;

  mutable std::mutex mutex_;  // for the two below
  std::vector<std::string> commands_;
  std::vector<Fault> faults_;

  std::list<Connection> connections_;  // the terminal is the first
  std::string terminalName_;
  FileHandle terminal_;  // its other end
  std::thread thread_;
};

}  // namespace qz
