#include "app/core/programmer/test_registers.h"

#include "app/core/programmer/comm.h"
#include "common/format.h"

namespace qz {
namespace {

// Pins 0 to 31 and 32 to 63 have a register each.
struct PinRegister {
  std::uint32_t low, high;
  std::uint32_t Of(unsigned pin) const { return pin < 32 ? low : high; }
};
constexpr PinRegister kLevel{0x80000004, 0x80000010};
constexpr PinRegister kInput{0x80000008, 0x80000014};
constexpr PinRegister kDirection{0x8000000C, 0x80000018};
constexpr std::uint32_t kStatus = 0x80000020;
constexpr std::uint32_t kField = 0x80000024;

}  // namespace

std::optional<std::uint32_t> TestRegisters::ReadRegister(const std::string& command) {
  lastCommand_ = command;
  if (!linked_) return std::nullopt;
  const auto value = comm_.QueryNumber(command);
  linked_ = comm_.Answered();
  return value;
}

bool TestRegisters::WriteRegister(const std::string& command) {
  lastCommand_ = command;
  const bool done = linked_ && comm_.Execute(command);
  linked_ = linked_ && comm_.Answered();
  return done;
}

std::optional<bool> TestRegisters::ReadBit(std::uint32_t address, unsigned bit) {
  const auto value = ReadRegister(Format("#test -o get -a h%lx", address));
  if (!value) return std::nullopt;
  return (*value >> bit % 32 & 1) != 0;
}

bool TestRegisters::WriteBits(std::uint32_t address, unsigned shift, std::uint8_t value) {
  return WriteRegister(
      Format("#test -o set -a h%lx -v h%x", address, std::uint32_t{value} << shift % 32));
}

std::optional<bool> TestRegisters::ReadStatusBit(unsigned bit) {
  return ReadBit(kStatus, bit);
}

std::optional<bool> TestRegisters::ReadPinBit(unsigned pin) {
  return ReadBit(kInput.Of(pin), pin);
}

bool TestRegisters::WriteField(unsigned shift, std::uint8_t value) {
  return WriteBits(kField, shift, value);
}

bool TestRegisters::WritePinBitA(unsigned pin, std::uint8_t value) {
  return WriteBits(kLevel.Of(pin), pin, value);
}

bool TestRegisters::WritePinBitB(unsigned pin, std::uint8_t value) {
  return WriteBits(kDirection.Of(pin), pin, value);
}

}  // namespace qz
