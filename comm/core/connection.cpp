/*
 * Opens the link to a programmer, over a serial line or a LAN, and offers it as byte channels.
 * Waiter turns asynchronous operations into blocking calls with a time limit and a callback that
 * can end them; PortChannel adds an input buffer and remembers a broken connection. A serial
 * connection uses one channel for both roles, a LAN connection TCP for commands and UDP for
 * transfers. Both LAN channels share one Waiter, so an ended wait holds for both until SetWait is
 * called again.
 */
#include "comm/core/connection.h"

#include <fcntl.h>
#include <netinet/tcp.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <termios.h>

#include <algorithm>
#include <array>
#include <asio.hpp>
#include <charconv>
#include <type_traits>
#include <vector>

#include "common/ip_address.h"
#include "common/text.h"

namespace qz {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr auto kWaitInterval = 40ms;
constexpr auto kConnectTimeout = 10s;
constexpr auto kWriteTimeout = 10s;

// Programs that are started meanwhile must not keep the line open.
template <typename Port>
void KeepToThisProgram(Port& port) {
  ::fcntl(port.native_handle(), F_SETFD, FD_CLOEXEC);
}

// Runs one operation at a time and blocks until it is done.
class Waiter {
 public:
  asio::io_context& Context() { return context_; }
  void SetCallback(const WaitCallback& callback) {
    callback_ = callback;
    ended_ = false;
  }
  bool Ended() const { return ended_; }

  // `start` begins an operation on `object` with the handler it gets. Answers its error, or
  // operation_aborted when the time was up or the wait was ended.
  template <typename Object, typename Start>
  std::error_code Run(Object& object, Milliseconds timeout, const Start& start) {
    const auto begin = Clock::now();
    std::error_code result;
    bool done = false;
    // A context that ran out of work counts as stopped; without this the next run would return at
    // once.
    context_.restart();
    // The further arguments, such as a byte count, are dropped, so one handler fits connecting,
    // reading and writing.
    start([&](const std::error_code& error, auto&&...) {
      result = error;
      done = true;
    });
    {
      // The handler refers to this frame: nothing may leave it before the operation has ended.
      struct End {
        // Cancels an unfinished operation and runs the context until its handler was called, also
        // when the callback throws. The result is read after this block, so an operation that
        // still completed at the last moment counts as done.
        ~End() {
          if (done) return;
          std::error_code ignored;
          object.cancel(ignored);
          context.run();
        }
        Object& object;
        asio::io_context& context;
        const bool& done;
      } end{object, context_, done};

      // Finishes what can end at once, before the time limit is looked at. After an ended wait
      // this is all that an operation gets until a new callback is set.
      context_.poll();
      CallBack();  // a fast line may never make us wait
      while (!done && !ended_) {
        const Clock::duration passed = Clock::now() - begin;
        if (timeout != kNoTimeout && passed >= timeout) break;
        // Sleeps until the callback is due or the time is up, whichever comes first. With 90 of
        // 100 ms passed and the callback due in 40, the slice is 10 ms. run_for returns earlier if
        // the operation ends, as the context then has no work left.
        Clock::duration slice = callback_ ? next_ - Clock::now() : 1h;
        if (timeout != kNoTimeout) slice = std::min(slice, timeout - passed);
        context_.run_for(slice);
        CallBack();
      }
    }
    return result;
  }

 private:
  void CallBack() {
    // Called at most once per interval. The next time is counted from the callback's return, so a
    // slow callback can't fill the whole wait.
    if (!callback_ || ended_ || Clock::now() < next_) return;
    ended_ = !callback_();
    next_ = Clock::now() + kWaitInterval;
  }

  asio::io_context context_;
  WaitCallback callback_;
  Clock::time_point next_ = Clock::now() + kWaitInterval;
  bool ended_ = false;  // until the next callback is set
};

// A serial port, a TCP socket or a connected UDP socket.
template <typename Port>
class PortChannel : public ByteChannel {
 public:
  // 64 KiB holds the largest UDP datagram, so none is cut off on arrival.
  PortChannel(Waiter& waiter, Port& port) : waiter_(waiter), port_(port), input_(64 * 1024) {}

  bool Write(Bytes bytes) override {
    if (closed_) return false;
    const auto buffer = asio::buffer(bytes.data(), bytes.size());
    const auto write = [&](auto handler) {
      // A datagram goes out with a single send. A stream may accept only part of the data, so
      // async_write goes on until all of it is sent.
      if constexpr (kDatagrams) {
        port_.async_send(buffer, std::move(handler));
      } else {
        asio::async_write(port_, buffer, std::move(handler));
      }
    };
    auto error = waiter_.Run(port_, kWriteTimeout, write);
    // This tells of an earlier datagram, sent before the other side listened.
    if (kDatagrams && error == asio::error::connection_refused) {
      // Tried once more only; a second refusal fails the write.
      error = waiter_.Run(port_, kWriteTimeout, write);
    }
    Notice(error);
    return !error;
  }

  bool Read(std::span<std::uint8_t> bytes, Milliseconds timeout) override {
    const auto begin = Clock::now();
    for (;;) {
      // Hands out buffered bytes first. If 10 are wanted and 4 are there, these are copied and the
      // loop waits for the other 6. By then the buffer is used up, so Receive may overwrite it.
      const std::size_t size = std::min(bytes.size(), end_ - next_);
      std::copy_n(input_.begin() + static_cast<std::ptrdiff_t>(next_), size, bytes.begin());
      next_ += size;
      bytes = bytes.subspan(size);
      if (bytes.empty()) return true;

      Milliseconds left = timeout;
      if (timeout != kNoTimeout) {
        // The limit is for the whole call and not for each arrival. Rounding the passed time down
        // keeps the wait from ending early: after 30.7 of 100 ms, 70 are left.
        left -= std::chrono::floor<Milliseconds>(Clock::now() - begin);
        if (left < 0ms) return false;
      }
      if (!Receive(left)) return false;
    }
  }

  void DiscardInput() override {
    next_ = end_ = 0;
    if constexpr (std::is_same_v<Port, asio::serial_port>) {
      ::tcflush(port_.native_handle(), TCIFLUSH);
    } else {
      std::error_code error;
      // Relies on the sockets being non-blocking, which LanConnection::Open sets: the loop ends
      // with would_block once nothing is left. A refused datagram is only a pending report, so the
      // loop reads on past it.
      do {
        port_.receive(asio::buffer(input_), 0, error);
      } while (!error || (kDatagrams && error == asio::error::connection_refused));
      // Any other error, such as the end of a TCP connection, is recorded here, or a later read
      // would miss it.
      if (error != asio::error::would_block) Notice(error);
    }
  }

 private:
  static constexpr bool kDatagrams = std::is_same_v<Port, asio::ip::udp::socket>;

  // The system tells of the end of a connection once: who waits for it again waits for ever.
  void Notice(const std::error_code& error) {
    // A time limit or an ended wait shows up as operation_aborted and leaves the connection
    // usable. Errors on datagrams never close the channel.
    if (!kDatagrams && error && error != asio::error::operation_aborted) closed_ = true;
  }

  bool Receive(Milliseconds timeout) {
    // Drops the buffer's contents, so Read calls this only when all of them were handed out.
    next_ = end_ = 0;
    if (closed_ || waiter_.Ended()) return false;
    const auto error = waiter_.Run(port_, timeout, [&](auto handler) {
      // Stores the size before it passes the error on, because Run's handler ignores the size.
      auto store = [this, handler](const std::error_code& result, std::size_t size) {
        end_ = size;
        handler(result);
      };
      if constexpr (kDatagrams) {
        port_.async_receive(asio::buffer(input_), std::move(store));
      } else {
        port_.async_read_some(asio::buffer(input_), std::move(store));
      }
    });
    Notice(error);
    // A refused datagram counts as an arrival of nothing: Read goes round again with the time it
    // has left.
    return !error || (kDatagrams && error == asio::error::connection_refused);
  }

  Waiter& waiter_;
  Port& port_;
  std::vector<std::uint8_t> input_;  // what arrived last; unread from next_ to end_
  std::size_t next_ = 0, end_ = 0;
  bool closed_ = false;
};

class SerialConnection : public Connection {
 public:
  // Gives up the exclusive use while the handle is still open; port_ closes only after this body.
  ~SerialConnection() override {
    if (port_.is_open()) ::ioctl(port_.native_handle(), TIOCNXCL);
  }

  bool Open(const std::string& device, unsigned baudRate) {
    using Port = asio::serial_port;
    std::error_code error;
    // After the first error the remaining options are skipped, and the test below them sees that
    // error.
    const auto set = [&](const auto& option) {
      if (!error) port_.set_option(option, error);
    };
    port_.open(device, error);
    if (!error) KeepToThisProgram(port_);
    set(Port::baud_rate(baudRate));
    set(Port::character_size(8));
    set(Port::parity(Port::parity::none));
    set(Port::stop_bits(Port::stop_bits::one));
    set(Port::flow_control(Port::flow_control::none));
    if (error) return false;
    // A pseudo-terminal has no such lines and refuses: it works without.
    const int lines = TIOCM_DTR | TIOCM_RTS;
    ::ioctl(port_.native_handle(), TIOCMBIC, &lines);
    ::ioctl(port_.native_handle(), TIOCEXCL);
    return true;
  }

  ByteChannel& Commands() override { return channel_; }
  ByteChannel& Transfers() override { return channel_; }
  bool HasDatagrams() const override { return false; }
  void SetWait(const WaitCallback& wait) override { waiter_.SetCallback(wait); }
  bool WaitEnded() const override { return waiter_.Ended(); }

 private:
  // The order of the members matters: the port is built on the waiter's context and the channel
  // refers to both. They are destroyed in reverse.
  Waiter waiter_;
  asio::serial_port port_{waiter_.Context()};
  PortChannel<asio::serial_port> channel_{waiter_, port_};
};

// Finds a programmer that was switched off during a command without a time limit.
void KeepAlive(asio::ip::tcp::socket& socket) {
  std::error_code ignored;
  socket.set_option(asio::socket_base::keep_alive(true), ignored);
  // After 10 idle seconds a probe goes out every 5 seconds. With four unanswered, a silent
  // programmer is noticed after about 10 + 4 * 5 = 30 seconds.
  constexpr std::array<std::pair<int, int>, 3> kOptions = {
      {{TCP_KEEPIDLE, 10}, {TCP_KEEPINTVL, 5}, {TCP_KEEPCNT, 4}}};
  for (const auto& [option, value] : kOptions) {
    ::setsockopt(socket.native_handle(), IPPROTO_TCP, option, &value, sizeof value);
  }
}

class LanConnection : public Connection {
 public:
  bool Open(const asio::ip::address_v4& address, std::uint16_t port, const WaitCallback& wait) {
    std::error_code failure;
    tcp_.open(asio::ip::tcp::v4(), failure);
    if (!failure) udp_.open(asio::ip::udp::v4(), failure);
    if (failure) return false;
    KeepToThisProgram(tcp_);
    KeepToThisProgram(udp_);
    // This callback serves the connecting only. It is removed right after, which also clears an
    // ended wait, so the connection starts without one.
    waiter_.SetCallback(wait);
    const auto error = waiter_.Run(tcp_, kConnectTimeout, [&](auto handler) {
      tcp_.async_connect({address, port}, std::move(handler));
    });
    waiter_.SetCallback({});
    if (error) return false;
    // DiscardInput needs this on both sockets, as it would otherwise block once nothing is left to
    // read.
    tcp_.non_blocking(true, failure);
    if (!failure) tcp_.set_option(asio::ip::tcp::no_delay(true), failure);
    KeepAlive(tcp_);
    // A connected datagram socket takes nothing from anybody else.
    if (!failure) udp_.connect({address, port}, failure);
    if (!failure) udp_.non_blocking(true, failure);
    return !failure;
  }

  ByteChannel& Commands() override { return commands_; }
  ByteChannel& Transfers() override { return transfers_; }
  bool HasDatagrams() const override { return true; }
  void SetWait(const WaitCallback& wait) override { waiter_.SetCallback(wait); }
  bool WaitEnded() const override { return waiter_.Ended(); }

 private:
  Waiter waiter_;
  asio::ip::tcp::socket tcp_{waiter_.Context()};
  asio::ip::udp::socket udp_{waiter_.Context()};
  PortChannel<asio::ip::tcp::socket> commands_{waiter_, tcp_};
  PortChannel<asio::ip::udp::socket> transfers_{waiter_, udp_};
};

// No number at all is 0.
template <typename Number>
bool ParseDecimal(std::string_view text, Number& value) {
  // from_chars leaves the value alone when it finds no digits, so it stays 0 and the answer is
  // true. Text after the digits is ignored: "12x" gives 12. Only a number too large for the type
  // fails, such as 70000 for a 16-bit port.
  value = 0;
  return std::from_chars(text.data(), text.data() + text.size(), value).ec !=
         std::errc::result_out_of_range;
}

}  // namespace

// "COM3" becomes "/dev/ttyS2", as the system counts from 0. A path that starts with a slash is
// kept, and any other name goes under /dev, so "ttyUSB0" gives "/dev/ttyUSB0". "COM0" has no
// counterpart and is treated as such a name.
std::string SerialDevice(std::string_view port) {
  const std::string_view digits = port.substr(std::min<std::size_t>(3, port.size()));
  unsigned number = 0;
  if (StartsWithIgnoreCase(port, "COM") && digits.find_first_not_of("0123456789") == port.npos &&
      ParseDecimal(digits, number) && number > 0) {
    return "/dev/ttyS" + std::to_string(number - 1);
  }
  return port.starts_with('/') ? std::string(port) : "/dev/" + std::string(port);
}

OpenedConnection OpenSerial(std::string_view settings, std::string_view defaultRate) {
  // Without a comma the whole text is the port, and defaultRate applies.
  const std::size_t comma = std::min(settings.find(','), settings.size());
  const std::string_view port = Trim(settings.substr(0, comma));
  if (port.empty()) return {nullptr, LinkError::InvalidPort};
  const auto rest = Tokens(settings.substr(comma), ", ");
  const std::string_view rate = rest.empty() ? defaultRate : rest.front();
  constexpr std::array<std::string_view, 7> kRates = {"230400", "115200", "57600", "38400",
                                                      "19200",  "9600",   "4800"};
  unsigned baudRate = 0;
  // Rates are compared as text, so "09600" is refused. The default rate has to be in the list too.
  if (std::ranges::find(kRates, rate) == kRates.end() || !ParseDecimal(rate, baudRate)) {
    return {nullptr, LinkError::InvalidBaudRate};
  }
  auto connection = std::make_unique<SerialConnection>();
  if (!connection->Open(SerialDevice(port), baudRate)) return {nullptr, LinkError::PortNotOpened};
  return {std::move(connection)};
}

OpenedConnection OpenLan(std::string_view settings, const WaitCallback& wait) {
  // Without a colon the whole text is the address and the port becomes 0.
  const std::size_t colon = std::min(settings.find(':'), settings.size());
  const std::string_view address = settings.substr(0, colon);
  std::uint16_t port = 0;
  if (Tokens(address, ".").size() < 4 ||
      !ParseDecimal(settings.substr(std::min(colon + 1, settings.size())), port)) {
    return {nullptr, LinkError::InvalidAddress};
  }
  const auto ip = ParseIpAddress(address);
  auto connection = std::make_unique<LanConnection>();
  const bool open = ip && connection->Open(asio::ip::address_v4(*ip), port, wait);
  // When Open fails, the connection object is still handed over, unlike in OpenSerial. The error
  // tells whether it can be used, not the pointer.
  return {std::move(connection), open ? LinkError::None : LinkError::NotReachable};
}

}  // namespace qz
