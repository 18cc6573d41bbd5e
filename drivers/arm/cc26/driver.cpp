// CC13xx and CC26xx radio controllers on JTAG or cJTAG.
#include "common/text.h"
#include "drivers/arm/cortex_m.h"
#include "drivers/arm/jtag.h"

namespace qz::driver {
namespace {

// A single run of blocks is listed as a whole, others block by block.
RunList ListedRuns(int slot) {
  return [slot](const Device& device) {
    std::vector<SectorRun> runs = RunsOf(SlotBlocks(slot))(device);
    if (device.Slot(slot).Target().sectors.size() == 1 && !runs.empty()) {
      const std::uint32_t start = runs.front().start;
      runs = {{1, start, runs.back().start + runs.back().blockSize - start}};
    }
    return runs;
  };
}

std::string PinKeys(const Device& device) {
  return EqualsIgnoreCase(device.Conf("protocol"), "cJTAG") ? "Protocol2_" : "Protocol1_";
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = JtagDriver({"DrvOP_ID"}, 0x01000100);
  StandardControls controls = SwdControls();
  controls.protocols = {"JTAG", "cJTAG"};
  controls.entryModes = {"reset"};
  driver.groups.push_back({"Advanced"});
  driver.controls =
      Join(JtagControls(controls),
           {{"Advanced", "skip_erase_ccfg", "Skip erase CCFG data", OneOf({"enable", "disable"}),
             "disable",
             "The upper N bytes of device CCFG are kept. N is given by "
             "CCFG.CCFG_O_SIZE_AND_DIS_FLAGS[31:16] in CCFG. If value is invalid, this option is "
             "ignored."}});

  driver.commands = JtagFlashRows();
  Find(driver.commands, "CONNECT_TEST").caption = "Test Communication with device (only for debug)";
  driver.commandTables = {{KeyIs("DrvOP_ID", {0x100}),
                           "PPS_ON CONNECT* CONNECT_TEST ERASE_ALL* ERASE_FLASH BLANKCHECK_FLASH* "
                           "PROGRAM_FLASH* VERIFY_FLASH_READ* READ_FLASH RUN"}};

  driver.answers = {.groups = {{"flash", SlotRuns(0)}}, .runEnd = ";", .commandLines = false};
  driver.requirements.runs = {ListedRuns(0), ListedRuns(1), ListedRuns(2), ListedRuns(3)};
  driver.signals = {.keyPrefix = PinKeys, .startsEmpty = true};
  return driver;
}

}  // namespace qz::driver
