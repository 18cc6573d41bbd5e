// TMS570 safety controllers on JTAG.
#include <algorithm>
#include <span>

#include "common/format.h"
#include "common/text.h"
#include "drivers/arm/jtag.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kOtp, kEcc };

bool HasOtp(const Device& device) {
  return device.Slot(kOtp).name == "OTP";
}

struct PllSetting {
  std::uint32_t oscillator, systemClock, word1, word2;
};

constexpr PllSetting kPllSettings[] = {
    {4000000, 48000000, 0x21015F00, 0x3FC0723D},  {5000000, 48000000, 0x20015F00, 0x3FC0783D},
    {6000000, 48000000, 0x21025F00, 0x3FC0723D},  {7000000, 48000000, 0x20015F00, 0x3FC07C3D},
    {8000000, 48000000, 0x21035F00, 0x3FC0723D},  {9000000, 48000000, 0x21025F00, 0x3FC0743D},
    {10000000, 48000000, 0x21045F00, 0x3FC0723D}, {11000000, 48033333, 0x21048200, 0x3FC0743D},
    {12000000, 48000000, 0x21055F00, 0x3FC0723D}, {13000000, 47937500, 0x21037500, 0x3FC0763D},
    {14000000, 48000000, 0x21065F00, 0x3FC0723D}, {15000000, 48000000, 0x21045F00, 0x3FC0743D},
    {16000000, 48000000, 0x21075F00, 0x3FC0723D}, {17000000, 48025000, 0x21047000, 0x3FC0763D},
    {18000000, 48000000, 0x21085F00, 0x3FC0723D}, {19000000, 47975000, 0x21096400, 0x3FC0723D},
    {20000000, 48000000, 0x21095F00, 0x3FC0723D}, {21000000, 48000000, 0x21065F00, 0x3FC0743D},
    {22000000, 48000000, 0x210A5F00, 0x3FC0723D}, {23000000, 48090909, 0x210A5B00, 0x3FC0723D},
    {24000000, 48000000, 0x210B5F00, 0x3FC0723D}, {25000000, 48000000, 0x21045F00, 0x3FC0783D},
    {26000000, 48000000, 0x210C5F00, 0x3FC0723D}, {27000000, 48000000, 0x21085F00, 0x3FC0743D},
    {28000000, 48000000, 0x210D5F00, 0x3FC0723D}, {29000000, 48333333, 0x21096300, 0x3FC0743D},
    {30000000, 48000000, 0x210E5F00, 0x3FC0723D}, {31000000, 48050000, 0x21095C00, 0x3FC0743D},
    {32000000, 48000000, 0x210F5F00, 0x3FC0723D}, {33000000, 48000000, 0x210A5F00, 0x3FC0743D},
    {34000000, 48000000, 0x21105F00, 0x3FC0723D}, {35000000, 48000000, 0x21065F00, 0x3FC0783D},
    {36000000, 48000000, 0x21115F00, 0x3FC0723D}, {37000000, 48035600, 0x21115D00, 0x3FC0723D},
    {38000000, 48000000, 0x21125F00, 0x3FC0723D}, {39000000, 48000000, 0x210C5F00, 0x3FC0743D},
    {40000000, 48000000, 0x21135F00, 0x3FC0723D}, {41000000, 48175000, 0x21135D00, 0x3FC0723D},
    {42000000, 48000000, 0x21145F00, 0x3FC0723D}, {43000000, 48119000, 0x21145D00, 0x3FC0723D},
    {44000000, 48000000, 0x21155F00, 0x3FC0723D}, {45000000, 48000000, 0x210E5F00, 0x3FC0743D},
    {46000000, 48000000, 0x21165F00, 0x3FC0723D}, {47000000, 48021700, 0x21165D00, 0x3FC0723D},
    {48000000, 48000000, 0x21175F00, 0x3FC0723D}, {49000000, 48000000, 0x200D5F00, 0x3FC07C3D},
    {50000000, 48000000, 0x21185F00, 0x3FC0723D}, {51000000, 48000000, 0x21105F00, 0x3FC0743D},
    {52000000, 48000000, 0x21195F00, 0x3FC0723D}, {53000000, 47903800, 0x21195D00, 0x3FC0723D},
    {54000000, 48000000, 0x211A5F00, 0x3FC0723D}, {55000000, 48000000, 0x210A5F00, 0x3FC0783D},
    {56000000, 48000000, 0x211B5F00, 0x3FC0723D}, {57000000, 48000000, 0x21125F00, 0x3FC0743D},
    {58000000, 48000000, 0x211C5F00, 0x3FC0723D}, {59000000, 47810300, 0x211C5D00, 0x3FC0723D},
    {60000000, 48000000, 0x211D5F00, 0x3FC0723D}, {61000000, 47783300, 0x211D5D00, 0x3FC0723D},
    {62000000, 48000000, 0x211E5F00, 0x3FC0723D}, {63000000, 48000000, 0x21145F00, 0x3FC0743D},
    {64000000, 48000000, 0x211F5F00, 0x3FC0723D}, {65000000, 48000000, 0x210C5F00, 0x3FC0783D},
    {66000000, 48000000, 0x21205F00, 0x3FC0723D}, {67000000, 47712100, 0x21205D00, 0x3FC0723D},
    {68000000, 48000000, 0x21215F00, 0x3FC0723D}, {69000000, 48000000, 0x21165F00, 0x3FC0743D},
    {70000000, 48000000, 0x21225F00, 0x3FC0723D}, {71000000, 48178600, 0x21225E00, 0x3FC0723D},
    {72000000, 48000000, 0x21235F00, 0x3FC0723D}, {73000000, 48159700, 0x21235E00, 0x3FC0723D},
    {74000000, 48000000, 0x21245F00, 0x3FC0723D}, {75000000, 48000000, 0x21185F00, 0x3FC0743D},
    {76000000, 48000000, 0x21255F00, 0x3FC0723D}, {77000000, 48000000, 0x20155F00, 0x3FC07C3D},
    {78000000, 48000000, 0x21265F00, 0x3FC0723D}, {79000000, 48109000, 0x21265E00, 0x3FC0723D},
    {80000000, 48000000, 0x21275F00, 0x3FC0723D},
};
constexpr PllSetting kFixedPllSettings[] = {{8000000, 150000000, 0x20039500, 0x3FC0723D}};

std::span<const PllSetting> PllSettings(const Device& device) {
  if (device["C_OSC_ID"] == 1) return kPllSettings;
  return kFixedPllSettings;
}

std::vector<std::string> Oscillators(const Device& device) {
  std::vector<std::string> frequencies;
  for (const PllSetting& setting : PllSettings(device)) {
    frequencies.push_back(std::to_string(setting.oscillator));
  }
  return frequencies;
}

const PllSetting& ChosenPll(const Device& device) {
  const auto settings = PllSettings(device);
  const std::uint32_t oscillator = device.ConfNumber("ext_osc");
  const auto found = std::ranges::find(settings, oscillator, &PllSetting::oscillator);
  return found != settings.end() ? *found : settings.front();
}

std::string PllParameters(const Device& device) {
  const PllSetting& pll = ChosenPll(device);
  return Format("[%u h%08X h%08X]", pll.systemClock, pll.word1, pll.word2);
}

std::string SystemClock(const Device& device) {
  if (EqualsIgnoreCase(device.Conf("pll_mode"), "disable")) return device.Conf("ext_osc");
  return std::to_string(ChosenPll(device).systemClock);
}

std::vector<Control> Controls() {
  const char *clock = "Clock Settings", *special = "Special Options",
             *security = "Security Options";
  return Join(
      JtagControls(),
      {{clock, "ext_osc", "External oscillator frequency (Hz)", OneOfOrFirst(Oscillators)},
       {clock, "pll_mode", "PLL mode", OneOfOrFirst({"enable", "disable"})},
       {clock, "pll_pars", "PLL parameters", Shown(PllParameters)},
       {clock, "sysclk", "System clock frequency (Hz)", Shown(SystemClock)},
       {special,
        "prg_mode",
        "Programming mode",
        OneOfOrFirst({"auto_ecc_generation", "data_only"}),
        {},
        "DataOnly:\nPrograms only the data buffer\n"
        "AutoEccGeneration:\nPrograms the data buffer and auto generates and programs the ECC."},
       {security,
        "password_mode",
        "Password mode",
        OneOfOrFirst({"disable", "enable"}),
        {},
        "This MCU function prevents the Flash memory from being read out by anyone other than the "
        "user.\n"
        "The security code written to the OTP memory of the MCU must match the security code set "
        "in this dialog box.\n"
        "The security code locations for this MCU are from hF0000000 to hF000000F."},
       {security, "password_src", "Password verification from", OneOfOrFirst({"file", "constant"})},
       PasswordValue(security)});
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = JtagDriver();
  driver.keys.push_back({'K', {"PKC_Filename"}});
  driver.groups = Join(kStandardGroups, {{"Clock Settings", "Target Clock Settings"},
                                         {"Special Options"},
                                         {"Security Options", {}, HasOtp}});
  driver.controls = Controls();

  const CommandMemory otp{"otp", kOtp}, ecc{"ecc", kEcc};
  // clang-format off
  driver.commands = Join(JtagFlashRows(), {
      Row("PROGRAM_OTP", kProgram, otp, "Program OTP memory"),
      Row("VERIFY_OTP_READ", kVerify, otp, "Verify OTP memory (Readout method)"),
      Row("READ_OTP", kRead, otp, "Read OTP memory"),

      Row("BLANKCHECK_ECC", kBlankCheck, ecc, "Blank Check ECC memory", true),
      Row("PROGRAM_ECC", kProgram, ecc, "Program ECC memory", true),
      Row("VERIFY_ECC_READ", kVerify, ecc, "Verify ECC memory (Readout method)", true),
      Row("READ_ECC", kRead, ecc, "Read ECC memory"),
  });
  // clang-format on
  const Condition usual = KeyIs("DrvOP_ID", {0x100, 0x200, 0x400, 0x500});
  driver.commandTables = {
      {KeyIs("DrvOP_ID", {0x300}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH PROGRAM_FLASH* PROGRAM_ECC "
       "VERIFY_FLASH_READ* VERIFY_ECC_READ READ_FLASH READ_ECC RUN"},
      {Both(usual, HasOtp),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH PROGRAM_OTP VERIFY_OTP_READ READ_OTP BLANKCHECK_ECC* "
       "PROGRAM_ECC* VERIFY_ECC_READ* READ_ECC RUN"},
      {usual,
       "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH BLANKCHECK_ECC* PROGRAM_ECC* VERIFY_ECC_READ* READ_ECC RUN"}};

  driver.answers = {.groups = {{.name = "flash", .runs = SlotRuns(kFlash)},
                               {.name = "ecc", .runs = SlotRuns(kEcc)},
                               {.name = "otp", .runs = SlotRuns(kOtp), .when = HasOtp}},
                    .anyNameHasRuns = true};
  return driver;
}

}  // namespace qz::driver
