// PCF controllers: code in an EROM, and an EEPROM.
#include "drivers/memory_logic_bus/mdi.h"

namespace qz::driver {
DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'W', {"VddMin", "VddMax", "VddDef"}},
                 {'L',
                  {"EROM_Start", "EROM_End", "EEPROM_Start", "EEPROM_End", "EROM_Page",
                   "EEPROM_Page", "FamilyType"}}};
  driver.accept = Ascending({{"EROM_Start", "EROM_End"}, {"EEPROM_Start", "EEPROM_End"}});

  driver.controls = Join(
      MdiControls({"125000"}, "125000", "10",
                  {{kCommunication, "entry_mode", "Programming entry mode", OneOf({"internal"})}}),
      {{kCommunication, "port_wakeup", "Port Wake Up", OneOf({"enable", "disable"})}});

  // Where an image file holds the EEPROM.
  const Value source{"EROM_Start", 0x100000}, length = Length("EEPROM_Start", "EEPROM_End");
  const CommandMemory eeprom{"eeprom", OneRange(source, "EEPROM_Start", length)};
  driver.commands =
      Join({PowerOnRow("erom", true), ConnectRow("erom"),
            EraseAllRow("erom", "Unprotect and erase all memories", true, "// Erase chip")},
           MdiRows(kErom), MdiRows(eeprom),
           {{"PROTECT",
             0,
             "read",
             "-",
             kEveryGroup,
             "erom",
             false,
             "Set device in PROTECTED mode",
             {"// Set PROTECTED mode", Command("protect")}}});

  driver.settings = {{"mem0",
                      {Bytes(4, {"EROM_Start", "EROM_End", "EEPROM_Start", "EEPROM_End",
                                 "EROM_Page", "EEPROM_Page", "FamilyType"})}}};
  driver.answers = {
      .groups = {GroupInImage(kErom, "EROM memory"), GroupInImage(eeprom, "EEEPROM memory")},
      .runEnd = ";"};
  driver.requirements = MdiRequirements(
      {{" Device EROM (8-bit addr):        %08X-%08X", {"EROM_Start", "EROM_End"}},
       {" Device EEPROM (8-bit addr):      %08X-%08X", {"EEPROM_Start", "EEPROM_End"}},
       {" Buffer EROM (8-bit addr):        %08X-%08X", {"EROM_Start", "EROM_End"}},
       {" Buffer EEPROM (8-bit addr):      %08X-%08X", FirstAndLast(source, length)}});
  return driver;
}

}  // namespace qz::driver
