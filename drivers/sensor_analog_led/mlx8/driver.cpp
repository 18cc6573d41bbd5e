// MLX81xxx controllers on their three-wire programming interface.
#include "drivers/framework/driver_definition.h"
#include "drivers/sensor_analog_led/mlx81.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"flash_start", "flash_end"}},
                 {'L', {"nvram1_start", "nvram1_end", "nvram2_start", "nvram2_end"}},
                 {'L', {"InterfaceID"}},
                 {'B', {"FamilyID"}}};
  driver.accept = Ascending({{"flash_start", "flash_end"},
                             {"nvram1_start", "nvram1_end"},
                             {"nvram2_start", "nvram2_end"}});

  const auto isMlx811 = KeyIs("FamilyID", {4});  // supplied through VS
  // Without its group "erase_bootloader" isn't shown, but a project can set it.
  driver.groups =
      Join(kStandardGroups, {{"Special Options", {}, Not(KeyIs("FamilyID", {0, 4, 5}))}});
  driver.controls =
      Join(MakeStandardControls({.resetDrive = false,
                                 .clockMin = 100000,
                                 .ppsDefault = Either(isMlx811, "12000", Decimal("VddDef")),
                                 .ppsUpTime = Either(isMlx811, "20", "10"),
                                 .protocols = {"MUST_MICE"}}),
           {BitrateList({"4000000", "3000000", "2000000", "1000000"}, "2000000", "Bitrate (Hz)"),
            {"Special Options", "erase_bootloader", "Erase Bootloader",
             OneOfOrFirst({"disable", "enable"})}});

  const CommandMemory flash{"flash", Between("flash_start", "flash_end")},
      nvram1{"nvram1", Between("nvram1_start", "nvram1_end")},
      nvram2{"nvram2", Between("nvram2_start", "nvram2_end")};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      EraseAllRow("flash", "Erase FLASH memory", true, "// Erase all memories"),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (readout method)", true),
      Mlx81VerifySignature("Verify FLASH memory (signature method)"),
      Row("PROGRAM_EE", {{"// Programs NVRAM1 memory"}, "program"}, nvram1, "Program NVRAM1 memory"),
      Row("PROGRAM_EE2", {{"// Programs NVRAM2 memory"}, "program"}, nvram2, "Program NVRAM2 memory"),
      Row("VERIFY_EE_READ", {{"// Verifies NVRAM1 memory (readout method)"}, "verify -v read"}, nvram1, "Verify NVRAM1 memory (readout method)"),
      Row("VERIFY_EE2_READ", {{"// Verifies NVRAM2 memory (readout method)"}, "verify -v read"}, nvram2, "Verify NVRAM2 memory (readout method)"),
      Row("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
      Row("READ_EE", {{"// Reads back NVRAM1 memory"}, "read"}, nvram1, "Read NVRAM1 memory"),
      Row("READ_EE2", {{"// Reads back NVRAM2 memory"}, "read"}, nvram2, "Read NVRAM2 memory"),
      Mlx81ReadSignature("Read FLASH memory (signature method)"),
  };
  // clang-format on
  // A host would write them for the whole memory.
  for (const char* name : {"VERIFY_FLASH_CHKS", "READ_FLASH_CHKS"}) {
    Find(driver.commands, name).hostWrites = 0;
  }

  driver.settings = {{"flash", {Bytes(4, {"flash_start", "flash_end"})}},
                     {"nvram1", {Bytes(4, {"nvram1_start", "nvram1_end"})}},
                     {"nvram2", {Bytes(4, {"nvram2_start", "nvram2_end"})}},
                     {"dev0", {Bytes(4, {"InterfaceID"}), Bytes(1, {"FamilyID"})}}};
  driver.answers = {
      .groups = {Mlx81Group(flash, "FLASH memory", "flash_start"),
                 Mlx81Group(nvram1,
                            "NVRAM1 memory\r\n0x10FC\u20130x10FF contain trimming data not "
                            "writable by user",
                            "nvram1_start"),
                 Mlx81Group(nvram2, "NVRAM2 memory (page 1)", "nvram2_start")},
      .runEnd = ";"};
  driver.requirements.lines =
      Join({{"Device Flash:       %08X-%08X", {"flash_start", "flash_end"}},
            {"Device NVRAM1:      %08X-%08X", {"nvram1_start", "nvram1_end"}},
            {"Device NVRAM2:      %08X-%08X", {"nvram2_start", "nvram2_end"}}},
           kMlx81SignatureRequirements);
  driver.requirements.lastLineEnds = false;
  return driver;
}

}  // namespace qz::driver
