#pragma once

#include <filesystem>
#include <string>

namespace qz {

// What the program's texts follow: its names by edition and programmer model, and the language.
struct Wording {
  int edition = 0;
  std::string model;
  std::string language;                // empty or "English": no translation
  std::filesystem::path translations;  // their folder
};

}  // namespace qz
