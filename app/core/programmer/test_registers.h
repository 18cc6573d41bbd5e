#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace qz {

class Comm;

// Pins 0 to 31 and 32 to 63 have a register each.
struct PinRegister {
  std::uint32_t low, high;
  constexpr std::uint32_t Of(unsigned pin) const { return pin < 32 ? low : high; }
};
inline constexpr PinRegister kPinLevel{0x80000004, 0x80000010};
inline constexpr PinRegister kPinInput{0x80000008, 0x80000014};
inline constexpr PinRegister kPinDirection{0x8000000C, 0x80000018};
// The same of the PADC lines.
inline constexpr std::uint32_t kAnalogLevel = 0x8000001C;
inline constexpr std::uint32_t kAnalogInput = 0x80000020;
inline constexpr std::uint32_t kAnalogDirection = 0x80000024;

// The registers of the programmer's input and output lines, for the hardware tools. A write sets
// the whole register: all bits but its own become 0. Once the programmer stays silent, all further
// commands fail at once, until TryAgain.
class TestRegisters {
 public:
  explicit TestRegisters(Comm& comm) : comm_(comm) {}

  std::optional<std::uint32_t> ReadRegister(const std::string& command);
  bool WriteRegister(const std::string& command);
  std::optional<std::uint32_t> ReadRegister(std::uint32_t address);
  bool WriteRegister(std::uint32_t address, std::uint32_t value);
  std::optional<bool> ReadBit(std::uint32_t address, unsigned bit);

  std::optional<bool> ReadStatusBit(unsigned bit);
  std::optional<bool> ReadPinBit(unsigned pin);
  bool WriteField(unsigned shift, std::uint8_t value);
  bool WritePinBitA(unsigned pin, std::uint8_t value);  // output level
  bool WritePinBitB(unsigned pin, std::uint8_t value);  // direction, 1: output

  void TryAgain() { linked_ = true; }
  bool IsLinked() const { return linked_; }

  // What was sent last, for messages about its failure.
  const std::string& LastTestCommand() const { return lastCommand_; }

 private:
  bool WriteBits(std::uint32_t address, unsigned shift, std::uint8_t value);

  Comm& comm_;
  std::string lastCommand_;
  bool linked_ = true;
};

}  // namespace qz
