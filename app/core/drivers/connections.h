// How the programmer's lines are wired to the target device, as the driver tells it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/core/drivers/driver_host.h"

namespace qz {

struct IspConnection {
  std::string line;  // of the programmer, "SxL01"
  std::string name, description;
};

// The ten lines of one site, whose names begin with `site`: "Sx" or "S1".
std::vector<IspConnection> SiteConnections(const DriverHost& drivers, std::string_view site);

// What else must be wired; both texts may be empty.
IspConnection ConnectionNote(const DriverHost& drivers);

// The two large connectors of the drivers with a layout of their own, side by side.
std::string ConnectorTable(const DriverHost& drivers);

}  // namespace qz
