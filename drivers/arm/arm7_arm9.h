// What the ARM7 and ARM9 drivers share. Their device sections are older than those of the other ARM
// drivers and name two programming kernels.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// The standard controls and the communication delay.
inline std::vector<Control> KernelPairControls() {
  return Join(
      MakeStandardControls(
          {.clockDrive = kClockTwo, .protocols = {"JTAG"}, .entryModes = {"reset"}}),
      {{kCommunication, "com_delay", "Communication delay (us)", Range(0, 10000000), "1000"}});
}

// The lines for the memories and the kernels; those that tell the device come before them.
inline std::vector<SettingBlock> KernelPairSettings() {
  const auto addresses = [](const char* kernel) {
    const std::vector<std::string> keys = KernelKeys(kernel);
    return Hex({keys.begin(), keys.end()});
  };
  return {{"mem0tch", {Technology(0)}},         {"mem1tch", {Technology(1)}},
          {"mem1log", {LogicalArea(0)}},  // of slot 0, whatever the name says
          {"mem0tgt", {TargetArea(0)}},         {"mem1tgt", {TargetArea(1)}},
          {"pkca", {addresses("PKC")}},         {"pkc2a", {addresses("PKC2")}},
          {"pkc1", {Chars("PKC_Filename", 9)}}, {"pkc2", {Chars("PKC2_Filename", 9)}}};
}

}  // namespace qz::driver
