/*
 * Imitates the registers of a programmer with a test board plugged in, so that what is read
 * follows from what was written before. A write stores the value under its upper-case name and may
 * switch the OK/ERR flag. A read works its result out anew: an input register asks for the line
 * levels of each site, which come from the nets that the board joins, and these from the stored
 * directions, levels, pull-ups and relays. Faults passed to a read can replace its value or cut
 * lines, but change nothing that is stored.
 */
#include "tests/programmer/test_board.h"

#include <algorithm>

#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr std::uint32_t kSingleSite = 0x10001;
constexpr std::uint32_t kSmall = 0x20001;
constexpr int kSites = 8;
constexpr int kLines = 7;

enum Address : std::uint32_t {
  kLevelLow = 0x80000004,  // pins 0 to 31
  kInputLow = 0x80000008,
  kDirectionLow = 0x8000000C,
  kLevelHigh = 0x80000010,  // pins 32 to 63
  kInputHigh = 0x80000014,
  kDirectionHigh = 0x80000018,
  kLevelAnalog = 0x8000001C,
  kInputAnalog = 0x80000020,
  kDirectionAnalog = 0x80000024,
  kBusy = 0x90000010,
  kOk = 0x90000011,
  kErr = 0x90000012,
  kRelays = 0x90000013,
  kSelection = 0x90000014,
  kStart = 0x90000015,
  kSupplyVoltage = 0x90000020,
  kSupplyState = 0x90000021,
  kSupplyChannels = 0x90000022,
  kRead1 = 0x90000023,
  kRead2 = 0x90000024,
  kChannel = 0x90000025,  // one for each site
};

constexpr std::string_view kNames[] = {"PADC_SEL", "PAC_CH",  "PAC_OP",     "PAC_RDRV",
                                       "PPDCU_PU", "PDCU_PU", "PPSIO_USD0", "PPSIO_CTRL0"};

// Lines that the test board joins.
using Nets = std::vector<std::vector<int>>;
// Each line from 1 to 7 stands in exactly one net of either table; Lines() relies on this to set
// every level once.
const Nets kGangNets = {{1, 5}, {3, 4, 7}, {2, 6}};
const Nets kSmallNets = {{1, 2, 5}, {3, 4, 6, 7}};

// L01 is an analog line and has no pin of this kind.
int Pin(int site, int line) {
  constexpr int kFirst[] = {0, 0, 1, 17, 40, 0, 16, 18};
  constexpr int kStep[] = {0, 0, 2, 3, 1, 2, 3, 3};
  return kFirst[line] + kStep[line] * site;
}

bool Bit(std::uint32_t value, int bit) {
  return (value >> bit & 1) != 0;
}

bool Contains(const std::vector<int>& lines, int line) {
  return std::ranges::find(lines, line) != lines.end();
}

// Must spell an address just as Write() stores it, in upper case such as H90000011, or the lookup
// finds nothing and gives 0.
std::string Name(std::uint32_t address) {
  return Format("H%X", address);
}

}  // namespace

TestBoard::TestBoard(std::uint32_t model, bool module) : model_(model), module_(module) {
  registers_[Name(kSupplyState)] = 3;
}

std::uint32_t TestBoard::Stored(const std::string& name) const {
  const auto found = registers_.find(name);
  return found == registers_.end() ? 0 : found->second;
}

std::uint32_t TestBoard::Stored(std::uint32_t address) const {
  return Stored(Name(address));
}

bool TestBoard::Write(std::string name, std::uint32_t value) {
  name = ToUpper(name);
  if (!name.starts_with('H') && std::ranges::find(kNames, name) == std::end(kNames)) return false;
  registers_[name] = value;
  // Only a set bit 0 switches the flag, so the register lit last wins and writing 0 to either
  // leaves it as it was.
  if ((value & 1) != 0 && (name == Name(kOk) || name == Name(kErr))) okLit_ = name == Name(kOk);
  return true;
}

std::uint32_t TestBoard::Channel(int site) const {
  // The supply goes before the analog driver, which needs its bit in both registers. With PAC_OP
  // at 1000 the driver gives 1000 * 3 / 4 = 750.
  if (Bit(Stored(kSupplyChannels), site)) return Stored(kSupplyVoltage);
  const bool analog = Bit(Stored("PAC_RDRV") & Stored("PADC_SEL"), site);
  return analog ? Stored("PAC_OP") * 3 / 4 : 0;
}

bool TestBoard::IsOutput(int site, int line) const {
  if (line == 1) return Bit(Stored(kDirectionAnalog), site);
  const int pin = Pin(site, line);
  return Bit(Stored(pin < 32 ? kDirectionLow : kDirectionHigh), pin % 32);
}

bool TestBoard::OutputLevel(int site, int line) const {
  if (line == 1) return Bit(Stored(kLevelAnalog), site);
  if (line == 4) return Bit(Stored(kLevelHigh), 8);  // one level for all sites
  const int pin = Pin(site, line);
  return Bit(Stored(pin < 32 ? kLevelLow : kLevelHigh), pin % 32);
}

bool TestBoard::HasPullUp(int site, int line) const {
  if (line == 1) return Bit(Stored("PPDCU_PU"), site);
  return (line == 2 || line == 5) && Bit(Stored("PDCU_PU"), Pin(site, line));
}

// One output at low pulls the whole net low, whatever the others drive. Relays and pull-ups count
// only when no line of the net is an output.
bool TestBoard::NetLevel(int site, const std::vector<int>& net) const {
  bool driven = false;
  for (const int line : net) {
    if (!IsOutput(site, line)) continue;
    if (!OutputLevel(site, line)) return false;
    driven = true;
  }
  if (driven) return true;

  // Relay contacts and the OK/ERR output reach some nets of the board.
  const std::uint32_t relays = Stored(kRelays);
  if (model_ == kSmall) {
    if (Contains(net, 6)) return okLit_ || Stored("PPSIO_USD0") == 2000;
    if (Contains(net, 2) && (relays & 3) != 3) return false;
  } else if (model_ != kSingleSite && !module_) {
    if (Contains(net, 6) && !Bit(relays, site)) return false;
  }
  return std::ranges::any_of(net, [&](int line) { return HasPullUp(site, line); });
}

TestBoard::Levels TestBoard::Lines(int site, const std::vector<Fault>& cuts) const {
  // An external module parts L01 while no layer of its group of four sites is selected.
  const std::uint32_t layers = Stored(kRelays) >> (site < 4 ? 0 : 4) & 0xF;
  const auto parted = [&](int line) {
    if (line == 1 && module_ && layers == 0xF) return true;
    const std::string name = Format("%d:L0%d", site + 1, line);
    return std::ranges::find(cuts, name, &Fault::value) != cuts.end();
  };

  Levels levels{};
  for (std::vector<int> net : model_ == kSmall ? kSmallNets : kGangNets) {
    for (const int line : net) {
      // A parted line sees only itself, so its level is worked out alone before it leaves the net;
      // the lines that remain still share one level.
      if (parted(line)) levels[line] = NetLevel(site, {line});
    }
    std::erase_if(net, parted);
    for (const int line : net) levels[line] = NetLevel(site, net);
  }
  return levels;
}

std::uint32_t TestBoard::Inputs(std::uint32_t address, const std::vector<Fault>& cuts) const {
  std::uint32_t value = 0;
  for (int site = 0; site < kSites; ++site) {
    const Levels levels = Lines(site, cuts);
    for (int line = 1; line <= kLines; ++line) {
      const int bit = line == 1 ? site : Pin(site, line);
      const std::uint32_t input = line == 1 ? kInputAnalog : bit < 32 ? kInputLow : kInputHigh;
      if (levels[line] && input == address) value |= 1u << (bit % 32);
    }
  }
  return value;
}

std::optional<std::uint32_t> TestBoard::Read(std::string name, const ActiveFaults& faults) const {
  name = ToUpper(name);
  // Faults come first, so they also override computed registers: the value H90000023:5 makes that
  // register read 5.
  for (const Fault& fault : faults.All("read")) {
    const auto colon = fault.value.find(':');
    if (colon != std::string::npos && EqualsIgnoreCase(fault.value.substr(0, colon), name))
      return ParseNumberText(fault.value.substr(colon + 1));
  }
  if (!name.starts_with('H')) {
    if (std::ranges::find(kNames, name) == std::end(kNames)) return std::nullopt;
    return Stored(name);
  }

  const auto address = ParseNumberText(name);
  if (!address) return std::nullopt;
  const bool busy = (Stored(kBusy) & 1) != 0;
  if (*address >= kChannel && *address < kChannel + kSites)
    return Channel(static_cast<int>(*address - kChannel));
  switch (*address) {
    case kInputLow:
    case kInputHigh:
    case kInputAnalog:
      return Inputs(*address, faults.All("cut"));
    case kRead1:
      return Stored(kSupplyVoltage);
    case kRead2:
      // The constructor sets the state to 3, so this reads 0 until a 1 is written there.
      return Stored(kSupplyState) == 1 ? Stored(kSupplyVoltage) : 0;
    case kSelection:
      if (model_ != kSingleSite) return 0;
      return ((Stored(kOk) & 1) != 0 ? 0x0F : 0) | (busy ? 0x30 : 0);
    case kStart:
      return busy && (model_ == kSingleSite || model_ == kSmall);
    default:
      return Stored(name);
  }
}

}  // namespace qz
