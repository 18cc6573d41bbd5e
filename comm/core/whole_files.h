// Which files of which programmers are known to be whole: what all links of the process sent or
// compared. Any thread may ask.
#pragma once

#include <string>

#include "common/checksum.h"

namespace qz {

struct WholeFile {
  std::string serialNumber;  // of the programmer that has it; empty: nothing is known
  Md5Digest md5{};
  unsigned transfers = 0;  // how many began
};

WholeFile FindWholeFile(const std::string& address, const std::string& path);
// Forgets the file: from here on a part may be there. A programmer can have several addresses; one
// that doesn't tell its number may be any.
WholeFile BeginTransfer(const std::string& address, const std::string& path,
                        const std::string& serialNumber);
// Of a file that one of the above answered. When a transfer began since, nothing is remembered.
void RememberWholeFile(const std::string& address, const std::string& path, const WholeFile& file);

}  // namespace qz
