// MCF51AG and MCF51EM ColdFire V1 controllers.
#include "drivers/nxp/s08.h"

namespace qz::driver {

DriverDefinition DefineDriver() {
  return S08Driver({.registers = {"Reg_SIMID_Value", "DrvOP_ID", "Reg_SOPT1_Value", 0},
                    .registerKeys = {{'L', {"Reg_SIMID_Value", "DrvOP_ID", "Reg_SOPT1_Value"}}},
                    .entryWithResetPin = "power_on",
                    .eeprom = "ee"});
}

}  // namespace qz::driver
