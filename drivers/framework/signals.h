// The device pins behind the programmer's connector lines, as QZ_DRV_CNT_GetSignal answers them.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drivers/framework/device.h"

namespace qz::driver {

// "TDO;Test Data Output": leading semicolons don't count. Without a description it stays as it is.
void SplitSignal(const std::string& entry, std::string& name, std::string& description);

// What is on a connector line, for drivers that don't have it in their database.
struct Pin {
  std::string line, name, description;
};

// For SignalRule::describe: answers from a list of pins; false when the line isn't in it.
bool DescribePin(const std::vector<Pin>& pins, const std::string& line, std::string& name,
                 std::string& description);

// How QZ_DRV_CNT_GetSignal answers, where it isn't the profile's signalKey.
struct SignalRule {
  bool IsGiven() const { return keyPrefix.IsGiven() || wiredAs || describe; }

  Text keyPrefix = {};  // "UART_" or "JTAG_" by protocol, say
  // The line whose key describes a line, where the user can exchange lines.
  std::function<std::string(const Device&, const std::string& line)> wiredAs = {};
  bool startsEmpty = false;  // a line without key has no name, instead of "NC"
  // Answers a line without looking at the database; false: go on as usual.
  std::function<bool(const Device&, const std::string& line, std::string& name,
                     std::string& description)>
      describe = {};
};

// For SignalRule::keyPrefix, where "Protocol1_Name", "Protocol2_Name" ... tell the protocols: the
// pins of the chosen one are in keys that begin like its own.
Text PinsOfProtocol(std::vector<std::string> nameKeys);

}  // namespace qz::driver
