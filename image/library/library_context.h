#pragma once

#include "image/core/image_context.h"

namespace qz {

// The one context behind the library's exports. Its output settings and last error live as long as
// the loaded library; its items only during a call.
ImageContext& LibraryContext();

}  // namespace qz
