#pragma once

#include <functional>
#include <string>

#include "app/core/drivers/driver_host.h"
#include "app/core/project/project.h"

namespace qz {

// Fills the project from its own lines, without a driver: target, driver module, steps and image.
// This never fails, so that a project can be run which the wizard can't edit.
void ReadProjectLines(Project& project);

// Loads the project's driver and gives it the values and chosen commands of the lines; fills the
// memory areas and the run time. `goOn` is asked about a line that the driver refuses. Throws
// ProjectError or DriverError.
void ReadProjectScript(Project& project, DriverHost& drivers,
                       const std::function<bool(const std::string& question)>& goOn);

}  // namespace qz
