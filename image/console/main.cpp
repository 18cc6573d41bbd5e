// qzimgcli: runs the image recipe given by its arguments. Prints nothing when the output was
// written.
#include <cstdio>
#include <optional>
#include <string>

#include "image/core/image_context.h"

namespace {

enum ExitCode { kWritten = 0, kArgumentsError = 2, kCreationError = 3 };

// Arguments that hold a blank become quoted values. Nothing when one has a quote of its own, too:
// the rest of it would be read as further options.
std::optional<std::string> JoinArguments(int count, char* arguments[]) {
  std::string recipe;
  for (int i = 1; i < count; ++i) {
    const std::string argument = arguments[i];
    const bool blank = argument.find(' ') != std::string::npos;
    if (blank && argument.find('"') != std::string::npos) return std::nullopt;
    const char* quote = blank ? "\"" : "";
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
  const auto recipe = JoinArguments(argc, argv);
  if (!recipe) context.ReportCreationError("Invalid parameter");
  if (!recipe || !context.ParseImageRecipe(*recipe, true))
    return fail("Command line arguments", kArgumentsError);
  if (!context.ReadOutputSettings(options)) return fail("Command line arguments", kCreationError);
  if (!context.GenerateOutput(options)) return fail("Image file creation", kCreationError);
  return kWritten;
}
