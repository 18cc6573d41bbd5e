#pragma once

#include <QSettings>

#include "app/core/state/settings_store.h"

namespace qz {

// The user's settings on this system, apart for each edition.
class Profile : public SettingsStore {
 public:
  explicit Profile(int edition);

  std::string Text(const std::string& section, const std::string& key,
                   const std::string& missing = {}) const override;
  int Number(const std::string& section, const std::string& key, int missing) const override;
  void SetText(const std::string& section, const std::string& key,
               const std::string& value) override;
  void SetNumber(const std::string& section, const std::string& key, int value) override;
  bool Store() override;

 private:
  QSettings settings_;
};

}  // namespace qz
