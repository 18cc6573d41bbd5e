// AVR controllers on SPI.
#include "drivers/microchip_atmel/avr.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kEeprom };
constexpr std::uint32_t kEepromInImage = 0x100000, kFusesInImage = 0x110000,
                        kLockInImage = 0x120000;

bool HasFlash(const Device& device) {
  return device.Slot(kFlash).Target().memSize != 0;
}

Value SectorSize(Slot slot) {
  return [slot](const Device& device) -> std::uint32_t {
    const auto& sectors = device.Slot(slot).Target().sectors;
    return sectors.empty() ? 0 : sectors.front().dataSize;
  };
}

std::vector<SectorRange> EepromRanges(const Device& device) {
  std::vector<SectorRange> ranges = Blocks(device.Slot(kEeprom).Target());
  for (SectorRange& range : ranges) range.source += kEepromInImage;
  return ranges;
}

RequirementsText Requirements() {
  const Value start = SlotStart(kFlash), size = SectorSize(kFlash),
              eepromSize = SectorSize(kEeprom);
  const Value eepromInImage = [](const Device& device) {
    return SlotStart(kEeprom)(device) + kEepromInImage;
  };
  const Condition hasFuses = [](const Device& device) {
    return !HasFlash(device) || device["NFuseBytes"] > 1;
  };
  const Condition tellsOrder = Both(HasFlash, hasFuses);
  return {
      .lines = {{"Device Flash (16-bit addr):      %08X-%08X", FirstAndLast(start, size), HasFlash},
                {"Device EEPROM (8-bit addr):      %08X-%08X",
                 FirstAndLast(SlotStart(kEeprom), eepromSize)},
                {"Buffer Flash (8-bit addr):       %08X-%08X",
                 FirstAndLast(Twice(start), Twice(size)), HasFlash},
                {"Buffer EEPROM (8-bit addr):      %08X-%08X",
                 FirstAndLast(eepromInImage, eepromSize)},
                {"Buffer Fuse Bytes (8-bit addr):  %08X-%08X",
                 FirstAndLast(kFusesInImage, "NFuseBytes"), hasFuses},
                {"Buffer Fuse Byte (8-bit addr):   %08X", {kFusesInImage}, Not(hasFuses)},
                {"Buffer Lock Byte (8-bit addr):   %08X", {kLockInImage}},
                {"Buffer Fuse Bytes order:", {}, tellsOrder},
                {"offest h0 = Low Fuse Bits", {}, tellsOrder},
                {"offest h1 = High Fuse Bits", {}, tellsOrder},
                {"offest h2 = Extended Fuse Bits", {}, tellsOrder},
                {"", {}, Not(tellsOrder)}},
      .lastLineEnds = false};  // only this note isn't ended
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = IncompleteDriver(
      {{'L', {"NFuseBytes"}}},
      {.clockDefault = "1000000", .protocols = kUnknownChoices, .emptySelectsFirst = true});
  driver.memories = {.slots = MemoryKeys::EverySlotBelow, .areasOnly = true, .sectorCapacity = 2};
  Control bitrate = BitrateBy(OneOfOrFirst(kUnknownChoices));
  bitrate.notes =
      "SPI frequency should not exceed fCK/4 (for fCK < 12 MHz)\nor fCK/6 (for fCK >= 12MHz).";
  driver.controls.push_back(bitrate);

  CommandMemory eeprom("eeprom", kEeprom);
  eeprom.ranges = EepromRanges;
  driver.commands =
      Join(driver.commands, UsualRows("FLASH", {"flash", kFlash}, "FLASH memory", HasFlash),
           UsualRows("EE", eeprom, "EEPROM memory"),
           UsualRows("FB", {"fusebits", kUnknownRanges}, "Fuse Bytes"),
           UsualRows("LB", {"lockbits", kUnknownRanges}, "Lock Byte"),
           {{.name = "CALIBRATE",
             .hostWrites = 1,
             .keyword = "calibrate",
             .option = "-",
             .operations = kEveryGroup,
             .memory = "flash",
             .caption = "Calibrate",
             .lines = {Command("calibrate")},
             .when = HasFlash}});
  driver.tristateComment = "// Sets ISP lines in tri-state";
  driver.powerOffComment = "// Power supply off";

  driver.answers.groups = {
      {"flash", SlotRuns(kFlash), "Flash memory", {}, "16"},
      {"eeprom", SlotRuns(kEeprom), "EEPROM memory", HexText(kEepromInImage), "8"},
      {"fusebits", {}, "Fuse Bytes", HexText(kFusesInImage), "8"},
      {"lockbits", {}, "Lock Byte", HexText(kLockInImage), "8"}};
  driver.requirements = Requirements();
  return driver;
}

}  // namespace qz::driver
