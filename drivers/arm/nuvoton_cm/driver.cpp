// Nuvoton M0A21 and M0A23 controllers on SWD.
#include <map>

#include "common/text.h"
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

// With the custom wiring some of the programmer's lines take the place of another one.
std::string LineWiredAs(const Device& device, const std::string& line) {
  static const std::map<std::string, std::string> kCustomWiring = {
      {"sxl01", "SxL05"}, {"sxl02", "SxL06"}, {"sxl05", "SxL02"}, {"sxl06", "SxL03"}};
  if (!EqualsIgnoreCase(device.Conf("isp_connections_mapping"), "custom1")) return line;
  const auto wired = kCustomWiring.find(ToLower(line));
  return wired != kCustomWiring.end() ? wired->second : line;
}

}  // namespace

DriverDefinition DefineDriver() {
  StandardControls controls = SwdControls();
  controls.entryNotes = std::string(kEntryNotes) + "\n";
  DriverDefinition driver = DriverWithMemoryCount(NewerSections(), controls);
  driver.groups.push_back({"Advanced Options"});
  driver.controls.push_back({"Advanced Options", "isp_connections_mapping",
                             "ISP connections mapping", OneOfOrFirst({"default", "custom1"})});

  const CommandMemory aprom{"aprom", 0}, ldrom{"ldrom", 1}, user{"user_cfg", 2};
  // clang-format off
  driver.commands = {
      PowerOnRow("aprom", true),
      ConnectRow("aprom"),
      EraseAllRow("aprom", "Unprotect and chip erase"),
      Row("ERASE_APROM", kEraseThis, aprom, "Erase APROM memory", true),
      Row("BLANKCHECK_APROM", kBlankCheck, aprom, "Blank Check APROM memory", true),
      Row("PROGRAM_APROM", kProgram, aprom, "Program APROM memory", true),
      Row("VERIFY_APROM_READ", kVerifyReadout, aprom, "Verify APROM memory (readout method)", true),
      Row("READ_APROM", kRead, aprom, "Read APROM memory"),
      Row("ERASE_LDROM", kEraseThis, ldrom, "Erase LDROM memory"),
      Row("BLANKCHECK_LDROM", kBlankCheck, ldrom, "Blank Check LDROM memory"),
      Row("PROGRAM_LDROM", kProgram, ldrom, "Program FLASH memory"),
      Row("VERIFY_LDROM_READ", kVerifyReadout, ldrom, "Verify LDROM memory (readout method)"),
      Row("READ_LDROM", kRead, ldrom, "Read LDROM memory"),
      Row("ERASE_USER_CFG", kEraseThis, user, "Erase User Configuration memory"),
      Row("PROGRAM_USER_CFG", kProgram, user, "Program User Configuration memory"),
      Row("VERIFY_USER_CFG_READ", kVerifyReadout, user, "Verify User Configuration memory (readout method)"),
      Row("READ_USER_CFG", kRead, user, "Read User Configuration memory"),
      Row("READ_APROM_CRC", kReadCrc, aprom, "Read APROM memory (crc method)"),
      Row("READ_LDROM_CRC", kReadCrc, ldrom, "Read LDROM memory (crc method)"),
  };
  // clang-format on

  const auto group = [](const char* name, int slot, const char* description) {
    return MemoryGroup{
        .name = name, .runs = SlotRuns(slot), .description = description, .bitSize = "8"};
  };
  driver.answers.groups = {group("aprom", 0, "Application ROM and Data Flash memory"),
                           group("ldrom", 1, "Loader ROM memory"),
                           group("user_cfg", 2, "User Configuration memory")};
  driver.answers.anyNameHasRuns = true;
  driver.signals.wiredAs = LineWiredAs;
  return driver;
}

}  // namespace qz::driver
