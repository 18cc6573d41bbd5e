// qzimgcli: runs the image recipe given by its arguments. Prints nothing when the output was
// written.
#include <cstdio>
#include <string>

#include "image/core/image_context.h"

namespace {

enum ExitCode { kWritten = 0, kArgumentsError = 2, kCreationError = 3 };

// Arguments that hold a blank become quoted values.
std::string JoinArguments(int count, char* arguments[]) {
  std::string recipe;
  for (int i = 1; i < count; ++i) {
    const std::string argument = arguments[i];
    const char* quote = argument.find(' ') == std::string::npos ? "" : "\"";
    recipe += quote + argument + quote + " ";
  }
  return recipe;
}

}  // namespace

int main(int argc, char* argv[]) {
  qz::ImageContext context;
  std::string errorPlace;
  context.errorSink = [&errorPlace](const std::string&, const std::string& place) {
    errorPlace = place;
  };
  const auto fail = [&](const char* step, ExitCode code) {
    std::printf("%s error: %s\n", step, context.lastError.c_str());
    std::fflush(stdout);
    if (!errorPlace.empty()) std::fprintf(stderr, "In %s\n", errorPlace.c_str());
    return code;
  };
  qz::OutputOptions options;
  if (!context.ParseImageRecipe(JoinArguments(argc, argv), true))
    return fail("Command line arguments", kArgumentsError);
  if (!context.ReadOutputSettings(options)) return fail("Command line arguments", kCreationError);
  if (!context.GenerateOutput(options)) return fail("Image file creation", kCreationError);
  return kWritten;
}
