// The exports that need no window.
#include <algorithm>

#include "common/text.h"
#include "image/library/library_context.h"
#include "image/library/qzimage.h"

namespace {

std::size_t Capacity(int size) {
  return static_cast<std::size_t>(std::max(size, 0));
}

}  // namespace

qz::ImageContext& qz::LibraryContext() {
  static ImageContext context;
  return context;
}

int QZIMAGE_SetDefaultImagePath(const char16_t* folder) {
  return qz::Guarded([&](qz::ImageContext& context) {
    context.defaultImagePath = qz::ToUtf8(folder);
    return 1;
  });
}

int QZIMAGE_GetImageFilename(const char16_t* recipe, char16_t* buffer, int size) {
  return qz::Guarded([&](qz::ImageContext& context) {
    context.settings.fileOut.clear();
    context.ParseImageRecipe(qz::ToUtf8(recipe));
    context.FreeAllItems();
    qz::CopyToBuffer(context.settings.fileOut, buffer, Capacity(size));
    return 1;
  });
}

int QZIMAGE_CommandLineExecution(const char16_t* recipe) {
  return qz::Guarded([&](qz::ImageContext& context) {
    context.settings.fileOut.clear();
    qz::OutputOptions options;
    const bool written = context.ParseImageRecipe(qz::ToUtf8(recipe)) &&
                         context.ReadOutputSettings(options) && context.GenerateOutput(options);
    context.FreeAllItems();
    return written ? 1 : 0;
  });
}

int QZIMAGE_GetLastErrorMessage(char16_t* buffer, int size) {
  return qz::Guarded([&](qz::ImageContext& context) {
    if (!qz::CopyToBuffer(context.lastError, buffer, Capacity(size))) return -1;
    return static_cast<int>(std::char_traits<char16_t>::length(buffer));
  });
}
