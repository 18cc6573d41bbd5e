// uPSD controllers on JTAG.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return {.keys = {{'L', {"DrvOP_ID", "DevPAR_VddMin", "DevPAR_VddMax", "DevPAR_VddDef"}}},
          .accept = KeyIs("DrvOP_ID", {0x100}),
          .controls = MakeStandardControls({.vddMin = "DevPAR_VddMin",
                                            .vddMax = "DevPAR_VddMax",
                                            .vddDef = "DevPAR_VddDef",
                                            .resetDriveDefault = "opendrain",
                                            .clockDrive = kClockTwo,
                                            .protocols = {"JTAG"},
                                            .entryModes = {"reset"}}),
          .commands = {PowerOnRow("flash"), ConnectRow("flash"),
                       EraseAllRow("flash", "Unprotect and Erase FLASH memory", false)},
          .settingsAreKnown = false};
}

}  // namespace qz::driver
