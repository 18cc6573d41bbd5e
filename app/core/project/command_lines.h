#pragma once

#include "app/core/drivers/programming_commands.h"
#include "app/core/project/project.h"
#include "app/core/project/script_lines.h"

namespace qz {

// Whether the driver writes only a comment for the command: it lacks the memory's addresses.
// Throws DriverError.
bool IsIdle(const DriverHost& drivers, const std::string& command);

// Commands that have nothing to do without an image file: they write its data or compare with it.
// Throws DriverError.
std::vector<std::string> CommandsWithImage(const DriverHost& drivers);

// The captions of chosen commands that erase a whole memory although the settings have a smaller
// range for it; empty: none. Who saves the project must be asked. Throws DriverError.
std::string FullErases(const Project& project, const DriverHost& drivers);

// The chosen programming commands of a driver that describes its memory areas, and the
// disconnection after them. Throws ProjectError or DriverError.
void WriteProgrammingCommands(const Project& project, const DriverHost& drivers,
                              ScriptLines& lines);

}  // namespace qz
