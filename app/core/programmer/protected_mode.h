#pragma once

#include <functional>
#include <optional>
#include <string>

namespace qz {

class Comm;
class Ui;

// In operator mode the programmer takes no files but enciphered ones. Nothing when it doesn't tell.
std::optional<bool> IsOperatorMode(Comm& instrument);

struct ProtectionRequest {
  std::string password;
  bool admin = true;
};

// The dialogs that the sequence needs; nothing: cancelled.
struct ProtectedModeDialogs {
  std::function<std::optional<ProtectionRequest>()> enter;
  std::function<std::optional<std::string>()> leave;  // the password
};

// Switches the programmer's protection on or off over the open link. Answers the mode for the
// operator log, also when a step after the switch fails; an empty text when nothing was switched.
std::string SwitchProtectedMode(Comm& instrument, Ui& ui, const ProtectedModeDialogs& dialogs);

}  // namespace qz
