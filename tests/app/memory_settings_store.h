/*
 * Keeps settings in a map under section and key, so that tests can prepare and inspect them
 * without a file. Numbers are stored as text and converted on reading.
 */
#pragma once

#include <cstdlib>
#include <map>
#include <utility>

#include "app/core/state/settings_store.h"

namespace qz {

// A profile that lives as long as its object.
class MemorySettingsStore : public SettingsStore {
 public:
  std::string Text(const std::string& section, const std::string& key,
                   const std::string& missing = {}) const override {
    const auto found = values_.find({section, key});
    return found == values_.end() ? missing : found->second;
  }
  int Number(const std::string& section, const std::string& key, int missing) const override {
    // The default passes through text as well. A stored text that isn't a number gives 0, not
    // `missing`.
    return std::atoi(Text(section, key, std::to_string(missing)).c_str());
  }
  void SetText(const std::string& section, const std::string& key,
               const std::string& value) override {
    values_[{section, key}] = value;
  }
  void SetNumber(const std::string& section, const std::string& key, int value) override {
    SetText(section, key, std::to_string(value));
  }
  bool Store() override { return canStore; }

  // Set to false to play a failed save; the values stay readable.
  bool canStore = true;

 private:
  std::map<std::pair<std::string, std::string>, std::string> values_;
};

}  // namespace qz
