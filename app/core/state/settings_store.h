#pragma once

#include <map>
#include <string>
#include <utility>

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
};

// Lives as long as its object: for tests and tools without a profile.
class MemorySettingsStore : public SettingsStore {
 public:
  std::string Text(const std::string& section, const std::string& key,
                   const std::string& missing = {}) const override;
  int Number(const std::string& section, const std::string& key, int missing) const override;
  void SetText(const std::string& section, const std::string& key,
               const std::string& value) override;
  void SetNumber(const std::string& section, const std::string& key, int value) override;

 private:
  std::map<std::pair<std::string, std::string>, std::string> values_;
};

}  // namespace qz
