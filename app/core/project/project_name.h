#pragma once

#include <filesystem>
#include <string_view>

namespace qz {

inline constexpr std::string_view kInvalidNameCharacters = "\"/ \\|?*.,:;<>";
inline constexpr int kProjectNameLength = 35;

bool IsValidProjectName(std::string_view name);
// Letters beyond the Latin ones take more room on the programmer's card.
bool IsProjectNameTooLong(std::string_view name);

// The project file of that name, which may exist already. Makes the folders for projects
// and images when an existing workspace lacks them.
std::filesystem::path MakeProjectPath(const std::filesystem::path& workspace,
                                      std::string_view name);

}  // namespace qz
