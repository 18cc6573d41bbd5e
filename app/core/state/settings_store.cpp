/*
 * Keeps the profile's values in memory, as text under the pair of section and key. Numbers are
 * held in decimal, so what SetNumber stores can also be read with Text.
 */
#include "app/core/state/settings_store.h"

#include <cstdlib>

namespace qz {

std::string MemorySettingsStore::Text(const std::string& section, const std::string& key,
                                      const std::string& missing) const {
  const auto found = values_.find({section, key});
  return found == values_.end() ? missing : found->second;
}

int MemorySettingsStore::Number(const std::string& section, const std::string& key,
                                int missing) const {
  const auto found = values_.find({section, key});
  // `missing` is returned for an absent key only; a stored text that isn't a number gives 0.
  return found == values_.end() ? missing : std::atoi(found->second.c_str());
}

void MemorySettingsStore::SetText(const std::string& section, const std::string& key,
                                  const std::string& value) {
  values_[{section, key}] = value;
}

void MemorySettingsStore::SetNumber(const std::string& section, const std::string& key, int value) {
  values_[{section, key}] = std::to_string(value);
}

}  // namespace qz
