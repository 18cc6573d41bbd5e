// Versions of the programmer's driver modules: files "*.qzd" on the PC and on the programmer.
#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace qz {

// 01.02.03.04 is 01020304 hexadecimal; 0: there is none.
using ModuleVersion = std::uint32_t;

inline constexpr std::string_view kDriverModuleSuffix = ".qzd";

// The module file in the program's folder "Drivers".
std::optional<std::filesystem::path> FindModuleFile(const std::filesystem::path& programFolder,
                                                    std::string_view module);
// Its version; nothing when it can't be read.
std::optional<ModuleVersion> ReadModuleFileVersion(const std::filesystem::path& programFolder,
                                                   std::string_view module);

// The module's line in the programmer's answer to "#sys -o get -p ver -v drivers"; empty without.
std::string FindModuleLine(std::string_view answer, std::string_view module);
ModuleVersion ModuleLineVersion(std::string_view line);

}  // namespace qz
