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

// Identification words, without and with the address of the second one.
extern const std::vector<std::string> kDeviceIds, kDeviceIdsWithAddress;
// Clocks of the communication and of the core.
extern const std::vector<std::string> kDeviceClocks;

// All keys except those of the memories (MemoryKeys). `operation` tells the programmer how to go
// about the device.
std::vector<Keys> StructuredKeys(std::vector<std::string> operation = {"DrvOP_ID", "DrvOP_ENTRY",
                                                                       "DrvOP_UNSECURE"},
                                 std::vector<std::string> identification = kDeviceIds,
                                 std::vector<std::string> clocks = kDeviceClocks);

// The usual form of the standard controls: the device's supply range and three entry modes.
StandardControls StructuredControls(Choices protocols = {"SWD"}, Choices clockDrive = kClockSix);
// "bitrate" within the device's range, at first its highest.
Control StructuredBitrate(Text initial = Decimal("DevPAR_SWD_Freq_Max"));
// "password_value": words in square brackets, at first those of the database.
Control PasswordValue(const char* group);

struct StructuredSettings {
  std::uint32_t layout = 0x01000000;
  std::vector<std::string> deviceId = kDeviceIds;
  std::vector<Value> operation = {"DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"};
  std::vector<Value> parameters = {
      "DevPAR_VddMin",       "DevPAR_VddMax",       "DevPAR_VddDef",        "DevPAR_SWD_Freq_Min",
      "DevPAR_SWD_Freq_Max", "DevPAR_SWD_Freq_Def", "DevPAR_SWD_Freq_Entry"};
  // Slots 0 to n - 1 get a "mem0tch" line, and a "mem0tgt" line.
  std::size_t technologies = 3, targets = 3;
  bool ramRuns = false;  // a line "mem4tgt" with the runs that slot 4 has
  bool eraseTimeout = false;
  std::vector<std::string> kernel = kKernelKeys;  // or kKernelAddresses
};

// The lines prjinf, devid, drvop, devpar, mem0tch ..., mem0tgt ..., mem0log, pkca and pkc1.
std::vector<SettingBlock> MakeStructuredSettings(const StructuredSettings& options);

}  // namespace qz::driver
