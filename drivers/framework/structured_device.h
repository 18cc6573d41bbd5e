// What the drivers for ARM controllers have in common: the keys of their device sections
// ("DrvOP_ID", "DevID_CPU_Data", "Mem0_Mtech_Name", "PKC_Filename" ...), the controls and the
// setting lines made from them. Each driver states how it differs from the usual form.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "drivers/framework/device_keys.h"
#include "drivers/framework/setting_lines.h"
#include "drivers/framework/standard_controls.h"

namespace qz::driver {

// All keys except those of the memories (MemoryKeys). `operation` tells the programmer how to go
// about the device.
std::vector<Keys> StructuredKeys(std::vector<std::string> operation = {"DrvOP_ID", "DrvOP_ENTRY",
                                                                       "DrvOP_UNSECURE"});

// The standard controls with the device's supply range and the three usual entry modes.
std::vector<Control> MakeStructuredControls(Choices protocols, Choices clockDrive);
// "password_value": words in square brackets, at first those of the database.
Control PasswordValue(const char* group);

struct StructuredSettings {
  std::uint32_t layout = 0x01000000;
  std::vector<Value> deviceId = {"DevID_CPU_Data", "DevID_CPU_Mask",  "DevID_MCU_Data",
                                 "DevID_MCU_Mask", "DevID_JTAG_Data", "DevID_JTAG_Mask"};
  std::vector<Value> operation = {"DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"};
  std::vector<Value> parameters = {
      "DevPAR_VddMin",       "DevPAR_VddMax",       "DevPAR_VddDef",        "DevPAR_SWD_Freq_Min",
      "DevPAR_SWD_Freq_Max", "DevPAR_SWD_Freq_Def", "DevPAR_SWD_Freq_Entry"};
  // Slots 0 to n - 1 get a "mem0tch" line, and a "mem0tgt" line.
  std::size_t technologies = 3, targets = 3;
  bool ramRuns = false;  // a line "mem4tgt" with the runs that slot 4 has
  bool eraseTimeout = false;
  std::vector<std::string> kernel = kKernelKeys;
};

// The lines prjinf, devid, drvop, devpar, mem0tch ..., mem0tgt ..., mem0log, pkca and pkc1.
std::vector<SettingBlock> MakeStructuredSettings(const StructuredSettings& options);

}  // namespace qz::driver
