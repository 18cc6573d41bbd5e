/*
 * Switches the programmer between normal and protected mode with a series of "#sys" commands over
 * an open link. SwitchProtectedMode asks for the present level, gets a password from the matching
 * dialog, sends the commands and then asks who the user is, so the mode it reports is one that the
 * programmer confirmed. Sequence shows an error in the Ui for each command that fails, and its
 * caller stops there.
 */
#include "app/core/programmer/protected_mode.h"

#include <algorithm>

#include "app/core/programmer/comm.h"
#include "app/core/programmer/instrument.h"
#include "app/core/state/access_rights.h"
#include "app/core/state/ui.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr char kProtectionError[] = "Set Protection Password Error";
constexpr char kAdminError[] = "Set Admin Mode Error";
constexpr char kTitle[] = "Protected mode Settings";

class Sequence {
 public:
  Sequence(Comm& instrument, Ui& ui) : instrument_(instrument), ui_(ui) {}

  std::optional<std::string> Ask(const char* question) {
    std::string reply;
    if (!Do(question, kNoAnswer, &reply)) return std::nullopt;
    // The replies are compared as whole texts later, so a line end left in "none" would make it
    // match nothing.
    std::erase(reply, '\n');
    return reply;
  }

  bool SetProtection(const std::string& password, const char* enable) {
    return Do(Format("#sys -o set -p protection --password %s --enable %s", password, enable),
              kProtectionError);
  }

  bool LogIn(const std::string& password) {
    return Do(Format("#sys -o set -p user --name admin --password %s", password), kAdminError);
  }

 private:
  bool Do(const std::string& command, const char* error, std::string* reply = nullptr) {
    if (instrument_.Execute(command, reply)) return true;
    ui_.Error(error);
    return false;
  }

  Comm& instrument_;
  Ui& ui_;
};

}  // namespace

std::optional<bool> IsOperatorMode(Comm& instrument) {
  std::string user;
  // Sent without Sequence, so a failure shows no message; the caller only sees nullopt.
  if (!instrument.Execute("#sys -o get -p user", &user)) return std::nullopt;
  return EqualsIgnoreCase(Trim(user), "operator");
}

std::string SwitchProtectedMode(Comm& instrument, Ui& ui, const ProtectedModeDialogs& dialogs) {
  Sequence sequence(instrument, ui);
  const auto level = sequence.Ask("#sys -o get -p protection");
  if (!level) return {};

  if (EqualsIgnoreCase(*level, "level 02")) {
    const auto password = dialogs.leave();
    if (!password) return {};
    // The login comes first: if it fails, the command that disables protection isn't sent.
    if (!sequence.LogIn(*password) || !sequence.SetProtection(*password, "no")) return {};
    const auto user = sequence.Ask("#sys -o get -p user");
    if (user && EqualsIgnoreCase(*user, "none")) {
      ui.Info("The programmer has been set in normal mode (protection disabled)", kTitle);
      return "normal mode (protection disabled)";
    }
    // When the question itself failed, Ask has already shown an error; this one is for an
    // unexpected user.
    if (user) ui.Error(kProtectionError);
    return "protection disabled";
  }

  const auto request = dialogs.enter();
  if (!request) return {};
  if (!sequence.SetProtection(request->password, "yes")) return {};
  constexpr char kEnabled[] = "protection enabled";  // whatever fails from here on
  // For operator mode no login is sent; the check below expects "operator" straight after
  // enabling.
  if (request->admin && !sequence.LogIn(request->password)) return kEnabled;
  const auto user = sequence.Ask("#sys -o get -p user");
  if (!user) return kEnabled;
  const std::string mode = request->admin ? "admin" : "operator";
  if (!EqualsIgnoreCase(*user, mode)) {
    ui.Error(kAdminError);
    return kEnabled;
  }
  ui.Info("The programmer has been set in " + mode + " mode", kTitle);
  return mode + " mode (protection enabled)";
}

}  // namespace qz
