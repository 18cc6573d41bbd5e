#include "drivers/framework/structured_device.h"

namespace qz::driver {

const std::vector<std::string> kDeviceIds = {"DevID_CPU_Data",  "DevID_CPU_Mask",
                                             "DevID_MCU_Data",  "DevID_MCU_Mask",
                                             "DevID_JTAG_Data", "DevID_JTAG_Mask"};
const std::vector<std::string> kDeviceIdsWithAddress = {
    "DevID_CPU_Data", "DevID_CPU_Mask",  "DevID_MCU_Addr", "DevID_MCU_Data",
    "DevID_MCU_Mask", "DevID_JTAG_Data", "DevID_JTAG_Mask"};
const std::vector<std::string> kDeviceClocks = {"DevPAR_SWD_Freq_Entry", "DevPAR_SWD_Freq_Max",
                                                "DevPAR_SWD_Freq_Min",   "DevPAR_SWD_Freq_Def",
                                                "DevPAR_CPU_FREQ_MAX",   "C_OSC_ID"};

std::vector<Keys> StructuredKeys(std::vector<std::string> operation,
                                 std::vector<std::string> identification,
                                 std::vector<std::string> clocks) {
  return {{'S', {"DeviceCode", "Manufacturer", "FamilyName", "PKC_Filename"}},
          {'L', std::move(operation)},
          {'L', std::move(identification)},
          {'L', {"DevPAR_VddMin", "DevPAR_VddMax", "DevPAR_VddDef"}},
          {'L', std::move(clocks)},
          {'L', kKernelKeys}};
}

StandardControls StructuredControls(Choices protocols, Choices clockDrive) {
  return {.vddMin = "DevPAR_VddMin",
          .vddMax = "DevPAR_VddMax",
          .vddDef = "DevPAR_VddDef",
          .resetDriveDefault = "opendrain",
          .clockDrive = std::move(clockDrive),
          .protocols = std::move(protocols),
          .entryModes = {"reset", "hotplug", "por"},
          .entryNotes = kEntryNotes};
}

Control StructuredBitrate(Text initial) {
  return BitrateRange("DevPAR_SWD_Freq_Min", "DevPAR_SWD_Freq_Max", std::move(initial));
}

Control PasswordValue(const char* group) {
  return {group, "password_value", "Password value",
          Bracketed("Wrong input: the right syntax is [W0 W1 W2 W3]")};
}

std::vector<SettingBlock> MakeStructuredSettings(const StructuredSettings& options) {
  std::vector<SettingBlock> blocks{
      {"prjinf", {Hex({options.layout})}},
      {"devid", {Hex({options.deviceId.begin(), options.deviceId.end()})}},
      {"drvop", {Hex(options.operation)}},
      {"devpar", {Hex(options.parameters)}}};
  for (std::size_t slot = 0; slot < options.technologies; ++slot) {
    blocks.push_back(
        {"mem" + std::to_string(slot) + "tch", {Technology(slot, options.eraseTimeout)}});
  }
  for (std::size_t slot = 0; slot < options.targets; ++slot) {
    blocks.push_back({"mem" + std::to_string(slot) + "tgt", {TargetArea(slot)}});
  }
  if (options.ramRuns) blocks.push_back({"mem4tgt", {TargetAreaRuns(4)}});
  blocks.push_back({"mem0log", {LogicalArea(0)}});
  blocks.push_back({"pkca", {Bytes(4, {options.kernel.begin(), options.kernel.end()})}});
  blocks.push_back({"pkc1", {Chars("PKC_Filename", 9)}});
  return blocks;
}

}  // namespace qz::driver
