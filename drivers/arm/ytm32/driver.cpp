// Yuntu YTM32 automotive controllers on SWD.
#include <algorithm>
#include <array>
#include <string_view>

#include "drivers/arm/program_and_data_flash.h"

namespace qz::driver {
namespace {

enum Slot { kProgramFlash, kDataFlash, kOtp, kCustomer };

bool HasKnownMemories(Device& device) {
  using Names = std::array<std::string_view, 4>;
  constexpr Names kKnown[] = {{"PFLASH", "DFLASH", "OTP_NVR", "CUS_NVR"},
                              {"PFLASH", "DFLASH", "-", "-"},
                              {"PFLASH", "-", "-", "-"}};
  const Names names{device.Slot(kProgramFlash).name, device.Slot(kDataFlash).name,
                    device.Slot(kOtp).name, device.Slot(kCustomer).name};
  return std::ranges::find(kKnown, names) != std::end(kKnown);
}

}  // namespace

DriverDefinition DefineDriver() {
  DriverDefinition driver = ProgramAndDataFlashDriver("CRC");
  driver.accept = HasKnownMemories;

  const CommandMemory otp{"otp_nvr", kOtp}, customer{"cus_nvr", kCustomer};
  const Condition hasSpecial = HasMemory("OTP_NVR");
  Find(driver.commands, "VERIFY_PFLASH_CRC").checked = true;
  // clang-format off
  driver.commands = Join(driver.commands, {
      Row("BLANKCHECK_OTP_NVR", kBlankCheck, otp, "Blank Check OTP NVR memory", false, hasSpecial),
      Row("PROGRAM_OTP_NVR", kProgram, otp, "Program OTP NVR memory", false, hasSpecial),
      Row("VERIFY_OTP_NVR_READ", kVerify, otp, "Verify OTP NVR memory (readout method)", false, hasSpecial),
      Row("READ_OTP_NVR", kRead, otp, "Read OTP NVR memory", false, hasSpecial),
      Row("ERASE_CUS_NVR", kErase, customer, "Erase CUS NVR memory", false, hasSpecial),
      Row("BLANKCHECK_CUS_NVR", kBlankCheck, customer, "Blank Check CUS NVR memory", false, hasSpecial),
      Row("PROGRAM_CUS_NVR", kProgram, customer, "Program CUS NVR memory", false, hasSpecial),
      Row("VERIFY_CUS_NVR_READ", kVerify, customer, "Verify CUS NVR memory (readout method)", false, hasSpecial),
      Row("READ_CUS_NVR", kRead, customer, "Read CUS NVR memory", false, hasSpecial),
      RunRow("flash"),
  });
  // clang-format on

  driver.answers.groups =
      Join(driver.answers.groups, {PlacedMemory("otp_nvr", kOtp, "OTP_NVR memory"),
                                   PlacedMemory("cus_nvr", kCustomer, "CUS_NVR memory")});
  return driver;
}

}  // namespace qz::driver
