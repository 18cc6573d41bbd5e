#pragma once

#include <exception>

#include "image/core/image_context.h"

namespace qz {

// The one context behind the library's exports. Its output settings and last error live as long as
// the loaded library; its items only during a call.
ImageContext& LibraryContext();

// Runs the body of an export: nothing that is thrown may cross the library's border.
template <typename Body>
int Guarded(const Body& body) {
  try {
    return body(LibraryContext());
  } catch (const std::exception& failure) {
    LibraryContext().FreeAllItems();
    LibraryContext().ReportCreationError(failure.what());
    return 0;
  }
}

}  // namespace qz
