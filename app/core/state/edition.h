#pragma once

#include <filesystem>

namespace qz {

// The product line that this installation belongs to, from "ProjGen.cfg" in the program's folder:
// 0 the maker's own, 1 and others those of partners. 0 without the file or its value.
int ReadEdition(const std::filesystem::path& programFolder);

// Whose profile the settings are in.
const char* CompanyOfEdition(int edition);

}  // namespace qz
