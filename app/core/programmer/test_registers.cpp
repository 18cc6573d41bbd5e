/*
 * Reads and writes the programmer's line registers with "#test" commands. The pin and bit methods
 * work out an address and a shift, and end in the two methods that take a command text. Those two
 * alone talk to the link, and keep the last command and whether the programmer answered.
 */
#include "app/core/programmer/test_registers.h"

#include "app/core/programmer/comm.h"
#include "common/format.h"

namespace qz {

std::optional<std::uint32_t> TestRegisters::ReadRegister(const std::string& command) {
  if (!linked_) return std::nullopt;
  lastCommand_ = command;
  const auto value = comm_.QueryNumber(command);
  // An answer that reports an error keeps the link usable; only silence blocks further commands.
  linked_ = comm_.Answered();
  return value;
}

bool TestRegisters::WriteRegister(const std::string& command) {
  if (!linked_) return false;
  lastCommand_ = command;
  const bool done = comm_.Execute(command);
  linked_ = comm_.Answered();
  return done;
}

std::optional<std::uint32_t> TestRegisters::ReadRegister(std::uint32_t address) {
  return ReadRegister(Format("#test -o get -a h%lx", address));
}

bool TestRegisters::WriteRegister(std::uint32_t address, std::uint32_t value) {
  return WriteRegister(Format("#test -o set -a h%lx -v h%x", address, value));
}

std::optional<bool> TestRegisters::ReadBit(std::uint32_t address, unsigned bit) {
  const auto value = ReadRegister(address);
  if (!value) return std::nullopt;
  // Pin 41 is bit 9 of the high register: 41 % 32 = 9.
  return (*value >> bit % 32 & 1) != 0;
}

bool TestRegisters::WriteBits(std::uint32_t address, unsigned shift, std::uint8_t value) {
  // The value isn't masked, so one above 1 also sets bits of the pins that follow.
  return WriteRegister(address, std::uint32_t{value} << shift % 32);
}

std::optional<bool> TestRegisters::ReadStatusBit(unsigned bit) {
  return ReadBit(kAnalogInput, bit);
}

std::optional<bool> TestRegisters::ReadPinBit(unsigned pin) {
  return ReadBit(kPinInput.Of(pin), pin);
}

bool TestRegisters::WriteField(unsigned shift, std::uint8_t value) {
  return WriteBits(kAnalogDirection, shift, value);
}

bool TestRegisters::WritePinBitA(unsigned pin, std::uint8_t value) {
  return WriteBits(kPinLevel.Of(pin), pin, value);
}

bool TestRegisters::WritePinBitB(unsigned pin, std::uint8_t value) {
  return WriteBits(kPinDirection.Of(pin), pin, value);
}

}  // namespace qz
