#pragma once

#include <string>
#include <string_view>

namespace qz {

class Comm;
struct Wording;

// What the programmer tells of itself: model, serial number and versions.
std::string BuildModelInfoText(Comm& comm, const Wording& wording);

// Name, version and date of each module in columns, with the module's notice when it is wanted.
std::string FormatVersionTable(std::string_view answer, bool withNotice);

}  // namespace qz
