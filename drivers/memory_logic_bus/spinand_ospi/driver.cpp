// Serial NAND flash memories on SPI and octal SPI.
#include "drivers/memory_logic_bus/spi_memory.h"

namespace qz::driver {
namespace {

std::uint32_t FlashSize(const Device& device) {
  return device["DieNum"] * device["BlockNum"] * device["PageNum"] * device["MainAreaSize"];
}

// Where the user's part of the one-time programmable pages begins.
constexpr std::uint32_t kOtpStart = 8192;

std::uint32_t OtpSize(const Device& device) {
  const std::uint32_t size = device["OTP_PageNum"] * device["MainAreaSize"];
  return size > kOtpStart ? size - kOtpStart : 0;
}

Control Partitions(const char* name, const char* caption) {
  return {"Partition Table Settings", name, caption,
          Bracketed("Wrong Partition Table string: the right syntax is [P1 P2 P3 P4 P5 P6 P7 P8 P9 "
                    "P10]",
                    11, AllowInnerBrackets),
          "[0 0 0 0 0 0 0 0 0 0]"};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}},
                 {'B', {"iFamily", "MemoryType", "OnDieECC", "DieNum"}},
                 {'L', {"BlockNum", "PageNum", "OTP_PageNum", "MainAreaSize", "SpareAreaSize"}},
                 {'A', {"DeviceId"}},
                 {'S', {"Protocol1_Name", "Protocol2_Name"}}};
  driver.accept = [](const Device& device) { return IdHasRoom(device, "DeviceId", 1); };

  const char* advanced = "Advanced Options";
  driver.groups =
      Join(kStandardGroups,
           {{advanced},
            {"Partition Table Settings",
             "Partition table defintion (start block and max bad block for each partition)"}});
  const Choices disableFirst = {"disable", "enable"};
  driver.controls = Join(
      OctalControls({"SPI", "OCTAL-SPI"}),
      {{advanced, "bad_block_managment", "Bad block managment",
        OneOf({"skip_method", "no_bad_block"})},
       {advanced, "ecc_usage", "ECC usage", OneOf({"on_die_ecc"})},
       {advanced, "force_erase", "Force the erase of bad blocks (hard erase)", OneOf(disableFirst)},
       {advanced, "read_memory_with_spare", "Read memory with spare area (128bytes)",
        OneOf(disableFirst)},
       Partitions("partition_table", "Partition blocks table (max 10)"),
       Partitions("partition_maxbb", "Max Bad Block for partition")});

  CommandMemory flash{"flash", OneRange(0, FlashSize)},
      otp{"otp", OneRange(0x80000000, kOtpStart, OtpSize)};
  flash.name = "FLASH";
  otp.name = "OTP";
  otp.when = IsSet(OtpSize);
  const FlashSteps steps = OctalFlashSteps();
  driver.commands =
      Join(FlashRows(steps, flash),
           {Row("BLANKCHECK_OTP", steps.blankCheck, otp, "Blank Check OTP memory"),
            Row("PROGRAM_OTP", steps.program, otp, "Program OTP memory"),
            Row("VERIFY_OTP_READ", steps.verify, otp, "Verify OTP memory (readout method)"),
            Row("READ_OTP", steps.read, otp, "Read OTP memory")});
  MoveAfter(driver.commands, "READ_FLASH", "VERIFY_OTP_READ");

  driver.settings = {
      {"map",
       {Bytes(1, {"iFamily", "MemoryType", "OnDieECC", "DieNum"}),
        Bytes(4, {"BlockNum", "PageNum", "OTP_PageNum", "MainAreaSize", "SpareAreaSize"})}},
      {"readid", {ExpectedId("DeviceId", 1)}}};
  driver.answers = {.groups = {GroupInImage(flash, "Flash memory"), GroupInImage(otp, "OTP memory"),
                               SecureRegion()},
                    .runEnd = ";"};
  AddOctalAdapter(driver, {"CS#;Chip Select", "DQ0;Data0", "RESET#;Reset", "VDD;Target VDD",
                           "DQ3;Data3", "DQ4;Data4", "DQ7;Data7", ""});
  return driver;
}

}  // namespace qz::driver
