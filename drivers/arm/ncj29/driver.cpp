// NXP NCJ29D5 radio controllers on SWD.
#include "drivers/arm/cortex_m.h"

namespace qz::driver {
namespace {

enum Slot { kFlash, kReceiver, kTransmitter, kCustomer };

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = DriverWithFiveMemories();

  const CommandMemory flash{"flash", kFlash}, receiver{"rx_config", kReceiver},
      transmitter{"tx_config", kTransmitter}, customer{"customer_config", kCustomer};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_FLASH", kEraseThis, flash, "Erase FLASH memory", true),
      Row("BLANKCHECK_FLASH", kBlankCheck, flash, "Blank Check FLASH memory", true),
      Row("PROGRAM_FLASH", kProgram, flash, "Program FLASH memory", true),
      Row("VERIFY_FLASH_READ", kVerify, flash, "Verify FLASH memory (readout method)", true),
      Row("READ_FLASH", kRead, flash, "Read FLASH memory"),
      Row("PROGRAM_RX", kProgram, receiver, "Program RX Config memory"),
      Row("VERIFY_RX_READ", kVerify, receiver, "Verify RX Config memory (readout method)"),
      Row("READ_RX", kRead, receiver, "Read RX Config memory"),
      Row("PROGRAM_TX", kProgram, transmitter, "Program TX Config memory"),
      Row("VERIFY_TX_READ", kVerify, transmitter, "Verify TX Config memory (readout method)"),
      Row("READ_TX", kRead, transmitter, "Read TX Config memory"),
      Row("PROGRAM_CC", kProgram, customer, "Program Customer Config memory"),
      Row("VERIFY_CC_READ", kVerify, customer, "Verify Customer Config memory (readout method)"),
      Row("READ_CC", kRead, customer, "Read Customer Config memory"),
      RunRow("flash"),
      {"SWUP", 1, "software_update", "-", kEveryGroup, "flash", false, "Software Update",
       {"// Software Update", Command("software_update")}},
  };
  // clang-format on

  driver.answers.groups = {PlacedMemory("flash", kFlash, "FLASH memory"),
                           PlacedMemory("rx_config", kReceiver, "RX Config memory"),
                           PlacedMemory("tx_config", kTransmitter, "TX Config memory"),
                           PlacedMemory("customer_config", kCustomer, "Customer Config memory")};
  driver.requirements = RequirementsWithSoftwareUpdate();
  return driver;
}

}  // namespace qz::driver
