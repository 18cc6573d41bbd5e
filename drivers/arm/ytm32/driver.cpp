// Yuntu YTM32 automotive controllers on SWD.
#include <algorithm>
#include <array>
#include <string_view>

#include "drivers/arm/swd_drivers.h"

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
  DriverDefinition driver = DriverWithFiveMemories();
  driver.accept = HasKnownMemories;
  driver.groups.push_back({"Advanced"});
  driver.controls.push_back(SkipEraseIfBlank("Advanced", OneOfOrFirst({"enable", "disable"})));

  const CommandMemory pflash{"pflash", kProgramFlash}, dflash{"dflash", kDataFlash},
      otp{"otp_nvr", kOtp}, customer{"cus_nvr", kCustomer};
  const Condition hasData = HasMemory("DFLASH"), hasSpecial = HasMemory("OTP_NVR");
  const MemoryStep verifyCrc{
      {"// Verifies %s memory (CRC method)"}, "verify -v chks", WithSource, "crc"};
  const MemoryStep readCrc{{"// Reads %s memory (CRC method)"}, "read -v crc"};
  // clang-format off
  driver.commands = {
      PowerOnRow("flash"),
      ConnectRow("flash"),
      Row("ERASE_PFLASH", kErase, pflash, "Erase PFLASH memory", true),
      Row("BLANKCHECK_PFLASH", kBlankCheck, pflash, "Blank Check PFLASH memory", true),
      Row("PROGRAM_PFLASH", kProgram, pflash, "Program PFLASH memory", true),
      Row("VERIFY_PFLASH_READ", kVerify, pflash, "Verify PFLASH memory (readout method)", true),
      Row("VERIFY_PFLASH_CRC", verifyCrc, pflash, "Verify PFLASH memory (CRC method)", true),
      Row("READ_PFLASH", kRead, pflash, "Read PFLASH memory"),
      Row("READ_PFLASH_CRC", readCrc, pflash, "Read PFLASH memory (CRC method)"),
      Row("ERASE_DFLASH", kErase, dflash, "Erase DFLASH memory", false, hasData),
      Row("BLANKCHECK_DFLASH", kBlankCheck, dflash, "Blank Check DFLASH memory", false, hasData),
      Row("PROGRAM_DFLASH", kProgram, dflash, "Program DFLASH memory", false, hasData),
      Row("VERIFY_DFLASH_READ", kVerify, dflash, "Verify DFLASH memory (readout method)", false, hasData),
      Row("VERIFY_DFLASH_CRC", verifyCrc, dflash, "Verify DFLASH memory (CRC method)", false, hasData),
      Row("READ_DFLASH", kRead, dflash, "Read DFLASH memory", false, hasData),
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
  };
  // clang-format on

  driver.answers.groups = {PlacedMemory("pflash", kProgramFlash, "PFLASH memory"),
                           PlacedMemory("dflash", kDataFlash, "DFLASH memory"),
                           PlacedMemory("otp_nvr", kOtp, "OTP_NVR memory"),
                           PlacedMemory("cus_nvr", kCustomer, "CUS_NVR memory")};
  return driver;
}

}  // namespace qz::driver
