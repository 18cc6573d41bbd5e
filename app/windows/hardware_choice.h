#pragma once

namespace qz {

struct Settings;

// The dialog that chooses a programmer model, its external module and its link, starting with those
// of the settings. False when it was cancelled; the settings are as before then.
bool ChooseHardware(Settings& settings);

}  // namespace qz
