#pragma once

#include <filesystem>

namespace qz {

// Where the program finds its files; set once at start, so that tests can bring their own.
struct ProgramFolders {
  std::filesystem::path program;  // ProjGen.cfg, translations, "Drivers" with the .qzd modules
  std::filesystem::path drivers;  // the tgt_* libraries; the program's folder
};

}  // namespace qz
