#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/core/drivers/driver_host.h"
#include "app/core/project/project.h"

namespace qz {

// The whole project file but its check line, from the project and the loaded driver. `program` is
// the program's name and version. Throws ProjectError or DriverError.
std::vector<std::string> WriteProjectScript(const Project& project, const DriverHost& drivers,
                                            std::string_view program);

}  // namespace qz
