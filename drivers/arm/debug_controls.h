// Controls that the drivers for S32K3 and CC27 controllers share. The programmer takes their values
// from the project.
#pragma once

#include <vector>

#include "drivers/framework/rows.h"
#include "drivers/framework/structured_device.h"

namespace qz::driver {

inline std::vector<Control> DebugAuthorization(Choices modes) {
  const char* group = "Security";
  return {
      {group,
       "password_mode",
       "Debug authorization",
       OneOfOrFirst(std::move(modes)),
       {},
       "This MCU function prevents the Flash memory from being read out by anyone other than the "
       "user.\nThe security code written to the UTest memory of the MCU must match the security "
       "code set in this dialog box."},
      {group, "password_src", "Password verification from", OneOfOrFirst({"file", "constant"}),
       "constant",
       "constant: the password is loaded from the text box below.\n"
       "file: the password is loaded from the image file at address range h1B000080-h1B00008F."},
      PasswordValue(group),
  };
}

inline std::vector<Control> ChecksumMethods() {
  return {
      {"Advanced", "verify_checksum_type", "Verify checksum method", OneOfOrFirst({"crc32"})},
      {"Advanced", "read_checksum_type", "Read checksum method", OneOfOrFirst({"crc32"})},
  };
}

}  // namespace qz::driver
