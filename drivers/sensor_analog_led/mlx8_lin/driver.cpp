// The MLX81150 on its LIN bus.
#include "drivers/framework/driver_definition.h"
#include "drivers/sensor_analog_led/mlx81.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  const std::vector<Value> delays{"DLY_FLASH", "DLY_NVRAM", "DLY_T1", "DLY_T2",
                                  "DLY_T3",    "DLY_T4",    "DLY_T5", "DLY_T6"};

  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"flash_start", "flash_end", "nvram_start", "nvram_end", "InterfaceID"}},
                 {'B', {"FamilyID", "DLY_FLASH", "DLY_NVRAM"}},
                 {'B', {"DLY_T%d"}, {}, 6, 0, 1},
                 {'S', {"LoaderB"}}};
  driver.accept = Ascending({{"flash_start", "flash_end"}, {"nvram_start", "nvram_end"}});

  driver.controls = Join(MakeStandardControls({.resetTimes = false,
                                               .resetDrive = false,
                                               .clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = kSxL04Frequency,
                                               .clockMin = 100000,
                                               .ppsMin = 7500,
                                               .ppsDefault = "12000",
                                               .protocols = {"FASTLIN", "LIN"},
                                               .emptySelectsFirst = true}),
                         {BitrateBy(OneOfOrFirst({"100000", "75000", "50000", "25000", "10000"}),
                                    "75000", "Baudrate (bps)"),
                          {kCommunication, "LIN_bitrate", "LIN Baudrate(bps)",
                           OneOfOrFirst({"19200", "9600", "4800", "2400"}), "9600"}});

  const CommandMemory flash{"flash", Between("flash_start", "flash_end")},
      nvram{"nvram", Between("nvram_start", "nvram_end")};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash", true),
      ConnectRow("flash"),
      Row("PROGRAM_FLASH", kPlainProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kPlainVerify, flash, "Verify FLASH memory (readout method)"),
      Mlx81VerifySignature("Verify FLASH memory (16-bit CCITT method)", true),
      Row("PROGRAM_EE", {{"// Programs NVRAM memory"}, "program"}, nvram, "Program NVRAM memory"),
      Row("VERIFY_EE_READ", {{"// Verifies NVRAM memory (readout method)"}, "verify -v read"}, nvram, "Verify NVRAM memory (readout method)"),
      Row("READ_FLASH", kPlainRead, flash, "Read FLASH memory"),
      Row("READ_EE", {{"// Reads back NVRAM memory"}, "read"}, nvram, "Read NVRAM memory"),
      Mlx81ReadSignature("Read FLASH memory (16-bit CCITT method)"),
  };
  // clang-format on

  driver.settings = {{"flash", {Bytes(4, {"flash_start", "flash_end"})}},
                     {"nvram", {Bytes(4, {"nvram_start", "nvram_end"})}},
                     {"dev0", {Bytes(4, {"InterfaceID"}), Bytes(1, {"FamilyID"})}},
                     {"dly", {Bytes(1, delays)}},
                     {"loaderB", {Chars("LoaderB", 17)}}};
  driver.answers = {.groups = {Mlx81Group(flash, "FLASH memory", "flash_start"),
                               Mlx81Group(nvram,
                                          "NVRAM memory\r\n0x10FC\u20130x10FF contain "
                                          "trimming data not writable by user",
                                          "nvram_start")},
                    .runEnd = ";"};
  driver.requirements.lines = Join({{"Device Flash:       %08X-%08X", {"flash_start", "flash_end"}},
                                    {"Device NVRAM:      %08X-%08X", {"nvram_start", "nvram_end"}}},
                                   kMlx81SignatureRequirements);
  driver.requirements.lastLineEnds = false;
  return driver;
}

}  // namespace qz::driver
