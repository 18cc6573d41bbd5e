/*
 * Runs recipes through the library's exported functions and checks the return values, the written
 * file and the last error. The calls share one context, so settings from one recipe stay for the
 * next, and the checks depend on their order. A call that fails leaves a message, which LastError
 * fetches.
 */
#include <gtest/gtest.h>

#include <filesystem>
#include <string>

#include "common/files.h"
#include "image/library/library_context.h"
#include "image/library/qzimage.h"

namespace {

namespace fs = std::filesystem;

std::u16string LastError() {
  char16_t buffer[100];
  EXPECT_GT(QZIMAGE_GetLastErrorMessage(buffer, 100), 0);
  return buffer;
}

TEST(ImageExports, RunRecipesAndTellTheirOutputFile) {
  // The %s would be spoiled if the path were used as a format; the process number keeps parallel
  // runs apart.
  const fs::path path = fs::temp_directory_path() / ("qz%s_" + std::to_string(getpid()) + ".bin");
  const std::u16string recipe = u"-load CONST -data 7 -out_range 0-1 -generate -fileout " +
                                path.u16string() + u" -format BIN -fillout H1FF";
  EXPECT_EQ(QZIMAGE_CommandLineExecution(recipe.c_str()), 1);
  // The range 0-1 includes both ends, hence two bytes of 7.
  EXPECT_EQ(qz::ReadFile(path), "\7\7");
  fs::remove(path);

  char16_t name[300];
  EXPECT_EQ(QZIMAGE_GetImageFilename(recipe.c_str(), name, 300), 1);
  EXPECT_EQ(name, path.u16string());
  EXPECT_TRUE(qz::LibraryContext().Items().empty());

  // The output file doesn't outlive its call, the other settings do.
  EXPECT_EQ(QZIMAGE_CommandLineExecution(u"-load EXCLUDE"), 0);
  EXPECT_EQ(LastError(), u"You must specify a valid filename");
  char16_t few[5];
  EXPECT_EQ(QZIMAGE_GetLastErrorMessage(few, 5), -1);
  EXPECT_EQ(few, std::u16string(u"You "));
  EXPECT_EQ(qz::LibraryContext().settings.formatOut, "BIN");

  // The missing file leaves an error and an empty name, yet the call itself returns 1.
  EXPECT_EQ(QZIMAGE_GetImageFilename((u"-load FILE -filein none -format BIN " + recipe).c_str(),
                                     name, 300),
            1);
  EXPECT_EQ(name, std::u16string());
  EXPECT_EQ(LastError(), u"none: Source file not found.");
  EXPECT_EQ(QZIMAGE_CommandLineExecution(nullptr), 0);
}

}  // namespace
