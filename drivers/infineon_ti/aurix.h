// What the drivers for AURIX controllers share: JTAG and DAP, and the answers to the host.
#pragma once

#include "drivers/infineon_ti/protocol.h"

namespace qz::driver {

inline DriverDefinition AurixDriver(const std::vector<Keys>& keys, StandardControls controls) {
  controls.clockDriveCaption = kSxL04Drive;
  controls.clockFrequencyCaption = kSxL04Frequency;
  controls.clockDefault = "1000000";
  controls.protocols = {"dap"};
  controls.emptySelectsFirst = true;
  DriverDefinition driver = IncompleteDriver(keys, controls);
  driver.signals.keyPrefix = Either(ProtocolIs("dap"), "DAP_", "JTAG_");
  driver.answers.commandLines = false;
  return driver;
}

}  // namespace qz::driver
