/*
 * Builds a register image from lines of named settings. The table of settings is expanded once
 * into single fields, and a line that holds a field's name has its number put into that field's
 * bits. When the lines are through, a checksum is computed over the registers before the checksum
 * register and stored there, so it must come after the last change to them. The image always has
 * all registers, with 0 for what the file doesn't mention.
 */
#include <array>
#include <string>
#include <vector>

#include "common/checksum.h"
#include "common/format.h"
#include "common/text.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr unsigned kFirstRegister = 0x83;
constexpr unsigned kChecksumRegister = 0xA6;
// Registers 0x83 to 0xAA. A setting outside them would index past the arrays in ReadOcfgFile.
constexpr unsigned kRegisterCount = 40;

struct Setting {
  std::string_view name;
  unsigned reg, low, high;  // register and its bits
  // Names that end in 00, 01 and so on: two to a register, the second in the bits above the first.
  unsigned count = 0;
};

// A line belongs to the first name that it holds.
constexpr Setting kSettings[] = {
    {"OTP_SLAVE_ID", 0xA5, 0, 15},
    {"OTP_PWM_DC_GPIN1_0UT", 0x83, 0, 7, 16},
    {"OTP_PWM_DC_GPIN0_0UT", 0x8B, 0, 7, 16},
    {"OTP_CH_SAFE_STATE", 0x93, 0, 15},
    {"OTP_CH_ISET_OUT", 0x94, 0, 5, 16},
    {"OTP_PWM_PHASE_EN", 0x9C, 0, 15},
    {"OTP_DIAG_DEBOUNCE", 0x9B, 12, 13},
    {"OTP_LOW_PW_INIT", 0x9B, 14, 14},
    {"OTP_PWM_FREQ", 0x9D, 0, 3},
    {"OTP_PWM_PHASE_SHIFT", 0x9D, 4, 8},
    {"OTP_GPIN0_DC_DEC_EN", 0x9D, 9, 9},
    {"OTP_GPIN1_DC_DEC_EN", 0x9D, 10, 10},
    {"OTP_CH_DCDC_OUT0_EN", 0x9D, 11, 11},
    {"OTP_GPIN1_INV_EN", 0x9D, 12, 12},
    {"OTP_GPIN0_Func_OE", 0x9D, 13, 13},
    {"OTP_GPIN0_HiZ_EN", 0x9D, 14, 14},
    {"OTP_GPIN1_HiZ_EN", 0x9D, 15, 15},
    {"OTP_DIAG_VDEN_VS", 0x9E, 0, 4},
    {"OTP_DIAG_VDEN_VLED", 0x9E, 5, 9},
    {"OTP_DIAG_TDELAY", 0x9E, 10, 12},
    {"OTP_DIAG_OUT15_ERRn_EN", 0x9E, 13, 15},
    {"OTP_SHORT_WRN_EN", 0x9F, 0, 15},
    {"OTP_SLS_TH0", 0xA0, 0, 7},
    {"OTP_SLS_TH1", 0xA0, 8, 15},
    {"OTP_DIAG_OUT_GROUP", 0xA1, 0, 15},
    {"OTP_GPIN0_MAP", 0xA2, 0, 15},
    {"OTP_GPIN1_MAP", 0xA3, 0, 15},
    {"OTP_DIAG_WDT_SET", 0xA4, 0, 2},
    {"OTP_VFWD_VLED_TH", 0xA4, 3, 6},
    {"OTP_VFWD_VS_TH", 0xA4, 7, 10},
    {"OTP_DIAG_mgnt_SET", 0xA4, 11, 11},
    {"OTP_DIAG_OUT_SW_OFF_DC100", 0xA4, 12, 12},
    {"OTP_PWR_LOAD_EN", 0xA4, 13, 13},
    {"OTP_DIAG_SLS_LO_CK", 0xA4, 14, 14},
    {"OTP_CURR_WRN_REPORT", 0xA4, 15, 15},
    {"OTP_CH_TH_DER_EN", 0xA7, 0, 0},
    {"OTP_CH_TH_DER_TH", 0xA7, 1, 3},
    {"OTP_PWR_OFF_LOAD_CH_SET00", 0xA7, 4, 4},
    {"OTP_PWR_OFF_LOAD_CH_SET02", 0xA7, 5, 5},
    {"OTP_PWR_OFF_LOAD_CH_SET08", 0xA7, 6, 6},
    {"OTP_PWR_OFF_LOAD_CH_SET10", 0xA7, 7, 7},
    {"OTP_PWR_OFF_LOAD_TH_CH01_SET", 0xA7, 8, 9},
    {"OTP_PWR_OFF_LOAD_TH_CH23_SET", 0xA7, 10, 11},
    {"OTP_PWR_OFF_LOAD_TH_CH89_SET", 0xA7, 12, 13},
    {"OTP_PWR_OFF_LOAD_TH_CH1011_SET", 0xA7, 14, 15},
    {"OTP_HSLI_T_BITSMPL", 0xA8, 0, 1},
    {"OTP_HSLI_T_SYNC_BREAK", 0xA8, 2, 3},
    {"OTP_HSLI_T_FRAME_DLY", 0xA8, 4, 6},
    {"OTP_RAMP_EN", 0xA8, 7, 7},
    {"OTP_VGPIN0_TJSTART", 0xA9, 0, 4},
    {"OTP_VGPIN0_TJSTOP", 0xA9, 5, 9},
    {"OTP_CH_TH_DER_G_PIN", 0xA9, 10, 10},
    {"OTP_GP_WORD", 0xAA, 0, 15},
    {"OTP_CUST_SGN", kChecksumRegister, 0, 15},  // computed here, whatever the file says
};

struct Field {
  std::string name;
  unsigned reg, low, high;
};

// Setting "OTP_CH_ISET_OUT" with 16 fields of 6 bits shows the numbering: number 03 is in register
// 0x94 + 1 = 0x95, shifted by 6 to the bits 6 to 11.
std::vector<Field> ExpandSettings() {
  std::vector<Field> fields;
  for (const Setting& setting : kSettings) {
    // With a count of 0 the loop below adds nothing, so a setting is expanded in one of the two
    // ways only.
    if (setting.count == 0)
      fields.push_back({std::string(setting.name), setting.reg, setting.low, setting.high});
    const unsigned width = setting.high - setting.low + 1;
    for (unsigned n = 0; n < setting.count; ++n) {
      const unsigned shift = n % 2 * width;
      fields.push_back({Format("%s%02d", setting.name, n), setting.reg + n / 2, setting.low + shift,
                        setting.high + shift});
    }
  }
  return fields;
}

// The name may stand anywhere in the line, in quotes for instance. As the first match wins, a name
// that contains another one would have to come before it in the table. The pointer stays valid,
// since the list is built on the first call and not changed afterwards.
const Field* FindField(std::string_view line) {
  static const std::vector<Field> fields = ExpandSettings();
  for (const Field& field : fields)
    if (line.find(field.name) != line.npos) return &field;
  return nullptr;
}

// The decimal number between ":" and ",".
std::optional<std::uint32_t> FieldValue(std::string_view line) {
  // Without a colon and a comma behind it there is no value, which makes the reader fail for a
  // known field.
  const std::size_t colon = line.find(':');
  if (colon == line.npos) return std::nullopt;
  const std::size_t comma = line.find(',', colon);
  if (comma == line.npos) return std::nullopt;
  const std::string_view digits = Trim(line.substr(colon + 1, comma - colon - 1));
  // Refuses signs, quotes and hexadecimal digits, so what is converted can't be negative.
  if (digits.find_first_not_of("0123456789") != digits.npos) return std::nullopt;
  const auto value = DecimalNumber(digits);
  if (!value) return std::nullopt;
  return static_cast<std::uint32_t>(*value);
}

}  // namespace

bool ReadOcfgFile(SourceFile& file) {
  std::array<std::uint16_t, kRegisterCount> registers{};
  std::string_view line;
  while (file.ReadLine(line) && !line.empty()) {
    const Field* field = FindField(line);
    // Lines without a known name, such as brackets, are passed over. The checksum's line is too,
    // before its value is read, so even an unreadable one does no harm.
    if (!field || field->reg == kChecksumRegister) continue;
    const auto value = FieldValue(line);
    if (!value) return file.FailLine();
    // Ones from bit low to bit high: for the bits 4 to 8, 0x200 - 0x10 = 0x1F0. With high at 15
    // the first term is 0x10000, which still fits the 32 bits.
    const std::uint32_t mask = (2u << field->high) - (1u << field->low);
    std::uint16_t& reg = registers[field->reg - kFirstRegister];
    // Bits of a value that is too large are cut off and can't reach the neighbouring fields. Since
    // bits are only added, a setting given twice ends up with the ones of both values.
    reg = static_cast<std::uint16_t>(reg | ((*value << field->low) & mask));
  }

  // 35 registers, 0x83 to 0xA5. Those behind the checksum register, from 0xA7 on, don't enter the
  // checksum.
  constexpr unsigned kChecked = kChecksumRegister - kFirstRegister;
  std::array<std::uint8_t, 2 * kChecked> checked;
  for (unsigned i = 0; i < kChecked; ++i) {
    // The checksum takes the high byte of each register first, unlike the image below, so the two
    // arrays can't be shared.
    checked[2 * i] = static_cast<std::uint8_t>(registers[i] >> 8);
    checked[2 * i + 1] = static_cast<std::uint8_t>(registers[i]);
  }
  registers[kChecked] = Crc16(checked, 0xFFFF);

  std::array<std::uint8_t, 2 * kRegisterCount> image;
  // Register 0x83 is at address 0 and the checksum register at 2 * 35 = 70, low byte first.
  for (unsigned i = 0; i < kRegisterCount; ++i) WriteLe16(image, 2 * i, registers[i]);
  return file.ItemAppendData(0, image);
}

}  // namespace qz
