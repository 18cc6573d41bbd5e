/*
 * Serves the simulated programmer from one thread, which polls a stop signal, a TCP listener and
 * its connections, the first of them a pseudo-terminal. Bytes collect per connection until a line
 * is complete; the line is recorded, matched with the faults, executed by Programmer and answered,
 * and a transfer or a reset may follow. Transfers run in that same thread, so other connections
 * wait meanwhile. The mutex covers just the recorded commands and the faults; connections and
 * programmer belong to the thread and may be changed from outside only after joining it.
 */
#include "tests/programmer/simulator.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <stdlib.h>
#include <sys/socket.h>
#include <termios.h>
#include <unistd.h>

#include <algorithm>
#include <array>
#include <cerrno>
#include <fstream>
#include <optional>

#include "comm/core/prompt_reader.h"
#include "comm/core/ymodem.h"
#include "common/files.h"
#include "common/narrow_text.h"
#include "common/text.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

constexpr auto kStartTimeout = 5000ms;  // for the datagram that starts a transfer
constexpr auto kPause = 20ms;           // keeps what is sent before and after it apart

sockaddr_in Loopback(std::uint16_t port) {
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_port = htons(port);
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  return address;
}

std::uint16_t PortOf(int socket) {
  sockaddr_in address{};
  socklen_t size = sizeof address;
  getsockname(socket, reinterpret_cast<sockaddr*>(&address), &size);
  return ntohs(address.sin_port);
}

// Answers -1 with the errno of the call that failed, saved because close may overwrite it. Only
// TCP gets SO_REUSEADDR, to take a fixed port again soon after an earlier run; on UDP it could let
// two simulators share a port and hide the clash.
int BoundSocket(int type, std::uint16_t port) {
  const int file = socket(AF_INET, type | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
  const int on = 1;
  if (type == SOCK_STREAM) setsockopt(file, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
  const sockaddr_in address = Loopback(port);
  if (bind(file, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
      (type != SOCK_STREAM || listen(file, 16) == 0))
    return file;
  const int error = errno;
  close(file);
  errno = error;
  return -1;
}

int OpenTerminal() {
  const int master = posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC | O_NONBLOCK);
  if (master >= 0) {
    grantpt(master);
    unlockpt(master);
  }
  return master;
}

std::string NameOfTerminal(int master) {
  std::array<char, 64> name{};
  ptsname_r(master, name.data(), name.size());
  return name.data();
}

// The simulator keeps the other end open, too: the terminal then stays while no one uses it.
int OpenOtherEnd(const std::string& name) {
  const int file = open(name.c_str(), O_RDWR | O_NOCTTY | O_CLOEXEC);
  termios settings{};
  if (file < 0 || tcgetattr(file, &settings) != 0) return file;
  // Without raw mode the terminal would echo answers back as input, hold bytes until a line ends
  // and alter control characters within transfers.
  cfmakeraw(&settings);
  tcsetattr(file, TCSANOW, &settings);
  return file;
}

// As it goes over the line. Some programmers see to it that no line of data looks like the end of
// the answer; bare lines may.
std::string WireText(const Answer& answer, bool bare) {
  std::string text;
  for (const std::string_view line : Tokens(answer.text, "\n")) {
    text += line;
    if (!bare && IsFinal(line.back())) text += ' ';
    text += '\n';
  }
  return text + (answer.done ? ">\n" : "!\n");
}

}  // namespace

// The TCP socket is opened first, as the member declared first; with port 0 the kernel picks its
// number, which PortOf reads back for the UDP socket.
ProgrammerSimulator::Ports::Ports(std::uint16_t port)
    : commands(BoundSocket(SOCK_STREAM, port), "TCP port"),
      datagrams(BoundSocket(SOCK_DGRAM, PortOf(commands)), "UDP port") {}

// A port that is free for TCP can be in use for UDP.
ProgrammerSimulator::Ports ProgrammerSimulator::OpenPorts(std::uint16_t port) {
  // Port 0 gets a number from the kernel with each attempt. The last attempt, like the only one
  // for a fixed port, is outside the try block, so its error reaches the caller.
  for (int attempt = 0; port == 0 && attempt < 20; ++attempt) {
    try {
      return Ports(port);
    } catch (const std::system_error&) {
    }
  }
  return Ports(port);
}

// Members start in the order of their declaration: connections_ exists before AddTerminal fills
// it, and the thread comes last because Run uses the others at once.
ProgrammerSimulator::ProgrammerSimulator(SimulatorOptions options)
    : options_(std::move(options)),
      programmer_(options_),
      ports_(OpenPorts(options_.port)),
      terminalName_(AddTerminal()),
      terminal_(OpenOtherEnd(terminalName_), "pseudo-terminal"),
      thread_([this] { Run(); }) {}

ProgrammerSimulator::~ProgrammerSimulator() {
  stop_.Set();
  thread_.join();
}

// With the thread stopped, options, programmer and connections can be replaced without a lock. The
// ports and the terminal stay open, so the addresses hold; TCP connections end, and half a command
// from the terminal is dropped. Recorded commands and faults stay.
void ProgrammerSimulator::Exchange(const std::filesystem::path& card,
                                   std::string_view serialNumber) {
  stop_.Set();
  thread_.join();
  stop_.Clear();
  options_.card = card;
  options_.serialNumber = serialNumber;
  programmer_ = Programmer(options_);
  connections_.erase(std::next(connections_.begin()), connections_.end());
  connections_.front().input.clear();
  thread_ = std::thread([this] { Run(); });
}

std::string ProgrammerSimulator::AddTerminal() {
  connections_.push_back({FileHandle(OpenTerminal(), "pseudo-terminal"), true});
  return NameOfTerminal(connections_.front().file);
}

std::string ProgrammerSimulator::LanSettings() const {
  return "127.0.0.1:" + std::to_string(PortOf(ports_.commands));
}

std::string ProgrammerSimulator::SerialSettings() const {
  return terminalName_ + ",115200";
}

std::vector<std::string> ProgrammerSimulator::Commands() const {
  const std::lock_guard lock(mutex_);
  return commands_;
}

void ProgrammerSimulator::ClearCommands() {
  const std::lock_guard lock(mutex_);
  commands_.clear();
}

void ProgrammerSimulator::AddFault(std::string_view fault) {
  const std::lock_guard lock(mutex_);
  faults_.push_back(ParseFault(fault));
}

void ProgrammerSimulator::ClearFaults() {
  const std::lock_guard lock(mutex_);
  faults_.clear();
}

void ProgrammerSimulator::Run() {
  while (!stop_.IsSet()) {
    // Entries 0 and 1 are fixed; from 2 on they follow the order of connections_. The walk below
    // relies on this, so it advances file even when a connection is erased, and new connections
    // are added only after it.
    std::vector<pollfd> files{{stop_.File(), POLLIN, 0}, {ports_.commands, POLLIN, 0}};
    for (const Connection& connection : connections_) files.push_back({connection.file, POLLIN, 0});
    poll(files.data(), files.size(), -1);

    auto file = files.begin() + 2;
    for (auto connection = connections_.begin(); connection != connections_.end(); ++file) {
      const bool open = file->revents == 0 || TakeInput(*connection);
      connection = open ? std::next(connection) : connections_.erase(connection);
    }
    if (files[1].revents != 0) {
      const int client = accept4(ports_.commands, nullptr, nullptr, SOCK_NONBLOCK | SOCK_CLOEXEC);
      if (client < 0) continue;
      const int on = 1;
      setsockopt(client, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
      connections_.push_back({FileHandle(client, "connection")});
    }
  }
}

// Input may hold several commands or a part of one: "#a\n#b\n#c" runs two and keeps "#c" for the
// next read. The terminal never ends; on TCP, zero bytes or an error other than EAGAIN end the
// connection.
bool ProgrammerSimulator::TakeInput(Connection& connection) {
  std::array<char, 4096> bytes;
  const ssize_t count = read(connection.file, bytes.data(), bytes.size());
  if (count <= 0) return connection.serial || (count < 0 && errno == EAGAIN);
  connection.input.append(bytes.data(), static_cast<std::size_t>(count));
  for (std::size_t end; (end = connection.input.find('\n')) != std::string::npos;) {
    // As on some programmers, bytes that cancelled a transfer become a part of the next command.
    const std::string command = connection.input.substr(0, end);
    // Has to come before Handle: a serial transfer replaces the input, and erasing afterwards
    // would cut into the wrong bytes.
    connection.input.erase(0, end + 1);
    if (!Handle(connection, command)) return false;
  }
  return true;
}

bool ProgrammerSimulator::Handle(Connection& connection, const std::string& command) {
  ActiveFaults faults;
  {
    const std::lock_guard lock(mutex_);
    commands_.push_back(command);
    faults = ActiveFaults(faults_, command);
  }
  // Called without the lock, so it may use Commands or AddFault. It must not call Exchange, which
  // would join the thread it runs in.
  if (options_.onCommand) options_.onCommand(command);

  if (const Fault* delay = faults.Find("delay")) stop_.Wait(-1, 0, Milliseconds(delay->Number()));
  // A dropped command isn't executed. A silent one is, but its answer and the transfer or reset
  // after it are left out. The terminal stays open in both cases.
  if (faults.Find("drop")) return connection.serial;
  const Answer answer =
      faults.Find("fail") ? Answer{false, {}} : programmer_.Execute(command, faults);
  if (faults.Find("silent")) return true;
  if (!Send(connection, answer, faults)) return connection.serial;

  if (answer.next == Answer::Next::Reset) {
    programmer_.Restart();
    return connection.serial;
  }
  if (answer.next != Answer::Next::Nothing) {
    Transfer(connection, answer, faults);
  }
  return true;
}

bool ProgrammerSimulator::Send(const Connection& connection, const Answer& answer,
                               const ActiveFaults& faults) {
  std::string text = WireText(answer, faults.Find("bare") != nullptr);
  // These lines count for part: "OK\n>\n" with joined 1 and part 3 leaves "*\nO". Those of busy go
  // out beforehand, each in a write of its own, and aren't cut.
  if (const Fault* joined = faults.Find("joined"))
    for (int i = 0; i < joined->Number(); ++i) text.insert(0, "*\n");
  if (const Fault* busy = faults.Find("busy")) {
    for (int i = 0; i < busy->Number(); ++i) {
      if (!stop_.WriteAll(connection.file, AsBytes("*\n"))) return false;
      stop_.Wait(-1, 0, kPause);
    }
  }
  if (const Fault* part = faults.Find("part"))
    text.resize(std::min(text.size(), static_cast<std::size_t>(part->Number())));
  if (!faults.Find("split")) return stop_.WriteAll(connection.file, AsBytes(text));
  for (const char& c : text) {
    if (!stop_.WriteAll(connection.file, AsBytes({&c, 1}))) return false;
    stop_.Wait(-1, 0, 1ms);
  }
  return true;
}

void ProgrammerSimulator::Transfer(Connection& connection, const Answer& answer,
                                   const ActiveFaults& faults) {
  const bool receive = answer.next == Answer::Next::ReceiveFile;
  std::optional<TransferLine> line;
  if (connection.serial) {
    line.emplace(stop_, faults, options_.hurry, connection.file);
  } else {
    // The datagram that starts the transfer tells where the other side listens.
    const auto peer = AwaitStart(receive ? 2 : 1);
    if (!peer) return;
    line.emplace(stop_, faults, options_.hurry, ports_.datagrams, *peer, connection.file);
  }

  const YmodemTimes times = YmodemTimes().Shortened(options_.hurry);
  if (receive) {
    // As on a card: what arrives of a broken transfer stays there.
    std::ofstream file;
    // The file opens with the first data, so a transfer that fails before any came leaves an older
    // file of that name as it was.
    const auto store = [&](Bytes data) {
      if (!file.is_open()) file.open(answer.file, std::ios::binary);
      file.write(reinterpret_cast<const char*>(data.data()),
                 static_cast<std::streamsize>(data.size()));
      return file.good();
    };
    // An empty file brings no data, so this call creates it.
    if (YmodemReceive(*line, store, {}, times) && !file.is_open()) store({});
  } else {
    std::ifstream file(answer.file, std::ios::binary);
    const auto read = [&](std::span<std::uint8_t> data) {
      file.read(reinterpret_cast<char*>(data.data()), static_cast<std::streamsize>(data.size()));
      return static_cast<std::size_t>(file.gcount());
    };
    const std::string name = ToNarrow(PathToUtf8(answer.file.filename()));
    // The file can vanish before this point; the overload with error_code keeps an exception from
    // ending the thread and with it the whole program.
    std::error_code gone;
    const auto size = std::filesystem::file_size(answer.file, gone);
    if (!gone) YmodemSend(*line, {name, size, read}, {}, times);
  }
  // What was read past the end of the transfer belongs to the next command. Over LAN, commands
  // come by TCP, apart from the datagrams, and the input stays.
  if (connection.serial) connection.input = line->Rest();
}

std::optional<sockaddr_in> ProgrammerSimulator::AwaitStart(std::uint8_t direction) const {
  const auto timeout = kStartTimeout / options_.hurry;
  const auto end = std::chrono::steady_clock::now() + timeout;
  while (std::chrono::steady_clock::now() < end && stop_.Wait(ports_.datagrams, POLLIN, timeout)) {
    std::array<std::uint8_t, 2048> bytes;
    sockaddr_in peer{};
    socklen_t size = sizeof peer;
    const ssize_t count = recvfrom(ports_.datagrams, bytes.data(), bytes.size(), 0,
                                   reinterpret_cast<sockaddr*>(&peer), &size);
    // A start is two bytes, 0 and the direction: 1 when the simulator sends, 2 when it receives.
    // Other datagrams are passed over. The buffer is larger because recvfrom cuts a datagram to
    // fit, and a longer one could then pass for a start.
    if (count == 2 && bytes[0] == 0 && bytes[1] == direction) return peer;
  }
  return std::nullopt;
}

}  // namespace qz
