// The commands' functions: in open_window.cpp when they only open a window, else in the file of
// their name. A new command gets a function here and a row in command_table.cpp.
#pragma once

#include <string>

#include "app/core/project/project.h"

class QWidget;

namespace qz {

class DriverHost;
struct CommandContext;
struct Wording;

void NewProject(CommandContext& context);
void OpenProjectFile(CommandContext& context);

void SelectHardwareModel(CommandContext& context);
void EditHardwareSettings(CommandContext& context);
void EditMiscSettings(CommandContext& context);

void EditProject(CommandContext& context);  // the project wizard
void AnalyseMemoryMaps(CommandContext& context);
void ShowIspConnections(CommandContext& context);

void RunProjectFile(CommandContext& context);
void RunProjectStep(CommandContext& context, ProjectStep step);

void ToggleLogWindow(CommandContext& context);
void EditLogSettings(CommandContext& context);
void ClearLogWindow(CommandContext& context);

void OpenTerminal(CommandContext& context);
void ManageFiles(CommandContext& context);
void ShowVolatileMemory(CommandContext& context);
void RunStressTest(CommandContext& context);
void SwitchProtectedModeCommand(CommandContext& context);
void ToggleUiAccessMode(CommandContext& context);

void OpenUsersManual(CommandContext& context);
void OpenProgrammersManual(CommandContext& context);
void ShowAbout(CommandContext& context);

void PingInstrument(CommandContext& context);

// Also for a project that isn't the current one yet.
void ShowMemoryMap(const Project& project, const Wording& wording, const DriverHost& drivers,
                   QWidget& parent);
void ShowSiteErrors(CommandContext& context, int site);  // 0: the whole project
void ShowSiteInfo(CommandContext& context, int site);    // the same, with a link of its own
void SelectLanguage(CommandContext& context, const std::string& language);

}  // namespace qz
