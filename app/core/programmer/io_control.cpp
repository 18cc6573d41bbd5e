/*
 * Switches single bits of the programmer's outputs and lines, while the other bits of the same
 * word must survive. Where the present word is read from a register, ChangeBit reads, alters and
 * writes it. For relays, DAC selection and pull-ups, ChangeWord starts from the copy in the shared
 * IoWords instead, and the matching Read methods answer from that copy.
 */
#include "app/core/programmer/io_control.h"

#include "common/format.h"

namespace qz {
namespace {

// In each of these registers, bit n belongs to site n.
constexpr std::uint32_t kOk = 0x90000011, kErr = 0x90000012, kChannels = 0x90000022;

// Where a line's bit is in the registers.
struct LinePlace {
  std::uint32_t input, level, direction;
  unsigned bit;
};

LinePlace PlaceOf(int site, IspLine line) {
  const unsigned pin = FindSiteSignal(site, line).pin;
  if (line == IspLine::L01) return {kAnalogInput, kAnalogLevel, kAnalogDirection, pin};
  // Pin 37, for example, is bit 5 of the registers that hold it.
  return {kPinInput.Of(pin), kPinLevel.Of(pin), kPinDirection.Of(pin), pin % 32};
}

std::uint32_t WithBit(std::uint32_t word, unsigned bit, bool on) {
  return on ? word | 1u << bit : word & ~(1u << bit);
}

}  // namespace

bool IoControl::ChangeBit(std::uint32_t from, std::uint32_t to, unsigned bit, bool on) {
  // When the read fails nothing is written, as the other bits would be unknown.
  const auto value = registers_.ReadRegister(from);
  return value && registers_.WriteRegister(to, WithBit(*value, bit, on));
}

bool IoControl::ChangeWord(std::uint32_t& word, const char* target, unsigned bit, bool on) {
  const std::uint32_t value = WithBit(word, bit, on);
  if (!registers_.WriteRegister(Format("#test -o set %s -v h%x", target, value))) return false;
  // The copy changes only after a successful write, so a failed command doesn't spoil the base of
  // the next one.
  word = value;
  return true;
}

bool IoControl::SetPpsVoltage(const std::string& voltage) {
  return registers_.WriteRegister(Format("#test -o set -a h90000020 -v %s", voltage));
}

bool IoControl::SetPpsioVoltage(const std::string& voltage) {
  return registers_.WriteRegister(Format("#test -o set -r PPSIO_USD0 -v %s", voltage)) &&
         registers_.WriteRegister("#test -o set -r PPSIO_CTRL0 -v 1");
}

bool IoControl::SetPpsChannel(int site, bool on) {
  return ChangeBit(kChannels, kChannels, static_cast<unsigned>(site), on);
}

bool IoControl::SetSiteRelay(int site, bool close) {
  // A set bit means an open relay, hence the negation: closing site 2 turns 0xF into 0xB.
  return ChangeWord(words_.openRelays, "-a h90000013", static_cast<unsigned>(site), !close);
}

bool IoControl::SetSiteResult(int site, bool error) {
  const auto bit = static_cast<unsigned>(site);
  // The two outputs are opposites, written one after the other; if OK can't be changed, ERR is
  // left as it was.
  return ChangeBit(kOk, kOk, bit, !error) && ChangeBit(kErr, kErr, bit, error);
}

bool IoControl::SetDacSelect(int site, bool on) {
  return ChangeWord(words_.dacSelect, "-r PADC_SEL", static_cast<unsigned>(site), on);
}

bool IoControl::SetLineDirection(int site, IspLine line, bool output) {
  const LinePlace place = PlaceOf(site, line);
  return ChangeBit(place.direction, place.direction, place.bit, output);
}

bool IoControl::SetLineLevel(int site, IspLine line, bool high) {
  const LinePlace place = PlaceOf(site, line);
  // One bit is the level of L04 on all sites.
  if (line == IspLine::L04) return ChangeBit(place.level, place.level, 8, high);
  // The word starts from the input register, so the other lines' level bits are written as their
  // pins read now.
  return ChangeBit(place.input, place.level, place.bit, high);
}

bool IoControl::SetLinePullUp(int site, IspLine line, bool on) {
  const unsigned bit = PlaceOf(site, line).bit;
  // L01 takes its bit from a word of its own; the other lines share one.
  return line == IspLine::L01 ? ChangeWord(words_.analogPullUps, "-r PPDCU_PU", bit, on)
                              : ChangeWord(words_.pullUps, "-r PDCU_PU", bit, on);
}

std::optional<bool> IoControl::ReadLineDirection(int site, IspLine line) {
  const LinePlace place = PlaceOf(site, line);
  return registers_.ReadBit(place.direction, place.bit);
}

std::optional<bool> IoControl::ReadLineInput(int site, IspLine line) {
  const LinePlace place = PlaceOf(site, line);
  return registers_.ReadBit(place.input, place.bit);
}

bool IoControl::ReadLinePullUp(int site, IspLine line) const {
  const std::uint32_t word = line == IspLine::L01 ? words_.analogPullUps : words_.pullUps;
  return (word >> PlaceOf(site, line).bit & 1) != 0;
}

}  // namespace qz
