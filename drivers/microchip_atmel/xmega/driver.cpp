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

  constexpr std::uint32_t kFuses = 0x22000, kLock = 0x22007;
  driver.answers.groups = {{.name = "flash"},
                           {.name = "fusebits", .sourceAddress = HexText(kFuses)},
                           {.name = "lockbits", .sourceAddress = HexText(kLock)}};

  const Value eepromSize = Length("EE_Start", "EE_End");
  const auto inBytes = [](const char* first, const char* last) {
    return FirstAndLast(Twice(first), Twice(Length(first, last)));
  };
  driver.requirements.lines = {
      {"Device Application Flash (16-bit addr): %08X-%08X",
       {0x800000, Value("Flash_End", 0x800000)}},
      {"Device Bootloader Flash (16-bit addr):  %08X-%08X",
       {Value("Boot_Start", 0x800000), Value("Boot_End", 0x800000)}},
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
