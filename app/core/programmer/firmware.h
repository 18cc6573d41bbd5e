#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "app/core/programmer/comm.h"

namespace qz {

// The name that the firmware file of a programmer model must have.
std::string FirmwareFileName(std::string_view model);
// Whether it is such a file, by its name and its head.
bool IsFirmwareFile(const std::filesystem::path& file, std::string_view model);

// Sends the file and restarts the programmer, which takes a while and ends the link.
bool UpdateFirmware(Comm& comm, const std::filesystem::path& file, const Comm::ShowPercent& show);
bool ResetProgrammer(Comm& comm);

}  // namespace qz
