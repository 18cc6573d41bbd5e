#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace qz {

class Comm;

// The registers of the programmer's input and output lines, for the hardware tools. A write sets
// the whole register: all bits but its own become 0. Once the programmer stays silent, all further
// commands fail at once.
class TestRegisters {
 public:
  explicit TestRegisters(Comm& comm) : comm_(comm) {}

  std::optional<std::uint32_t> ReadRegister(const std::string& command);
  bool WriteRegister(const std::string& command);

  std::optional<bool> ReadStatusBit(unsigned bit);
  std::optional<bool> ReadPinBit(unsigned pin);
  bool WriteField(unsigned shift, std::uint8_t value);
  bool WritePinBitA(unsigned pin, std::uint8_t value);  // output level
  bool WritePinBitB(unsigned pin, std::uint8_t value);  // direction, 1: output

  // What was sent last, for messages about its failure.
  const std::string& LastTestCommand() const { return lastCommand_; }

 private:
  std::optional<bool> ReadBit(std::uint32_t address, unsigned bit);
  bool WriteBits(std::uint32_t address, unsigned shift, std::uint8_t value);

  Comm& comm_;
  std::string lastCommand_;
  bool linked_ = true;
};

}  // namespace qz
