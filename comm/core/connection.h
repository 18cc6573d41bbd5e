// The open line under a link: a serial port, or TCP for commands and UDP for file transfers.
#pragma once

#include <memory>
#include <string_view>

#include "comm/core/programmer_link.h"

namespace qz {

class Connection {
 public:
  virtual ~Connection() = default;

  virtual ByteChannel& Commands() = 0;
  virtual ByteChannel& Transfers() = 0;
  // Whether transfers have a line of their own, which the programmer does not know yet.
  virtual bool HasDatagrams() const = 0;
  // Called every few hundredths of a second during waits; an empty one ends that.
  virtual void SetWait(const WaitCallback& wait) = 0;
  virtual bool WaitEnded() const = 0;  // by that callback
};

struct OpenedConnection {
  std::unique_ptr<Connection> connection;  // after an error: none, or a closed one
  LinkError error = LinkError::None;
};

// "COM3,115200". Without a rate, `defaultRate` holds; none there either is an error.
OpenedConnection OpenSerial(std::string_view settings, std::string_view defaultRate);
// "192.168.1.20:2101"
OpenedConnection OpenLan(std::string_view settings, const WaitCallback& wait);

// "COM3" is the third serial port of the system; other names are its device names.
std::string SerialDevice(std::string_view port);

}  // namespace qz
