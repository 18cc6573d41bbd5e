// EEPROMs on a single wire, with a security register beside the memory. An image file holds the
// register behind the memory.
#include "drivers/framework/driver_definition.h"

namespace qz::driver {
namespace {

std::vector<std::string> Speeds(const Device& device) {
  std::vector<std::string> speeds{"Standard-Speed(15.4Kbps)"};
  if (device["MaxBitrate"] >= 125000) speeds.insert(speeds.begin(), "High-Speed(125Kbps)");
  return speeds;
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                 {'L', {"MemorySize"}},
                 {'W', {"PageSize", "DeviceId", "VddMin", "VddMax", "VddDef"}},
                 {'L', {"MaxBitrate"}},
                 {'W', {"THTSS", "TRESET", "TDSCHG", "TBIT"}},
                 {'B', {"TLOW0", "TLOW1", "TRD", "TMRS", "TRRT", "TDRR"}}};

  driver.controls =
      Join(MakeStandardControls({.resetTimes = false,
                                 .resetDrive = false,
                                 .clockMin = 100000,
                                 .clockDefault = "100000",
                                 .ppsUpTime = "10",
                                 .ppsDownTime = "10",
                                 .protocols = {"SingleWire_I2C"}}),
           {BitrateList(Speeds, {}, "Bitrate (bps)"),
            {kCommunication, "sio_pullup", "SI/O pull-up", OneOf({"enable", "disable"})}});

  // The upper half of the register belongs to the user.
  const CommandMemory ee{"ee", OneRange(0, "MemorySize")},
      userRegister{"sec", OneRange({"MemorySize", 0x10}, 0x10, 0x10)},
      wholeRegister{"sec", OneRange("MemorySize", 0, 0x20)}, serialNumber{"sec", OneRange(0, 8)};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("PROGRAM_EE", kPlainProgram, ee, "Program EEPROM memory", true),
      Row("VERIFY_EE_READ", kPlainVerify, ee, "Verify EEPROM memory (readout method)", true),
      DumpRow("READ_EE", kPlainRead, ee, "Read EEPROM memory"),
      Row("PROGRAM_SEC", {{"// Programs Security Register"}, "program"}, userRegister, "Program Security register"),
      Row("VERIFY_SEC_READ", {{"// Verifies Security Register (readout method)"}, "verify -v read"}, userRegister, "Verify Security register"),
      DumpRow("READ_SEC", {{"// Reads back Security Register"}, "read"}, wholeRegister, "Read Security register"),
      Row("READ_SN", {{"// Reads back Security Register to volatile memory", kVolatileOut}, "read"}, serialNumber, "Read Device Serial Number"),
  };
  // clang-format on

  driver.settings = {
      {"map", {Bytes(4, {"MemorySize"}), Bytes(2, {"PageSize", "DeviceId"})}},
      {"timing",
       {Bytes(2, {"THTSS", "TRESET", "TDSCHG", "TBIT"}),
        Bytes(1, {"TLOW0", "TLOW1", "TRD", "TMRS", "TRRT", "TDRR"}), Bytes(2, {0})}}};  // reserved
  return driver;
}

}  // namespace qz::driver
