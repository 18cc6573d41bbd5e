// Access signatures: four words that the programmer must send before the device lets it in.
#pragma once

#include <string>
#include <vector>

#include "drivers/framework/driver_definition.h"

namespace qz::driver {

// The controls <name>_src and <name>_value. The custom value begins as that of the database.
inline std::vector<Control> SignatureControls(const std::string& name, const std::string& caption,
                                              std::vector<Value> words) {
  const Text value = [words = Bytes(2, std::move(words))](const Device& device) {
    SettingValues bytes;
    words(device, bytes);
    return "[" + bytes.Joined() + "]";
  };
  return {{"Security", name + "_src", caption + " type", OneOfOrFirst({"default", "custom"})},
          {"Security", name + "_value", caption + " custom value",
           Bracketed("Wrong Signature string: the right syntax is [SIGN0_LSB SIGN0_MSB SIGN1_LSB "
                     "SIGN1_MSB SIGN2_LSB SIGN2_MSB SIGN3_LSB SIGN3_MSB]",
                     2, AllowInnerBrackets),
           value}};
}

}  // namespace qz::driver
