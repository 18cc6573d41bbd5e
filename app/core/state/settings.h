#pragma once

#include <string>

namespace qz {

struct ProjectState;
class SettingsStore;

struct WindowPlace {
  int left = 0, top = 0, right = 0, bottom = 0;
  bool IsSet() const { return left || top || right || bottom; }
};

// Section "Data" of the profile.
struct Settings {
  std::string model;         // of the programmer; empty: none chosen
  std::string extModule;     // relay barrier or demultiplexer
  std::string commPort;      // "COM", "LAN" or "USB"
  std::string commSettings;  // of that channel
  std::string defaultCom, defaultLan, defaultUsb;
  std::string workspace;  // folder, without a separator at its end
  std::string language;   // empty or "English": no translation

  WindowPlace window;
  bool windowMaximized = false;

  bool logShowWindow = true;
  bool logFileEnabled = false;
  std::string logFileName = "mylog.txt";
  bool logSerialCommands = true;
  bool logOperatorCommands = true;
  WindowPlace logWindow;
};

inline constexpr char kSettingsNotStored[] =
    "The settings could not be stored: they will be lost when the program ends.\n"
    "Make sure that your home folder has room and is not write-protected.";

// Settings, site flags and access rights of the profile.
void LoadSettings(const SettingsStore& store, ProjectState& state);
// All of it but the access rights, which SaveUiAccess writes.
void SaveSettings(const ProjectState& state, SettingsStore& store);

// ApplyUiAccess: the stored rights count in restricted mode; otherwise all are granted.
void LoadUiAccess(const SettingsStore& store, ProjectState& state);
void SaveUiAccess(const ProjectState& state, SettingsStore& store);
void ApplyUiAccess(ProjectState& state);

}  // namespace qz
