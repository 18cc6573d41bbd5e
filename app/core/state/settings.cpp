/*
 * Moves settings, site flags and access rights between ProjectState and a SettingsStore. The Visit
 * templates pair each key with its field; loading passes them a visitor that assigns, saving one
 * that writes. LoadSettings also loads the access rights, while SaveSettings leaves them to
 * SaveUiAccess. Neither save function calls Store(), so that remains for the caller.
 */
#include "app/core/state/settings.h"

#include <type_traits>

#include "app/core/state/project_state.h"
#include "app/core/state/settings_store.h"
#include "common/files.h"

namespace qz {
namespace {

const std::string kData = "Data";
const std::string kUiAccess = "UI_Access";

// Every value of the section with its key, in the order of the profile. `visit` gets the setting
// itself, so that reading and writing share the one list.
template <typename Settings, typename Visit>
void VisitTexts(Settings& settings, Visit visit) {
  // `Settings` is the template parameter here, not the struct: it is deduced as const when saving,
  // so one list serves both directions.
  visit("Model", settings.model);
  visit("ExtModule", settings.extModule);
  visit("Comm Port", settings.commPort);
  visit("Comm Settings", settings.commSettings);
  visit("Def_COM Settings", settings.defaultCom);
  visit("Def_LAN Settings", settings.defaultLan);
  visit("Def_USB Settings", settings.defaultUsb);
  visit("Workspace", settings.workspace);
  visit("Language", settings.language);
}

// The window name is the prefix of the four keys: "Log_Window" gives "Log_WindowLeft" and so on.
template <typename Place, typename Visit>
void VisitPlace(const std::string& window, Place& place, Visit visit) {
  visit(window + "Left", place.left);
  visit(window + "Top", place.top);
  visit(window + "Right", place.right);
  visit(window + "Bottom", place.bottom);
}

// The fields are int and bool mixed, so a visitor must accept both.
template <typename Settings, typename Visit>
void VisitNumbers(Settings& settings, Visit visit) {
  VisitPlace("Window", settings.window, visit);
  visit("WindowMaximized", settings.windowMaximized);
  visit("Log_ShowWindow", settings.logShowWindow);
  visit("Log_FileEnabled", settings.logFileEnabled);
  visit("Log_InfoSerialCmds", settings.logSerialCommands);
  visit("Log_InfoOperatorCmds", settings.logOperatorCommands);
  VisitPlace("Log_Window", settings.logWindow, visit);
}

// Keys count sites from 1: index 0 gives "SiteEnabled1".
std::string SiteKey(const char* word, std::size_t index) {
  return word + std::to_string(index + 1);
}

}  // namespace

void LoadSettings(const SettingsStore& store, ProjectState& state) {
  // Starting from a fresh object supplies the defaults and leaves nothing of the previous settings
  // behind.
  Settings settings;
  VisitTexts(settings,
             [&](const char* key, std::string& value) { value = store.Text(kData, key); });
  if (settings.workspace.empty()) settings.workspace = PathToUtf8(state.folders.program);
  VisitNumbers(settings, [&](const std::string& key, auto& value) {
    // The field's present value serves as the default for a missing key. The cast turns the stored
    // int back into the field's own type, so any number but 0 becomes true for a bool.
    value = static_cast<std::remove_reference_t<decltype(value)>>(store.Number(kData, key, value));
  });
  // Kept out of VisitTexts because a missing key must give the default name here, not an empty
  // text.
  settings.logFileName = store.Text(kData, "Log_FileName", settings.logFileName);
  state.settings = settings;

  for (std::size_t i = 0; i < state.sites.size(); ++i) {
    // Without a stored flag a site counts as enabled and present.
    state.sites[i].enabled = store.Number(kData, SiteKey("SiteEnabled", i), 1) != 0;
    state.sites[i].present = store.Number(kData, SiteKey("SitePresent", i), 1) != 0;
  }
  LoadUiAccess(store, state);
}

void SaveSettings(const ProjectState& state, SettingsStore& store) {
  VisitTexts(state.settings,
             [&](const char* key, const std::string& value) { store.SetText(kData, key, value); });
  for (std::size_t i = 0; i < state.sites.size(); ++i) {
    store.SetNumber(kData, SiteKey("SiteEnabled", i), state.sites[i].enabled);
    store.SetNumber(kData, SiteKey("SitePresent", i), state.sites[i].present);
  }
  // Taking the value as int turns the flags into 0 or 1.
  VisitNumbers(state.settings,
               [&](const std::string& key, int value) { store.SetNumber(kData, key, value); });
  store.SetText(kData, "Log_FileName", state.settings.logFileName);
}

void LoadUiAccess(const SettingsStore& store, ProjectState& state) {
  state.access.restricted = store.Number(kUiAccess, "UI_RESTRICT_MODE", 0) != 0;
  state.access.password = store.Text(kUiAccess, "UI_PSW");
  // A right without a stored value is denied, which has an effect in restricted mode only.
  for (std::size_t i = 0; i < kRightTable.size(); ++i) {
    state.access.rights[i] = store.Number(kUiAccess, kRightTable[i].key, 0) != 0;
  }
  ApplyUiAccess(state);
}

// Writes access.rights, not state.rights: outside restricted mode the latter grants everything,
// and saving it would wipe out the stored selection.
void SaveUiAccess(const ProjectState& state, SettingsStore& store) {
  store.SetNumber(kUiAccess, "UI_RESTRICT_MODE", state.access.restricted);
  store.SetText(kUiAccess, "UI_PSW", state.access.password);
  for (std::size_t i = 0; i < kRightTable.size(); ++i) {
    store.SetNumber(kUiAccess, kRightTable[i].key, state.access.rights[i]);
  }
}

// Must run after each change of `access`, since `rights` is a copy that doesn't follow by itself.
void ApplyUiAccess(ProjectState& state) {
  state.rights = state.access.restricted ? state.access.rights : AllRights();
}

}  // namespace qz
