#include "app/core/stress_test/stress_units.h"

#include "app/core/log/log.h"
#include "app/core/state/settings_store.h"
#include "common/format.h"

namespace qz {
namespace {

constexpr char kSection[] = "StressTest";

constexpr std::pair<const char*, std::string StressUnit::*> kFields[] = {
    {"Model", &StressUnit::model},     {"Module", &StressUnit::extModule},
    {"Port", &StressUnit::channel},    {"Settings", &StressUnit::settings},
    {"Command", &StressUnit::command},
};

std::string Key(std::size_t unit, const char* field) {
  return Format("U%d_%s", static_cast<int>(unit), field);
}

}  // namespace

std::vector<StressUnit> LoadStressUnits(const SettingsStore& store) {
  std::vector<StressUnit> units;
  while (units.size() < kMaxStressUnits) {
    StressUnit unit;
    for (const auto& [name, field] : kFields) {
      const std::string value = store.Text(kSection, Key(units.size(), name));
      if (field != &StressUnit::command || !value.empty()) unit.*field = value;
    }
    if (unit.model.empty()) break;
    units.push_back(std::move(unit));
  }
  return units;
}

void SaveStressUnits(const std::vector<StressUnit>& units, SettingsStore& store) {
  for (std::size_t i = 0; i < kMaxStressUnits; ++i) {
    for (const auto& [name, field] : kFields) {
      std::string value = i < units.size() ? units[i].*field : std::string();
      if (HidePasswords(value) != value) value.clear();
      store.SetText(kSection, Key(i, name), value);
    }
  }
}

}  // namespace qz
