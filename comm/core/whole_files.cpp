#include "comm/core/whole_files.h"

#include <map>
#include <mutex>

#include "common/text.h"

namespace qz {
namespace {

struct Memory {
  std::mutex mutex;
  std::map<std::pair<std::string, std::string>, WholeFile> files;  // by path and address
};

Memory& Known() {
  static Memory memory;
  return memory;
}

// The card knows no letter case.
std::pair<std::string, std::string> Key(const std::string& address, const std::string& path) {
  return {ToUpper(path), address};
}

}  // namespace

WholeFile FindWholeFile(const std::string& address, const std::string& path) {
  const std::lock_guard lock(Known().mutex);
  return Known().files[Key(address, path)];
}

WholeFile BeginTransfer(const std::string& address, const std::string& path,
                        const std::string& serialNumber) {
  const std::lock_guard lock(Known().mutex);
  const auto key = Key(address, path);
  WholeFile& begun = Known().files[key];
  for (auto& [other, file] : Known().files) {
    if (other.first != key.first) continue;
    const bool elsewhere = !serialNumber.empty() && file.serialNumber != serialNumber;
    if (&file != &begun && elsewhere) continue;
    file = {{}, {}, file.transfers + 1};
  }
  return begun;
}

void RememberWholeFile(const std::string& address, const std::string& path, const WholeFile& file) {
  const std::lock_guard lock(Known().mutex);
  WholeFile& known = Known().files[Key(address, path)];
  if (known.transfers == file.transfers) known = file;
}

}  // namespace qz
