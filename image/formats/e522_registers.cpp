/*
 * Finds the number of a register by its name, in one of three sets of names: the basic map, the
 * extended map and the OTP pages. The compact rows are expanded into hash maps on the first lookup
 * of their kind and kept from then on. The OTP set borrows the shared part of the main rows, adds
 * its own rows, puts the page before the names and gives the registers left over a reserved name.
 * A name that isn't in the chosen set gives nothing.
 */
#include "image/formats/e522_registers.h"

#include <algorithm>
#include <string>
#include <unordered_map>

#include "common/format.h"

namespace qz {
namespace {

// The basic map consists of kBoth and kBasic rows, the extended one of kBoth, kExtended and
// kSelector rows. A name whose register differs between the maps has two rows, such as
// BIN_CLASS_1_CONFIG at 174 and 1C0 hex.
enum Maps {
  kBoth,
  kBasic,
  kExtended,
  kSelector,  // extended map only, and its presence in a file selects that map
};

// With a count of 0 the row is one register with the name as written. Otherwise it is a run:
// {0x128, "LED_OPEN_THR_", kBoth, 3, 1} gives LED_OPEN_THR_1 to LED_OPEN_THR_3 at 128 to 12A hex.
struct Register {
  std::uint16_t number;
  std::string_view name;
  Maps maps = kBoth;
  // Names that end in a number: as many registers in a row, numbered from `first`.
  unsigned count = 0;
  // Shifts the names alone; the register numbers still begin at `number`.
  unsigned first = 0;
};

// Two names may share a number, as FOR_CUSTOMER_USE_0 and IC_CUSTOMER_USE_0 do in the basic map.
// One name must not stand twice in the same map, because the first row would win without notice.
constexpr Register kRegisters[] = {
    {0xC0, "LPFB_PULSE_", kBoth, 16},
    {0xD0, "HPFB_PULSE_", kBoth, 16},
    {0xE0, "LPFB_CURRENT_", kBoth, 16},
    {0xF0, "HPFB_CURRENT_", kBoth, 16},
    {0x100, "BIN_GAIN_", kBoth, 16},
    {0x110, "BIN_CLASS_CONFIG"},
    {0x111, "BIN_CLASS_ENABLE_0_7"},
    {0x112, "BIN_CLASS_ENABLE_8_15"},
    {0x113, "BIN_CLASS_LEVEL_", kBoth, 4},
    {0x117, "BIN_CLASS_GAIN_", kBoth, 5},
    {0x11C, "PWM_PRESCALER"},
    {0x11D, "PWM_PERIOD"},
    {0x11E, "PWM_CONFIG"},
    {0x11F, "PWM_COMBINE_PRI"},
    {0x120, "PWM_COMBINE_SEC"},
    {0x121, "PWMIN_TIMING"},
    {0x122, "PWMIN_ENABLE_0_3"},
    {0x123, "PWMIN_ENABLE_4_7"},
    {0x124, "PWMIN_ENABLE_8_11"},
    {0x125, "PWMIN_ENABLE_12_15"},
    {0x126, "PWMIN_CONFIG", kSelector},
    {0x126, "UART_CONFIG_EXT", kBasic},
    {0x127, "UART_DEBOUNCE", kBasic},
    {0x128, "LED_OPEN_THR_", kBoth, 3, 1},
    {0x12B, "LED_OPEN_SEL_0_3"},
    {0x12C, "LED_OPEN_SEL_4_7"},
    {0x12D, "LED_OPEN_SEL_8_11"},
    {0x12E, "LED_OPEN_SEL_12_15"},
    {0x12F, "LED_SHORT_THR_", kBoth, 3, 1},
    {0x132, "LED_SHORT_SEL_0_3"},
    {0x133, "LED_SHORT_SEL_4_7"},
    {0x134, "LED_SHORT_SEL_8_11"},
    {0x135, "LED_SHORT_SEL_12_15"},
    {0x136, "UART_SAMPLING", kBasic},
    {0x137, "ILED_OPEN_THR"},
    {0x138, "VS_TOO_LOW"},
    {0x139, "VS_CRITICAL"},
    {0x13A, "VT_CRITICAL"},
    {0x13B, "COM_DEV_ADDR"},
    {0x13C, "COM_TIMEOUT"},
    {0x13D, "UART_CONFIG"},
    {0x13E, "UART_BAUDRATE"},
    {0x13F, "RESET_BEHAVIOR"},
    {0x140, "BUST_PULSE_", kBoth, 16},
    {0x150, "BUST_CURRENT_", kBoth, 16},
    {0x160, "IDAC_REF_SEL_0_7"},
    {0x161, "IDAC_REF_SEL_8_15"},
    {0x162, "ISINK_CONFIG"},
    {0x163, "VS_DERATE_RANGE"},
    {0x164, "VT_DERATE_START"},
    {0x165, "VT_DERATE_STOP"},
    {0x166, "DERATE_GAIN"},
    {0x167, "IO_CONFIG"},
    {0x168, "DIAG_CONFIG"},
    {0x169, "DIAG0_CONFIG_0_7"},
    {0x16A, "DIAG0_CONFIG_8_15"},
    {0x16B, "DIAG1_CONFIG_0_7"},
    {0x16C, "DIAG1_CONFIG_8_15"},
    {0x16D, "DIAG_CURRENT"},
    {0x16E, "ISINK_BUNDLE"},
    {0x170, "LED_SUPPLY_SEL_0_3"},
    {0x171, "LED_SUPPLY_SEL_4_7"},
    {0x172, "LED_SUPPLY_SEL_8_11"},
    {0x173, "LED_SUPPLY_SEL_12_15"},
    {0x174, "BIN_CLASS_1_CONFIG", kBasic},
    {0x175, "BIN_CLASS_1_ENABLE_0_7", kBasic},
    {0x176, "BIN_CLASS_1_ENABLE_8_15", kBasic},
    {0x177, "BIN_CLASS_1_GAIN_", kBasic, 5},
    {0x17B, "FOR_CUSTOMER_USE_2", kExtended},
    {0x17C, "FOR_CUSTOMER_USE_3", kExtended},
    {0x17D, "DEVICE_INFO"},
    {0x17E, "FOR_CUSTOMER_USE_0"},
    {0x17E, "IC_CUSTOMER_USE_0", kBasic},
    {0x17F, "FOR_CUSTOMER_USE_1"},
    {0x17F, "IC_CUSTOMER_USE_1", kBasic},
    {0x180, "PULSE_", kBoth, 16},
    {0x190, "CURRENT_", kBoth, 16},
    {0x1A2, "LED_ENABLE_0_7"},
    {0x1A3, "LED_ENABLE_8_15"},
    {0x1B0, "PAGE_BASE_ADDR"},
    {0x1B1, "ASSERT_DIAG"},
    {0x1B2, "SRAM_SEL", kSelector},
    {0x1B8, "BUS_DERATE_GAIN"},
    {0x1C0, "BIN_CLASS_1_CONFIG", kExtended},
    {0x1C1, "BIN_CLASS_1_ENABLE_0_7", kExtended},
    {0x1C2, "BIN_CLASS_1_ENABLE_8_15", kExtended},
    {0x1C3, "BIN_CLASS_1_GAIN_", kExtended, 5},
    {0x1C8, "DIAG23_CONFIG", kSelector},
    {0x1C9, "DIAG2_CONFIG_0_7", kSelector},
    {0x1CA, "DIAG2_CONFIG_8_15", kSelector},
    {0x1CB, "DIAG3_CONFIG_0_7", kSelector},
    {0x1CC, "DIAG3_CONFIG_8_15", kSelector},
    {0x1D0, "SLEEP_CONFIG", kSelector},
    {0x1D1, "WAKEUP_ACK_TIMEOUT", kSelector},
    {0x1D8, "UART_CONFIG_EXT", kExtended},
    {0x1D9, "UART_DEBOUNCE_EXT", kExtended},
    {0x1DA, "UART_SAMPLING_EXT", kExtended},
};

// The pages divide registers C0 to 1BF hex into four runs of 40 hex: page 0 is C0 to FF, page 3 is
// 180 to 1BF.
constexpr unsigned kPageSize = 0x40;
constexpr unsigned kFirstOtpRegister = 0xC0;
constexpr unsigned kLastOtpRegister = 0x1BF;
// Behind this limit the same name may mean another register: FOR_CUSTOMER_USE_1 is 17F hex above
// and 17E below. OtpNames adds the shared rows first, so with a higher limit the number from above
// would win.
constexpr unsigned kLastSharedRegister = 0x173;  // up to here the OTP pages have the names above

// The `maps` field isn't asked for these rows. Their numbers must stay within C0 to 1BF hex, the
// range that OtpNames can mark and assign to a page.
constexpr Register kOtpRegisters[] = {
    {0x17D, "DEVICE_INFO"},
    {0x17E, "FOR_CUSTOMER_USE_1"},
    {0x17F, "FOR_CUSTOMER_USE_2"},
    {0x180, "BUS_PULSE_", kBoth, 16},
    {0x190, "BUS_CURRENT_", kBoth, 16},
    {0x1A2, "LED_ENABLE_0_7"},
    {0x1A3, "LED_ENABLE_8_15"},
    {0x1A9, "BUS_DERATE_GAIN"},
    {0x1B0, "PAGE_BASE_ADDR"},
    {0x1BC, "BUS_PULSE_ALL"},
    {0x1BD, "BUS_CURRENT_ALL"},
    {0x1BE, "CMD_RESET"},
    {0x1BF, "PROG_STATUS(IMM)"},
};

using RegisterNames = std::unordered_map<std::string, std::uint16_t>;

// emplace leaves an existing name as it is, so the order in which rows are added decides between
// duplicates.
void AddNames(RegisterNames& names, const Register& row) {
  if (row.count == 0) names.emplace(row.name, row.number);
  for (unsigned i = 0; i < row.count; ++i)
    names.emplace(std::string(row.name) + std::to_string(row.first + i),
                  static_cast<std::uint16_t>(row.number + i));
}

// The second test compares two truths: for the basic map it lets kBasic rows pass, for the
// extended map the kExtended and kSelector rows.
RegisterNames MapNames(E522Map map) {
  RegisterNames names;
  for (const Register& row : kRegisters)
    if (row.maps == kBoth || (row.maps == kBasic) == (map == E522Map::Basic)) AddNames(names, row);
  return names;
}

// Collects the names without pages first, then adds the pages and fills the gaps. LED_OPEN_THR_1
// at 128 hex lies 68 hex behind the first OTP register, so 68 / 40 gives page 1 and the name
// OTP_PAGE1_LED_OPEN_THR_1. Rows that belong to one map alone stay out, so register 126 hex ends
// up as OTP_PAGE1_reserved_0xE6.
RegisterNames OtpNames() {
  RegisterNames plain;
  for (const Register& row : kRegisters)
    if (row.maps == kBoth && row.number <= kLastSharedRegister) AddNames(plain, row);
  for (const Register& row : kOtpRegisters) AddNames(plain, row);

  RegisterNames names;
  // Indexed by the register number itself, not by its distance from the first OTP register.
  bool named[kLastOtpRegister + 1] = {};
  const auto add = [&](unsigned number, const std::string& name) {
    names.emplace(Format("OTP_PAGE%d_%s", (number - kFirstOtpRegister) / kPageSize, name),
                  static_cast<std::uint16_t>(number));
    named[number] = true;
  };
  // The number in a reserved name runs from C0 to FF in each page: register 16F hex is 2F hex into
  // page 2, hence OTP_PAGE2_reserved_0xEF.
  const auto addReserved = [&](unsigned number) {
    add(number, Format("reserved_0x%02X", kFirstOtpRegister + number % kPageSize));
  };
  for (const auto& [name, number] : plain) add(number, name);
  // Has to come after the named registers, or those would get reserved names as well.
  for (unsigned number = kFirstOtpRegister; number <= kLastOtpRegister; ++number)
    if (!named[number]) addReserved(number);
  // The loop passed this register over because it has a name. Now OTP_PAGE1_RESET_BEHAVIOR and
  // OTP_PAGE1_reserved_0xFF both lead to it.
  addReserved(0x13F);  // a second name of RESET_BEHAVIOR
  return names;
}

// The map has std::string keys, so the view is copied for the search. Upper and lower case must
// match.
std::optional<std::uint16_t> Find(const RegisterNames& names, std::string_view name) {
  const auto found = names.find(std::string(name));
  if (found == names.end()) return std::nullopt;
  return found->second;
}

}  // namespace

// Compares the name of the row as written, so a kSelector row with a count would never match a
// numbered name.
bool SelectsExtendedE522Map(std::string_view name) {
  return std::ranges::any_of(kRegisters, [name](const Register& row) {
    return row.maps == kSelector && row.name == name;
  });
}

// The static maps are built once, on the first call, even when several threads arrive together.
std::optional<std::uint16_t> FindE522Register(E522Map map, std::string_view name) {
  static const RegisterNames basic = MapNames(E522Map::Basic);
  static const RegisterNames extended = MapNames(E522Map::Extended);
  return Find(map == E522Map::Basic ? basic : extended, name);
}

std::optional<std::uint16_t> FindE522OtpRegister(std::string_view name) {
  static const RegisterNames names = OtpNames();
  return Find(names, name);
}

}  // namespace qz
