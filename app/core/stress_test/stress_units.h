#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace qz {

class SettingsStore;

// A programmer under test, with the command that it is sent again and again.
struct StressUnit {
  std::string model, extModule;
  std::string channel, settings;  // of its link
  std::string command = "#status -o ping";
  std::uint32_t runs = 0, passes = 0;  // of the present test
  std::string failure = {};            // the last one
};

constexpr std::size_t kMaxStressUnits = 16;

// The units are kept in the profile; a command that holds a password isn't.
std::vector<StressUnit> LoadStressUnits(const SettingsStore& store);
void SaveStressUnits(const std::vector<StressUnit>& units, SettingsStore& store);

}  // namespace qz
