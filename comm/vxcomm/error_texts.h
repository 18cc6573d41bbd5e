#pragma once

#include "comm/core/programmer_link.h"

namespace qz {

// The text that callers of the library get for an error; empty for a code without one.
const char* ErrorText(LinkError error);

}  // namespace qz
