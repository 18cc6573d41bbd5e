#pragma once

#include <filesystem>
#include <string>
#include <string_view>

namespace qz {

class Comm;

// The name that the firmware file of a programmer model must have.
std::string FirmwareFileName(std::string_view model);
// Whether it is such a file, by its name and its head.
bool IsFirmwareFile(const std::filesystem::path& file, std::string_view model);

// Restarts the programmer, which takes a while and ends the link.
bool ResetProgrammer(Comm& comm);

}  // namespace qz
