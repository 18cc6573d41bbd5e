/*
 * Reads the edition number from an INI-style file and names the company that belongs to it. The
 * first iProduct inside [General] counts; section and key are compared without regard to case.
 */
#include "app/core/state/edition.h"

#include <cstdlib>
#include <string>

#include "common/files.h"
#include "common/text.h"

namespace qz {

int ReadEdition(const std::filesystem::path& programFolder) {
  const auto path = FindIgnoringCase(programFolder, "ProjGen.cfg");
  const auto file = path ? ReadFile(*path) : std::nullopt;
  if (!file) return 0;
  bool inGeneral = false;
  for (const auto part : Split(*file, '\n')) {
    const auto line = Trim(part);
    if (line.starts_with('[')) {
      inGeneral = EqualsIgnoreCase(line, "[General]");
      continue;
    }
    const auto equals = line.find('=');
    if (inGeneral && equals != std::string_view::npos &&
        EqualsIgnoreCase(Trim(line.substr(0, equals)), "iProduct")) {
      // atoi skips blanks after the equals sign and gives 0 for text that isn't a number, the same
      // result as for a missing value.
      return std::atoi(std::string(line.substr(equals + 1)).c_str());
    }
  }
  return 0;
}

const char* CompanyOfEdition(int edition) {
  switch (edition) {
    case 0:
      return "Velmora";
    case 1:
      return "Dorlin Engineering";
    default:
      return "Pentrel Works";
  }
}

}  // namespace qz
