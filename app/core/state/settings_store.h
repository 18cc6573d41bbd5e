#pragma once

#include <string>

namespace qz {

// The user's profile: named values in sections. Each edition has its own.
class SettingsStore {
 public:
  virtual ~SettingsStore() = default;
  virtual std::string Text(const std::string& section, const std::string& key,
                           const std::string& missing = {}) const = 0;
  virtual int Number(const std::string& section, const std::string& key, int missing) const = 0;
  virtual void SetText(const std::string& section, const std::string& key,
                       const std::string& value) = 0;
  virtual void SetNumber(const std::string& section, const std::string& key, int value) = 0;
  // Whether what was set outlasts the program.
  virtual bool Store() = 0;
};

}  // namespace qz
