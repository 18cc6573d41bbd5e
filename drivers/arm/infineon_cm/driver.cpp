// PSoC 4 and related controllers on SWD.
#include "common/text.h"
#include "drivers/arm/psoc.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kChecksum, kProtection, kSupervisoryFlash, kDataFlash };

// Without a reset pin: only switching the supply brings these devices into programming mode.
bool HasNoReset(const Device& device) {
  return device["FamilyID"] == 12;
}

std::uint32_t UsedMemories(const Device& device) {
  return device["Mem_N"] & 0xFF;
}
bool HasDataFlash(const Device& device) {
  return UsedMemories(device) == 5;
}

// The host may not offer the supervisory flash of this family. Its commands have their own lines.
bool IsHidden(const std::string& memory, const Device& device) {
  return device["FamilyID"] == 11 && EqualsIgnoreCase(memory, "sflash");
}
bool OffersSupervisoryFlash(const Device& device) {
  const std::string& memory = device.Slot(kSupervisoryFlash).name;
  return EqualsIgnoreCase(memory, "sflash") && !IsHidden(memory, device);
}
bool HasSupervisoryFlashRows(const Device& device) {
  return UsedMemories(device) != 3 && !HasDataFlash(device);
}

std::vector<std::string> MemoryNames(const Device& device) {
  std::vector<std::string> names = SlotNames(5)(device);
  std::erase_if(names, [&device](const std::string& name) { return IsHidden(name, device); });
  names.push_back("devid");
  return names;
}

// The whole memory as one run, an empty one where the device doesn't have it.
MemoryGroup Group(const char* name, Slot slot, const char* description) {
  return {.name = name,
          .runs =
              [slot](const Device& device) {
                const std::vector<SectorRun> total = SlotTotal(slot)(device);
                return total.empty() ? std::vector<SectorRun>{{1, 0, 0}} : total;
              },
          .description = description,
          .checksum = slot == kFlash ? "1 1 h00" : ""};
}

std::vector<Control> AdaptedToFamily(std::vector<Control> controls) {
  for (const char* time : {"rstup_time", "rstdw_time"}) {
    Find(controls, time).initial = [](const Device& device) {
      return HasNoReset(device) ? "10" : "100";
    };
  }
  Control& upTime = Find(controls, "pps_uptime");
  upTime.caption = [](const Device& device) {
    return HasNoReset(device) ? "Power up time (microseconds)" : "Power up time (ms)";
  };
  upTime.notes = [](const Device& device) {
    return HasNoReset(device)
               ? "For this device only the Power Cycle Programming Mode is supported (no XRES "
                 "pin).\nIn multi-site programming, an add-on hardware is required in order to "
                 "control the SxPPS (power supply).\nPlease contact our technical support for "
                 "more details."
               : "";
  };
  return controls;
}

}  // namespace

DriverDefinition DefineDriver() {
  StandardControls controls = StructuredControls();
  controls.resetDriveDefault = [](const Device& device) {
    return HasNoReset(device) ? "pushpull" : "opendrain";
  };
  controls.entryDefault = "por";
  controls.entryNotes = std::string(kEntryNotes) + " (suggested)";
  DriverDefinition driver = PsocDriver(
      controls, {.layout = 0x01020000, .deviceId = {"FamilyID"}, .kernel = kKernelAddresses});
  driver.keys.push_back({'K', {"PKC_Filename"}});
  driver.controls = AdaptedToFamily(driver.controls);

  const CommandMemory flash{"flash", kFlash}, checksum{"chks", kChecksum},
      protection{"prot", kProtection}, data{"wflash", kDataFlash};
  CommandMemory supervisory{"sflash", kSupervisoryFlash};
  supervisory.when = OffersSupervisoryFlash;
  const auto caption = [](const char* withDataFlash, const char* without) {
    return [=](const Device& device) { return HasDataFlash(device) ? withDataFlash : without; };
  };
  MemoryStep readChecksum = kReadChecksum;
  readChecksum.comments.push_back(
      "// The Checksum SROM API computes the checksum of the combined user and privileged rows");
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      VerifySiliconIdRow("Verify Silicon ID with HEX file (h90500002)", true),
      EraseAllRow("flash", "Erase Chip"),

      Row("PROGRAM_FLASH", kProgram, flash, caption("Program Code FLASH memory", "Program FLASH memory"), true),
      Row("VERIFY_FLASH_READ", kVerify, flash,
          caption("Verify Code FLASH memory (Readout method, optional)", "Verify FLASH memory (Readout method, optional)"), true),

      Row("PROGRAM_WFLASH", kProgram, data, "Program Data FLASH memory", false, HasDataFlash),
      Row("VERIFY_WFLASH_READ", kVerify, data, "Verify Data FLASH memory", false, HasDataFlash),

      Row("PROGRAM_PROT", kProgram, protection, "Program Protection Settings", true),
      Row("VERIFY_PROT", kVerify, protection, "Verify Protection Settings", true),
      Row("VERIFY_FLASH_CHKS", kVerifyChecksum, checksum, "Verify Checksum with HEX file (h90300000)", true),

      Row("PROGRAM_SFLASH", kProgram, supervisory, "Program SFLASH memory (optional)", false, HasSupervisoryFlashRows),
      Row("VERIFY_SFLASH_READ", kVerify, supervisory, "Verify SFLASH memory (optional)", false, HasSupervisoryFlashRows),

      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("READ_FLASH_CHKS", readChecksum, flash, "Read FLASH memory (Checksum method)"),
  };
  // clang-format on

  driver.answers = {.groups = {Group("flash", kFlash, "Code FLASH memory"),
                               Group("chks", kChecksum, "Device Checksum"),
                               Group("prot", kProtection, "Protection Settings"),
                               Group("sflash", kSupervisoryFlash, "Supervisory FLASH memory"),
                               Group("wflash", kDataFlash, "Data FLASH memory"),
                               {.name = "devid",
                                .runs = OneRun(0, 4),
                                .description = "Silicon ID area",
                                .sourceAddress = HexText(kSiliconIdInFile),
                                .runEnd = ";"}},
                    .names = MemoryNames,
                    .otherChecksum = "0 0 h00"};
  driver.requirements = {.ruleLength = 79, .slots = 4, .closingRule = true};
  return driver;
}

}  // namespace qz::driver
