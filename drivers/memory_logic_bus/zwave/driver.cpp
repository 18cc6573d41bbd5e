// Z-Wave 500 controllers and modules on SPI.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

// An image file holds the lock bits behind the flash memory, and the NVR behind them. Family 0 has
// places of its own.
std::uint32_t LockBitsSource(const Device& device) {
  return device["IdFamily"] == 0 ? 0x10100
                                 : device["Memory_0_StartAddress"] + device["Memory_0_Size"];
}
std::uint32_t NvrSource(const Device& device) {
  return device["IdFamily"] == 0 ? 0x10000 : LockBitsSource(device) + device["Memory_2_Size"];
}

MemoryStep Step(const char* keyword, Source source = WithSource) {
  return {{}, keyword, source, {}, 1};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'L', {"ID"}},
                 {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"FOSC_min", "FOSC_max", "FOSC_def", "VDD_min", "VDD_max", "VDD_def"}},
                 {'L',
                  {"Memory_0_Type", "Memory_0_Size", "Memory_0_PageSize", "Memory_0_StartAddress",
                   "Memory_1_Type", "Memory_1_Size", "Memory_1_StartAddress", "Memory_2_Type",
                   "Memory_2_Size", "Memory_2_StartAddress"}},
                 {'L', {"Signature_min", "Signature_max", "Bitrate_max", "IdFamily"}}};

  driver.controls = Join(
      MakeStandardControls(
          {.vddMin = "VDD_min", .vddMax = "VDD_max", .vddDef = "VDD_def", .protocols = {"SPI"}}),
      {BitrateRange(100000, AtMost("Bitrate_max", 35000000),
                    Decimal(AtMost("Bitrate_max", 4000000)), "Bitrate (Hz)")});

  const CommandMemory flash{"flash", OneRange("Memory_0_StartAddress", "Memory_0_Size")},
      nvr{"nvr", OneRange(NvrSource, "Memory_1_StartAddress", "Memory_1_Size")},
      lockBits{"lockbits", OneRange(LockBitsSource, "Memory_2_StartAddress", "Memory_2_Size")};
  const MemoryStep blankCheck = Step("blankcheck", NoSource), program = Step("program"),
                   verify = Step("verify -v read"), read = Step("read");
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash", "Backup NVR and Chip erase (FLASH,NVR,lockbits)", true, "// Backup NVR and Chip erase (FLASH,NVR,lockbits)"),
      Row("ERASE_FLASH", Step("erase", NoSource), flash, "Erase FLASH memory"),
      Row("BLANKCHECK_FLASH", blankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", program, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", verify, flash, "Verify FLASH memory (readout method)", true),
      Row("VERIFY_FLASH_CRC", Step("verify -v crc"), flash, "Verify FLASH memory (CRC-32 check method)"),
      Row("READ_FLASH", read, flash, "Read FLASH memory"),
      {"TXCALIBRATE", 1, "calibrate", "-", kEveryGroup, "nvr", false, "TX calibration (TXCAL1 & TXCAL2)", {"// TX calibration (TXCAL1 & TXCAL2)", Command("calibrate")}},
      Row("BLANKCHECK_INFODATA", blankCheck, nvr, "Blank Check NVR memory", true),
      Row("PROGRAM_INFODATA", program, nvr, "Program/Restore NVR memory", true),
      Row("VERIFY_INFODATA_READ", verify, nvr, "Verify NVR memory", true),
      Row("READ_INFODATA", read, nvr, "Read NVR memory"),
      Row("BLANKCHECK_LOCKBITS", blankCheck, lockBits, "Blank Check Lockbits memory", true),
      Row("PROGRAM_LOCKBITS", program, lockBits, "Program Lockbits memory", true),
      Row("VERIFY_LOCKBITS_READ", verify, lockBits, "Verify Lockbits memory (readout method)", true),
      Row("READ_LOCKBITS", read, lockBits, "Read Lockbits memory"),
  };
  // clang-format on

  driver.settings = {
      {"ver", {Hex({0x1000000})}},
      {"sig", {Hex({"Signature_min", "Signature_max"})}},
      {"map",
       {Hex({"Memory_0_Type", "Memory_0_Size", "Memory_0_PageSize", "Memory_0_StartAddress",
             "Memory_1_Type", "Memory_1_Size", "Memory_1_StartAddress", "Memory_2_Type",
             "Memory_2_Size", "Memory_2_StartAddress"})}},
      {"cpu", {Hex({"IdFamily"})}}};
  const auto line = [](const std::string& name, const Value& start, const Value& source,
                       const Value& size) {
    return RequirementsLine{name + ":   h%08X-h%08X   h%08X-h%08X",
                            Join(FirstAndLast(start, size), FirstAndLast(source, size))};
  };
  driver.requirements = {
      .ruleLength = 79,
      .lines = {{"  Memories    Target Address        Buffer Address"},
                line("     FLASH", "Memory_0_StartAddress", "Memory_0_StartAddress",
                     "Memory_0_Size"),
                line("  LOCKBITS", "Memory_2_StartAddress", LockBitsSource, "Memory_2_Size"),
                line("       NVR", "Memory_1_StartAddress", NvrSource, "Memory_1_Size")},
      .closingRule = true};
  return driver;
}

}  // namespace qz::driver
