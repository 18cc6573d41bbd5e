// STM32WB and STM32WLE radio controllers on SWD. The STM32WB ones also hold firmware of their
// maker: the upgrade services (FUS) and the wireless stack (WS).
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kOption, kOtp };

// The maker's firmware goes through the flash memory; its data lies elsewhere in the image.
struct Firmware {
  const char* name;
  std::uint32_t source;

  RangeList Blocks() const {
    return [address = source](const Device& device) {
      std::vector<SectorRange> blocks = SlotBlocks(kFlash)(device);
      const std::uint32_t start = SlotStart(kFlash)(device);
      for (SectorRange& block : blocks) block.source = address + (block.start - start);
      return blocks;
    };
  }
  CommandRow Step(std::string row, const MemoryStep& step, const char* caption) const {
    CommandRow command = Row(std::move(row), step, {name, kFlash}, caption);
    command.lines.back() = Ranges(step.keyword, name, Blocks(), step.source);
    return command;
  }
  MemoryGroup Group(const char* description) const {
    return {name, SlotRuns(kFlash), description, HexText(source)};
  }
};
constexpr Firmware kUpgradeServices{"fus", 0x18000000}, kWirelessStack{"ws", 0x28000000};

}  // namespace

DriverDefinition DefineDriver() {
  const Condition hasFirmware = KeyIs("DrvOP_ID", {0x100});
  DriverDefinition driver =
      CortexMDriver({},
                    {{"FLASH", "flash", kFlash, "FLASH memory"},
                     {"OPT", "option", kOption, "OPTION memory", "Option Bytes memory"},
                     {"OTP", "otp", kOtp, "OTP memory"}},
                    {});

  const CommandMemory flash{"flash", kFlash};
  const MemoryStep verifyCrc{
      {"// Verifies %s memory (crc method)"}, "verify -v chks", WithSource, "crc"};
  const MemoryStep readCrc{{"// Reads back %s memory (crc method)", kVolatileComment, kVolatileOut},
                           "read -v crc"};
  Find(driver.commands, "READ_FLASH_CRC").lines = On(readCrc, flash);
  CommandRow& run = Find(driver.commands, "RUN");
  run.lines = {"// Run the user code", Command("run -d 3000")};
  run.when = Not(hasFirmware);
  CommandRow delayedRun = run;
  delayedRun.keyword = "run -d 3000";
  delayedRun.when = hasFirmware;
  // clang-format off
  driver.commands = Join(driver.commands, {
      Row("VERIFY_FLASH_CRC", verifyCrc, flash, "Verify FLASH memory (crc method)"),
      delayedRun,
      kUpgradeServices.Step("PROGRAM_FUS", kProgram, "Upgrade FUS"),
      kWirelessStack.Step("ERASE_WS", kErase, "Delete Wireless Stack"),
      kWirelessStack.Step("PROGRAM_WS", kProgram, "Install/Upgrade Wireless Stack"),
      {"READ_FUS_INFO", 0, "read", "-", kReadGroup, "fus_info", false, "Read FUS info",
       {"// Read FUS Info", kVolatileOut, Ranges("read", "fus_info", OneRange(BehindChecksums({kFlash}), 0, 8))}},
      {"RUN_WS", 1, "run -m ws", "-", kEveryGroup, "ws", false, "Run Wireless Stack",
       {"// Run the user code", Command("run -m ws")}},
  });
  // clang-format on
  const std::string memories =
      "ERASE_FLASH BLANKCHECK_FLASH* PROGRAM_FLASH* VERIFY_FLASH_READ* VERIFY_FLASH_CRC READ_FLASH "
      "READ_FLASH_CRC BLANKCHECK_OTP PROGRAM_OTP VERIFY_OTP_READ READ_OTP "
      "PROGRAM_OPT VERIFY_OPT_READ READ_OPT RUN";
  driver.commandTables = {
      {hasFirmware,
       "PPS_ON CONNECT* ERASE_ALL* PROGRAM_FUS ERASE_WS PROGRAM_WS READ_FUS_INFO RUN_WS " +
           memories},
      {KeyIs("DrvOP_ID", {0x200}), "PPS_ON CONNECT* ERASE_ALL* " + memories}};

  driver.answers.groups = Join(driver.answers.groups, {kUpgradeServices.Group("FUS"),
                                                       kWirelessStack.Group("Wireless Stack")});
  driver.answers.names = [hasFirmware](const Device& device) {
    const std::vector<std::string> names = SlotNames(4)(device);
    return hasFirmware(device) ? Join(names, {kUpgradeServices.name, kWirelessStack.name}) : names;
  };
  return driver;
}

}  // namespace qz::driver
