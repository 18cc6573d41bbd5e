// Cortex-M controllers of many makers on SWD.
#include <string>
#include <utility>
#include <vector>

#include "common/text.h"
#include "drivers/arm/clock_settings.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

// What the slots after the flash memory hold depends on the family: option bytes or user data in
// the second one, then OTP memory, lock bits, the firmware of a secure element ...
enum Slot { kFlash, kUser, kExtra, kBoot };

// Families with rules of their own.
const Condition kStellaris = KeyIs("DrvOP_ID", {0x700});
const Condition kStm32L0 = KeyIs("DrvOP_ID", {0x1200});
const Condition kStm32H7 = KeyIs("DrvOP_ID", {0x1800});
const Condition kStm32U5 = KeyIs("DrvOP_ID", {0x2300});
const Condition kStm32L4 = KeyIs("DrvOP_ID", {0x1500});
const Condition kOlderEmber = KeyIs("DrvOP_ID", {0x500, 0x600});
const Condition kSecureElement = KeyIs("DrvOP_ID", {0x1F00});

bool HasSupplyModes(const Device& device) {
  return kStm32L0(device) || kStm32H7(device);
}

// The secure element's firmware tells by its ID what the element can do.
bool HasAesKey(const Device& device) {
  return kSecureElement(device) && device.Slot(kExtra).id != 0;
}

const Condition kBootMemory = Both(KeyIs("DrvOP_ID", {0x1300, 0x1E00}), HasInSlot(kBoot, "BOOT"));

std::vector<std::string> InternalOscillators(const Device& device) {
  switch (device["C_OSC_ID"]) {
    case 1:
      return {"16000000"};
    case 2:
    case 3:
      return {"12000000"};
    default:
      return {"12000000", "16000000"};
  }
}

std::vector<std::string> OscillatorSources(const Device& device) {
  if (device["C_OSC_ID"] == 3 && PllIsOff(device)) return {"external"};
  return {"external", "internal"};
}

std::vector<std::string> SupplyModes(const Device& device) {
  if (kStm32L0(device)) return {"disable", "enable"};
  if (EqualsIgnoreCase(device.Text("FamilyName"), "STM32H7xQ")) {
    return {"disable", "ldo", "direct_smps"};
  }
  return {"disable", "ldo"};
}

std::string SupplyNotes(const Device& device) {
  const std::string rule(79, '-');
  if (kStm32L0(device)) {
    return "Choose one of the following options:\n" + rule +
           " \n-> disable: The PLL is bypassed.\n"
           "-> enable: The PLL will be used as the system clock source.\n" +
           rule + " \n";
  }
  return "Specifies the Power Supply source.\nChoose one of the following options:\n" + rule +
         "\n -> disable: The PLL is bypassed.\n"
         " -> direct_smps: The SMPS supplies the Vcore Power\n\t  Domains.The LDO is Bypassed.\n"
         " -> ldo: The LDO regulator supplies the Vcore Power\n"
         "\t  Domains.The SMPS regulator is Bypassed.\n" +
         rule + "\n";
}

std::vector<Control> SecurityControls() {
  const char* group = "Security";
  const std::string rule(79, '-');
  return {{group,
           "unlock_rdp1",
           "Unlock RDP1 (OEM1 key)",
           OneOfOrFirst({"disable", "enable"}),
           {},
           "The RDP regression from level 1 to level 0 can be blocked against unauthorized users. "
           "The 64-bit password set in this dialog box must match the OEM1 key provisioned on the "
           "device."},
          {group,
           "oem1_password_src",
           "OEM1 Password verification from",
           OneOfOrFirst({"file", "constant"}),
           {},
           "Choose one of the following options:\n" + rule +
               "\n -> constant: enter the 64-bit password in the text box below.\n"
               " -> file: the 64-bit password is loaded from\n"
               "          the image file in the range h40022060 - h40022067.\n" +
               rule + "\n"},
          {group, "oem1_password_value", "OEM1 Password value",
           Bracketed("Wrong ID Code string: the right syntax is [PWD0 PWD1]")}};
}

// The controls that a host shows depend on the groups; by name it reaches the clock and security
// controls of every device without supply modes.
std::vector<Control> OwnControls() {
  const Condition others = Not(HasSupplyModes);
  return Join(OnlyFor<Control>(kStellaris, ClockControls(InternalOscillators, OscillatorSources)),
              OnlyFor<Control>(Both(others, Not(kStellaris)), ClockControls()),
              OnlyFor<Control>(others, SecurityControls()));
}

// The OTP memory and the keys of a secure element are no memories of the device section. Their data
// has places of its own in the image.
constexpr std::uint32_t kOtpSource = 0x11000000, kSignKeySource = 0x12000000,
                        kCommandKeySource = 0x13000000, kAesKeySource = 0x14000000;

std::vector<CommandRow> SecureElementRows() {
  const CommandMemory signKey{"pub_sign_key", OneRange(kSignKeySource, 0, 0x40)},
      commandKey{"pub_cmd_key", OneRange(kCommandKeySource, 0, 0x40)},
      aesKey{"aes_128_key", OneRange(kAesKeySource, 0, 0x10)};
  const auto step = [](const char* title, const char* keyword, const char* option = "-") {
    return MemoryStep{{title}, keyword, WithSource, option};
  };
  const auto security = [](const char* name, const char* keyword, const std::string& caption) {
    return CommandRow{name,  1,           keyword,
                      "-",   kEveryGroup, "-",
                      false, caption,     {("// " + caption).c_str(), Command(keyword)}};
  };
  // clang-format off
  return {
      Row("PROGRAM_SE", kProgram, {"se", kExtra}, "SE Firmware Upgrade"),
      Row("PROGRAM_PUB_SIGN_KEY", step("// Program Public Sign Key", "program"), signKey, "Program Public Sign Key"),
      Row("VERIFY_PUB_SIGN_KEY", step("// Verify Public Sign Key", "verify", "read"), signKey, "Verify Public Sign Key", false, HasAesKey),
      Row("VERIFY_PUB_SIGN_KEY", step("// Verify Public Sign Key", "verify"), signKey, "Verify Public Sign Key"),
      Row("READ_PUB_SIGN_KEY", step("// Read Public Sign Key", "read"), signKey, "Read Public Sign Key"),
      Row("PROGRAM_PUB_CMD_KEY", step("// Program Public Command  Key", "program"), commandKey, "Program Public Command Key"),
      Row("VERIFY_PUB_CMD_KEY", step("// Verify Public Command Key", "verify", "read"), commandKey, "Verify Public Command Key", false, HasAesKey),
      Row("VERIFY_PUB_CMD_KEY", step("// Verify Public Command Key", "verify"), commandKey, "Verify Public Command Key"),
      Row("READ_PUB_CMD_KEY", step("// Read Public Command Key", "read"), commandKey, "Read Public Command Key"),
      Row("PROGRAM_AES_KEY", step("// Program AES Key", "program"), aesKey, "Program AES-128 Key", false, HasAesKey),
      security("ENA_DBG_UNLOCK", "enable_secure_debug_unlock", "Enable Secure Debug Unlock"),
      security("ENA_DBG_LOCK", "enable_debug_lock", "Enable Debug Lock"),
      security("DIS_DEV_ERASE", "disable_device_erase", "Disable Device Erase"),
  };
  // clang-format on
}

const std::vector<SlotMemory> kMemories = {
    {"FLASH", "flash", kFlash, "FLASH memory"},
    {"UDATA", "udata", kUser, "User Data memory"},
    {"OPT", "option", kUser, "OPTION memory", "Option Bytes memory"},
    {"OTP", "otp", kExtra, "OTP memory"},
    {"LB", "lockbits", kExtra, "Lock Bits memory", "Lock-bits for memory protection"},
    {"DATA", "data", kExtra, "DATA memory", "User Data memory"},
    {"CIB", "cib", kExtra, "CIB (Customer Information Block)", "Customer Information Block"},
    {"CSD", "csd", kExtra, "CSD (Customer Spefic Data)", "CSD memory"},
    {"BOOT", "boot", kBoot, "Bootloader memory", "Boot memory"},
};

std::vector<CommandTable> CommandTables() {
  const auto family = [](std::vector<std::uint32_t> ids) { return KeyIs("DrvOP_ID", ids); };
  const std::string flash =
      "ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* READ_FLASH ";
  const std::string usual = "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* " + flash;
  const std::string options = "PROGRAM_OPT VERIFY_OPT_READ READ_OPT ";
  const std::string otpAndOptions =
      "READ_FLASH_CRC BLANKCHECK_OTP PROGRAM_OTP VERIFY_OTP_READ READ_OTP " + options;
  const std::string userData =
      "READ_FLASH_CRC ERASE_UDATA BLANKCHECK_UDATA* PROGRAM_UDATA* VERIFY_UDATA_READ* READ_UDATA "
      "READ_UDATA_CRC ";
  const std::string lockBits = "ERASE_LB BLANKCHECK_LB* PROGRAM_LB* VERIFY_LB_READ* READ_LB ";
  return {
      {family({0x100, 0x800, 0xE00, 0x1700}),
       usual + "ERASE_OPT BLANKCHECK_OPT " + options + "RUN"},
      {family({0x200, 0xA00, 0x1500, 0x1A00, 0x1B00, 0x1C00, 0x2000, 0x2200, 0x2300, 0x2400}),
       usual + otpAndOptions + "RUN"},
      {family({0x300, 0x400, 0x700, 0xC00, 0xD00, 0xF00, 0x1100, 0x1400, 0x1600, 0x1900}),
       "PPS_ON CONNECT* CONNECT_TEST ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH RUN"},
      {kOlderEmber,
       usual + "ERASE_OPT " + options + "BLANKCHECK_CSD PROGRAM_CSD VERIFY_CSD_READ READ_CSD RUN"},
      {family({0x900, 0x1200}),
       usual + "ERASE_DATA BLANKCHECK_DATA* PROGRAM_DATA VERIFY_DATA_READ READ_DATA " + options +
           "RUN"},
      {family({0x1000}),
       usual + "ERASE_CIB BLANKCHECK_CIB PROGRAM_CIB VERIFY_CIB_READ READ_CIB RUN"},
      {kBootMemory,
       "PPS_ON CONNECT* ERASE_ALL* " + flash + userData +
           "ERASE_BOOT BLANKCHECK_BOOT PROGRAM_BOOT VERIFY_BOOT_READ READ_BOOT READ_BOOT_CRC " +
           lockBits},
      {family({0xB00, 0x1300, 0x1E00}), usual + userData + lockBits + "RUN"},
      {Both(kStm32H7, HasInSlot(kExtra, "OTP")), usual + otpAndOptions + "RUN"},
      {kStm32H7, usual + options + "RUN"},
      {Both(kSecureElement, [](const Device& device) { return device.Slot(kExtra).id <= 2; }),
       "PPS_ON CONNECT* ERASE_ALL PROGRAM_SE ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
       "VERIFY_FLASH_READ* READ_FLASH READ_FLASH_CRC ERASE_UDATA BLANKCHECK_UDATA PROGRAM_UDATA "
       "VERIFY_UDATA_READ READ_UDATA READ_UDATA_CRC PROGRAM_PUB_SIGN_KEY VERIFY_PUB_SIGN_KEY "
       "READ_PUB_SIGN_KEY PROGRAM_OTP VERIFY_OTP_READ READ_OTP PROGRAM_AES_KEY "
       "PROGRAM_PUB_CMD_KEY VERIFY_PUB_CMD_KEY READ_PUB_CMD_KEY ENA_DBG_UNLOCK ENA_DBG_LOCK "
       "DIS_DEV_ERASE"},
  };
}

// A host lists the runs by their addresses; some devices have the option bytes of their second bank
// below those of the first one.
RunList ByAddress(RunList runs) {
  return [runs = std::move(runs)](const Device& device) {
    std::vector<SectorRun> ordered = runs(device);
    if (ordered.size() == 2 && ordered[0].start > ordered[1].start) {
      std::swap(ordered[0], ordered[1]);
    }
    return ordered;
  };
}

MemoryGroup KeyArea(const char* name, std::uint32_t source, std::uint32_t size) {
  return {.name = name, .runs = OneRun(0, size), .sourceAddress = HexText(source), .runEnd = ";"};
}

std::vector<std::string> MemoryNames(const Device& device) {
  std::vector<std::string> names = SlotNames(4)(device);
  if (kSecureElement(device)) names = Join(names, {"otp", "pub_sign_key", "pub_cmd_key"});
  if (HasAesKey(device)) names.push_back("aes_128_key");
  return names;
}

// Completes the groups of the memories in slots.
void DescribeMemories(std::vector<MemoryGroup>& groups) {
  for (MemoryGroup& group : groups) group.runs = ByAddress(group.runs);

  const auto ofElement = [](auto inElement, auto elsewhere) {
    return [=](const Device& device) {
      return kSecureElement(device) ? inElement(device) : elsewhere(device);
    };
  };
  const Value otpSize = [](const Device& device) { return HasAesKey(device) ? 0x18 : 4; };
  MemoryGroup& otp = Find(groups, "otp");
  otp.runs = ofElement(OneRun(0, otpSize), otp.runs);
  otp.sourceAddress = ofElement(HexText(kOtpSource), Text());
  otp.runEnd = ofElement(Text(";"), Text(" "));

  groups = Join(groups, {{"se", ByAddress(SlotRuns(kFlash)), "SE firmware", "h10000000"},
                         {"sysm", ByAddress(SlotRuns(kBoot)), "SYS memory"},
                         KeyArea("pub_sign_key", kSignKeySource, 0x40),
                         KeyArea("pub_cmd_key", kCommandKeySource, 0x40),
                         KeyArea("aes_128_key", kAesKeySource, 0x10)});
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = CortexMDriver({.layout = 0x01020000}, kMemories, OwnControls());
  driver.groups = Join(kStandardGroups, {{"Clock Settings", "Target Clock Settings", kStellaris},
                                         {"Security", "RDP Regression", kStm32U5},
                                         {"Advanced", {}, Not(kStellaris)}});
  Find(driver.controls, "skip_erase_if_blank").initial = [](const Device& device) {
    return kStm32L4(device) ? "disable" : "enable";
  };
  driver.controls.push_back(
      {.group = "Advanced",
       .name = "pll_mode",
       .caption = "PLL mode",
       .rule = OneOfOrFirst(SupplyModes),
       .initial = [](const Device& device) { return SupplyModes(device).back(); },
       .notes = SupplyNotes,
       .when = HasSupplyModes});

  driver.commands = Join(driver.commands, SecureElementRows());
  Find(driver.commands, "ERASE_FLASH").hostWrites = [](const Device& device) {
    return kStm32L0(device) ? 0 : 1;
  };
  Find(driver.commands, "ERASE_OPT").caption = [](const Device& device) {
    return kOlderEmber(device) ? "Erase OPTION and CSD memory" : "Erase OPTION memory";
  };
  Find(driver.commands, "ERASE_ALL").caption = [](const Device& device) {
    const bool several = kOlderEmber(device) || kSecureElement(device) || kBootMemory(device);
    return several ? "Unprotect and Erase all memories" : "Unprotect and Erase FLASH memory";
  };
  driver.commandTables = CommandTables();
  DescribeMemories(driver.answers.groups);
  driver.answers.names = MemoryNames;
  return driver;
}

}  // namespace qz::driver
