/*
 * Turns three kinds of register text files into item data, line by line, and fails on a line it
 * can't parse. Two readers look up the register by name and store 16 bits at twice its number; the
 * third takes the address as it stands and stores 32 bits.
 */
#include "image/formats/e522_registers.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {

// Lines "OTP_PAGE...=value" among others, up to the first empty line.
bool ReadE522CfgFile(SourceFile& file) {
  std::string_view line;
  while (file.ReadLine(line) && !line.empty()) {
    if (!line.starts_with("OTP_PAGE")) continue;
    const auto reg = FindE522OtpRegister(TakeWord(line, "="));
    const auto value = DecimalNumber(line);
    if (!reg || !value) return file.FailLine();
    // A register fills two bytes, hence the factor: "OTP_PAGE1_LED_OPEN_THR_1=36" is register 128
    // hex and puts 24 00 at 250 hex. A negative value goes out in two's complement.
    if (!AppendNumber(file, 2u * *reg, static_cast<std::uint64_t>(*value), 2)) return false;
  }
  return true;
}

// Lines "NAME;0xVALUE" up to the first empty line.
bool ReadE522_94CfgFile(SourceFile& file) {
  E522Map map = E522Map::Basic;
  std::string_view line;
  // The map must be known before the first lookup: UART_CONFIG_EXT is register 126 hex in one map
  // and 1D8 in the other. This pass ends at the first name that decides it.
  while (map == E522Map::Basic && file.ReadLine(line) && !line.empty()) {
    const std::string_view name = TakeWord(line, ";");
    if (name.empty()) return file.FailLine();
    if (SelectsExtendedE522Map(name)) map = E522Map::Extended;
  }
  file.Rewind();
  while (file.ReadLine(line) && !line.empty()) {
    const auto reg = FindE522Register(map, TakeWord(line, ";"));
    const std::size_t prefix = line.find('x');
    if (!reg || prefix == line.npos) return file.FailLine();
    const auto value = HexNumber(line.substr(prefix + 1));
    if (!value) return file.FailLine();
    if (!AppendNumber(file, 2u * *reg, *value, 2)) return false;
  }
  return true;
}

// Lines "0xaddress;0xvalue".
bool ReadE522_88CfgFile(SourceFile& file) {
  std::string_view line;
  while (file.ReadLine(line)) {
    // An empty line is passed over here, while it ends the other two formats.
    if (line.empty()) continue;
    const auto address = PrefixedHexNumber(TakeWord(line, ";"));
    const auto value = PrefixedHexNumber(WithoutComment(TakeWord(line)));
    if (!address || !value) return file.FailLine();
    if (!AppendNumber(file, *address, *value, 4)) return false;
  }
  return true;
}

}  // namespace qz
