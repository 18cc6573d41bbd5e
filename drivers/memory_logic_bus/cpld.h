// What the drivers for programmable logic on JTAG have in common.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

inline const std::vector<Keys> kCpldKeys = {
    {'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
    {'L', {"DrvOP_ID", "DevID_JTAG_Data", "DevID_JTAG_Mask"}},
    {'L', {"DevPAR_VddMin", "DevPAR_VddMax", "DevPAR_VddDef"}},
    {'L', {"DevPAR_JTAG_Freq_Min", "DevPAR_JTAG_Freq_Max", "DevPAR_JTAG_Freq_Def"}},
    {'L', {"INSTR_LENGTH"}}};

// `options`: clock line and protocol.
inline std::vector<Control> CpldControls(StandardControls options) {
  options.vddMin = "DevPAR_VddMin";
  options.vddMax = "DevPAR_VddMax";
  options.vddDef = "DevPAR_VddDef";
  options.resetTimes = options.resetDrive = false;
  return Join(MakeStandardControls(options),
              {BitrateRange("DevPAR_JTAG_Freq_Min", "DevPAR_JTAG_Freq_Max",
                            Decimal("DevPAR_JTAG_Freq_Def"))});
}

// `own`: the blocks between the parameters that all devices have and the memories.
inline std::vector<SettingBlock> CpldSettings(std::uint32_t layout,
                                              const std::vector<SettingBlock>& own) {
  std::vector<SettingBlock> memories;
  for (std::uint32_t slot = 0; slot < 5; ++slot) {
    const Condition used = [slot](const Device& device) { return slot < device["Mem_N"]; };
    const std::string name = "mem" + std::to_string(slot);
    memories.push_back({name + "tch", {Technology(slot)}, used});
    memories.push_back({name + "tgt", {TargetAreaRuns(slot)}, used});
  }
  return Join({{"prjinf", {Hex({layout})}},
               {"devid", {Hex({"DevID_JTAG_Data", "DevID_JTAG_Mask"})}},
               {"drvop", {Hex({"DrvOP_ID"})}},
               {"devpar",
                {Hex({"DevPAR_VddMin", "DevPAR_VddMax", "DevPAR_VddDef", "DevPAR_JTAG_Freq_Max"})}},
               {"instr_length", {Hex({"INSTR_LENGTH"})}}},
              own, memories);
}

}  // namespace qz::driver
