#include "load.h"

#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "common/files.h"
#include "common/text.h"

namespace qz {

LoadResult Load(std::string_view formatCode, std::string_view contents) {
  const std::filesystem::path path =
      std::filesystem::temp_directory_path() / ("qz_source_" + std::to_string(getpid()));
  EXPECT_TRUE(WriteFile(path, contents));
  LoadResult result;
  ImageContext context;
  context.errorSink = [&result](const std::string& text, const std::string& place) {
    EXPECT_EQ(result.error, "") << "reported twice";
    result.error = text;
    result.place = LastPathComponent(place);
  };
  if (const DATAITEM* item = context.LoadSourceFile(formatCode, path.string())) {
    result.ok = true;
    result.first = item->firstAddr;
    result.last = item->lastAddr;
    for (const DATABLOCK& run : item->loaded->runs) {
      const Bytes bytes = item->loaded->Of(run);
      result.runs.emplace(run.address, std::string(bytes.begin(), bytes.end()));
    }
  } else {
    EXPECT_NE(result.error, "") << "failed without a text";
    EXPECT_TRUE(context.Items().empty());
  }
  std::filesystem::remove(path);
  return result;
}

std::string Hex(std::string_view digits) {
  std::string bytes;
  std::string pair;
  for (const char c : digits) {
    if (c == ' ') continue;
    pair += c;
    if (pair.size() < 2) continue;
    bytes += static_cast<char>(std::stoi(pair, nullptr, 16));
    pair.clear();
  }
  EXPECT_EQ(pair, "") << "odd number of digits";
  return bytes;
}

}  // namespace qz
