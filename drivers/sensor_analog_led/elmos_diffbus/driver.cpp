// E522 LED drivers behind an adapter for their differential bus.
#include "drivers/sensor_analog_led/elmos_e522.h"

namespace qz::driver {
namespace {

std::uint32_t HighestBitrate(const Device& device) {
  switch (device["iFamily"]) {
    case 1:
      return 2000000;
    case 2:
      return 1000000;
    default:
      return 500000;
  }
}

std::vector<std::string> Protocols(const Device& device) {
  return {device["iFamily"] == 1 ? "CAN" : "DifferentialBus"};
}

std::vector<std::string> Addresses(const Device&) {
  std::vector<std::string> addresses{"auto"};
  for (int address = 31; address > 0; --address) addresses.push_back(std::to_string(address));
  return addresses;
}

std::vector<Control> BusControls() {
  return {{kCommunication,
           "com_dev_addr",
           "Device address",
           OneOfOrFirst(Addresses),
           {},
           "If the device is blank use the value 31 or auto.\n"
           "If the device is programmed use the value of COM_DEV_ADDR previously programmed."},
          {kCommunication, "bitrate", "Baudrate (bps)", Range(57600, HighestBitrate), "500000",
           "If the device is blank use the value 500000.\n"
           "If the device is programmed use the value 24000000 divided by the value of "
           "UART_BAUDRATE previously programmed."},
          {kCommunication, "uart_config", "UART_CONFIG register", Range(0, 511), "0",
           "If the device is blank use the value 0.\n"
           "If the device is programmed use the value of UART_CONFIG previously programmed."},
          AnimationFrame("animation_frame", "h03FF", 16,
                         "Wrong frame: the correct syntax is [W1 W2 W3 ... W16]",
                         "Insert the 16 data words (from h0000 to h03FF) to send\r\n"
                         "for the animation."),
          {"Animation", "animation_period", "Animation period (ms)", Range(10, 60000), "100"}};
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver;
  driver.keys = Join(kE522Keys, {{'B', {"iFamily"}}});

  driver.groups = Join(kStandardGroups, {{"Animation"}});
  driver.controls = Join(MakeStandardControls({.clockDriveCaption = kSxL04Drive,
                                               .clockFrequencyCaption = kSxL04Frequency,
                                               .clockMin = 100000,
                                               .ppsMin = 6500,
                                               .ppsDefault = "12000",
                                               .protocols = Protocols,
                                               .emptySelectsFirst = true}),
                         BusControls());

  const CommandMemory otp = E522Memory();
  // clang-format off
  driver.commands = {
      PowerOnRow("otp", true),
      ConnectRow("otp"),
      Row("BLANKCHECK_OTP", {{}, "blankcheck", NoSource}, otp, "Blank Check OTP memory"),
      Row("PROGRAM_OTP", {{}, "program"}, otp, "Program OTP memory", true),
      Row("VERIFY_OTP_READ", {{}, "verify -v read"}, otp, "Verify OTP memory (readout method)", true),
      Row("READ_OTP", {{}, "read"}, otp, "Read OTP memory"),
      {"ANIMATION", 1, "animation", "-", kEveryGroup, "otp", false, "Run animation", {"// Run animation", Command("animation")}},
  };
  // clang-format on

  // The last three bytes are reserved.
  driver.settings = {{"map",
                      {Bytes(4, {"OTP_StartAddr", "OTP_PageSize", "OTP_NumPage", "CFG_StartAddr",
                                 "CFG_EndAddr"})}},
                     {"par", {Bytes(1, {"iFamily", 0, 0, 0})}}};
  driver.answers = {
      .groups = {GroupOf(otp)}, .runEnd = ";", .anyNameHasRuns = true, .commandLines = false};
  // Only devices with four or five pages have a text.
  RequirementsText text{.lines = E522PageLines("OTP Memory", 5)};
  text.lines.back().when = KeyIs("OTP_NumPage", {5});
  driver.requirements.build = [text, hasText = KeyIs("OTP_NumPage", {4, 5})](const Device& device) {
    return hasText(device) ? BuildMemoryInfoText(text, device) : std::string();
  };
  driver.signals.startsEmpty = true;
  return driver;
}

}  // namespace qz::driver
