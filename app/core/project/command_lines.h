#pragma once

#include "app/core/drivers/programming_commands.h"
#include "app/core/project/project.h"
#include "app/core/project/script_lines.h"

namespace qz {

// The chosen programming commands of a driver that describes its memory areas, and the
// disconnection after them. Throws ProjectError or DriverError.
void WriteProgrammingCommands(const Project& project, const DriverHost& drivers,
                              ScriptLines& lines);

}  // namespace qz
