// LPC1114 and LPC804 controllers on the serial boot loader in their ROM.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  StandardControls controls = SwdControls(kClockSix);
  controls.protocols = {"uart"};
  controls.entryModes = {};
  controls.emptySelectsFirst = true;
  DriverDefinition driver =
      CortexMDriver({}, {{"FLASH", "flash", 0, "FLASH memory"}}, {}, controls);
  const std::vector<std::string> parameters = {"DevPAR_VddMin",
                                               "DevPAR_VddMax",
                                               "DevPAR_VddDef",
                                               "DevPAR_UART_Freq_Min",
                                               "DevPAR_UART_Freq_Max",
                                               "DevPAR_UART_Freq_Def",
                                               "DevPAR_UART_Freq_Entry",
                                               "DevPAR_CopyRamToFlashStart",
                                               "DevPAR_CopyRamToFlashMaxSize"};
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"DrvOP_ID", "DrvOP_ENTRY", "DrvOP_UNSECURE"}},
                 {'L', {"DevID_MCU_Data", "DevID_MCU_Mask"}},
                 {'L', parameters},
                 {'B', {"DevPAR_UU_Encoding"}},
                 {'L', {"OscPAR_OSC_Freq_Min", "OscPAR_OSC_Freq_Max"}},
                 {'L', {"Protocol1_BootPinsMask", "Protocol1_BootPinsValue", "C_OSC_ID"}}};

  const Choices rates = Rates({460800, 230400, 115200, 57600, 38400, 19200, 9600},
                              "DevPAR_UART_Freq_Min", "DevPAR_UART_Freq_Max");
  driver.accept = [rates](const Device& device) { return !rates(device).empty(); };
  Find(driver.controls, "bitrate") = BitrateBy(OneOfElse(rates, 0), {}, "Baudrate (bps)");
  InsertAfter(driver.controls, "protocol",
              {kCommunication,
               "osc_freq",
               "Oscillator frequency (Hz)",
               Range("OscPAR_OSC_Freq_Min", "OscPAR_OSC_Freq_Max"),
               Decimal("OscPAR_OSC_Freq_Min"),
               {},
               {},
               Not(KeyIs("OscPAR_OSC_Freq_Max", {0}))});

  Find(driver.commands, "RUN") = RunRow("flash");
  driver.commandTables = {{{},
                           "PPS_ON CONNECT* ERASE_FLASH* BLANKCHECK_FLASH* PROGRAM_FLASH* "
                           "VERIFY_FLASH_READ* READ_FLASH RUN"}};

  std::erase_if(driver.settings,
                [](const SettingBlock& block) { return block.name.starts_with("pkc"); });
  Find(driver.settings, "devid").items = {Hex({"DevID_MCU_Data", "DevID_MCU_Mask"})};
  Find(driver.settings, "devpar").items = {Hex({parameters.begin(), parameters.end()}),
                                           Bytes(1, {"DevPAR_UU_Encoding"})};
  driver.settings.push_back(
      {"pinout", {Hex({"Protocol1_BootPinsMask", "Protocol1_BootPinsValue"})}});
  return driver;
}

}  // namespace qz::driver
