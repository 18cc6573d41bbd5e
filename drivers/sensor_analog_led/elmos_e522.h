// What the drivers for E522 LED drivers share: memory pages that can be written once, and an
// animation that the device plays.
#pragma once

#include <string>
#include <vector>

#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

inline const std::vector<Keys> kE522Keys = {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
                                            {'W', {"VddMin", "VddMax", "VddDef"}},
                                            {'L', {"OTP_StartAddr", "OTP_PageSize", "OTP_NumPage"}},
                                            {'L', {"CFG_StartAddr", "CFG_EndAddr"}}};

inline std::uint32_t E522MemorySize(const Device& device) {
  return device["OTP_NumPage"] * device["OTP_PageSize"];
}

inline CommandMemory E522Memory() {
  return {"otp", OneRange("OTP_StartAddr", E522MemorySize)};
}

inline std::vector<RequirementsLine> E522PageLines(const std::string& label, std::uint32_t pages) {
  const auto pageStart = [](const Device& device, std::uint32_t page) {
    return device["OTP_StartAddr"] + page * device["OTP_PageSize"];
  };
  std::vector<RequirementsLine> lines;
  for (std::uint32_t page = 0; page < pages; ++page) {
    lines.push_back({label + " - PAGE" + std::to_string(page) + ":     h%08X-h%08X",
                     {[=](const Device& device) { return pageStart(device, page); },
                      [=](const Device& device) { return pageStart(device, page + 1) - 1; }}});
  }
  return lines;
}

// `count` numbers of equal length in square brackets, at first `number` each: "[hFF hFF]". Only the
// length of a new value is checked.
inline Control AnimationFrame(const char* name, const std::string& number, std::size_t count,
                              const std::string& error, Text notes) {
  const std::string frame = "[" + Repeat(number + " ", count - 1) + number + "]";
  const ValueCheck bracketed = Bracketed(error, frame.size(), AllowInnerBrackets).check;
  const ValueCheck check = [=](const Device& device, std::string& value, std::string& message) {
    if (!bracketed(device, value, message)) return false;
    if (value.size() == frame.size()) return true;
    message = error;
    return false;
  };
  return {"Animation", name, "Animation frame", Checked(check), frame, std::move(notes)};
}

}  // namespace qz::driver
