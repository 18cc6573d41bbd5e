// XMEGA controllers on PDI.
#include "drivers/microchip_atmel/avr.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  DriverDefinition driver =
      IncompleteDriver({{'L',
                         {"Flash_Start", "Flash_End", "Boot_Start", "Boot_End", "EE_Start",
                          "EE_End", "Flash_Page"}}},
                       {.resetUpTime = "20", .clockMin = 100000, .protocols = {"pdi"}});
  driver.controls.push_back(
      BitrateList({"10000000", "8000000", "6000000", "4000000", "2000000", "1000000"}, "4000000"));

  constexpr std::uint32_t kFlash = 0x800000, kFuses = 0x22000, kLock = 0x22007;
  const CommandMemory flash{"flash", OneRange("Flash_Start", Value("Flash_Start", kFlash),
                                              Length("Flash_Start", "Flash_End"))};
  driver.answers.groups = {GroupInImage(flash, {}, "16"),
                           {.name = "fusebits", .sourceAddress = HexText(kFuses)},
                           {.name = "lockbits", .sourceAddress = HexText(kLock)}};

  const Value eepromSize = Length("EE_Start", "EE_End");
  const auto inBytes = [](const char* first, const char* last) {
    return FirstAndLast(Twice(first), Twice(Length(first, last)));
  };
  driver.requirements.lines = {
      {"Device Application Flash (16-bit addr): %08X-%08X", {kFlash, Value("Flash_End", kFlash)}},
      {"Device Bootloader Flash (16-bit addr):  %08X-%08X",
       {Value("Boot_Start", kFlash), Value("Boot_End", kFlash)}},
      {"Device EEPROM (8-bit addr):             %08X-%08X", FirstAndLast(0x8C0000, eepromSize)},
      {"Buffer Application Flash (8-bit addr):  %08X-%08X", inBytes("Flash_Start", "Flash_End")},
      {"Buffer Bootloader Flash (8-bit addr):   %08X-%08X", inBytes("Boot_Start", "Boot_End")},
      {"Buffer EEPROM (8-bit addr):             %08X-%08X", FirstAndLast(0x20000, eepromSize)},
      {"Buffer User Signature Row (8-bit addr): %08X-%08X",
       FirstAndLast(0x21000, Twice("Flash_Page"))},
      {"Buffer Fuse Bytes (8-bit addr):         %08X-%08X", FirstAndLast(kFuses, 7)},
      {"Buffer Lock Byte (8-bit addr):          %08X-%08X", FirstAndLast(kLock, 1)}};
  return driver;
}

}  // namespace qz::driver
