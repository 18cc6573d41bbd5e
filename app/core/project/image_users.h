#pragma once

#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

namespace qz {

// The names of the workspace's projects that have the image file, without the one of `project`.
std::vector<std::string> OtherImageUsers(std::string_view image,
                                         const std::filesystem::path& project,
                                         const std::filesystem::path& workspace);

}  // namespace qz
