// Hall sensors that are programmed through their output pin. Their memories have 16-bit words; an
// image file holds each as two bytes.
#pragma once

#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

inline std::vector<Control> HalControls(const char* clockDriveCaption,
                                        const char* clockFrequencyCaption, Choices rates,
                                        Text supply = {}) {
  return Join(MakeStandardControls({.resetTimes = false,
                                    .resetDrive = false,
                                    .clockDriveCaption = clockDriveCaption,
                                    .clockFrequencyCaption = clockFrequencyCaption,
                                    .clockMin = 100000,
                                    .ppsDefault = std::move(supply),
                                    .protocols = {"out"}}),
              {BitrateList(std::move(rates)),
               {kCommunication, "data_pullup", "OUT pull-up", OneOf({"enable", "disable"})}});
}

// The EEPROM's words in the device and its bytes in the image file.
inline RequirementsText HalRequirements() {
  const Value firstByte = [](const Device& device) { return 2 * device["EEPROM_Start"]; };
  const Value lastByte = [](const Device& device) { return 2 * device["EEPROM_End"] + 1; };
  return {.title = "Quazel! Image File Requirements for %s device",
          .lines = {{"\t\tDevice range\t\tBuffer range"},
                    {"    EEPROM:\t%08X-%08X\t%08X-%08X",
                     {"EEPROM_Start", "EEPROM_End", firstByte, lastByte}}}};
}

}  // namespace qz::driver
