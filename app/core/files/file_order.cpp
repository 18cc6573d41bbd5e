#include "app/core/files/file_order.h"

#include <algorithm>
#include <ctime>
#include <tuple>

#include "common/format.h"
#include "common/text.h"

namespace qz {

void FileOrder::Click(FileColumn clicked) {
  descending = column == clicked && !descending;
  column = clicked;
}

void SortFiles(std::vector<MYFILE>& files, const FileOrder& order) {
  struct Row {
    std::int64_t value;
    std::string name;
    const MYFILE* file;
    bool operator<(const Row& other) const {
      return std::tie(value, name) < std::tie(other.value, other.name);
    }
  };
  std::vector<Row> rows;
  rows.reserve(files.size());
  for (const MYFILE& file : files) {
    const std::int64_t value = order.column == FileColumn::Size   ? file.size
                               : order.column == FileColumn::Time ? file.time
                                                                  : 0;
    rows.push_back({value, ToLower(file.name), &file});
  }
  const auto group = [](const Row& row) {
    return row.name == kParentEntry ? 0 : row.file->folder ? 1 : 2;
  };
  std::ranges::stable_sort(rows, [&](const Row& a, const Row& b) {
    if (group(a) != group(b)) return group(a) < group(b);
    return order.descending ? b < a : a < b;
  });
  std::vector<MYFILE> sorted;
  sorted.reserve(files.size());
  for (const Row& row : rows) sorted.push_back(*row.file);
  files = std::move(sorted);
}

std::string FileSizeText(const MYFILE& file) {
  if (file.folder) return {};
  return file.size >= 1024 ? Format("%u KB", file.size / 1024) : Format("%u B", file.size);
}

std::string FileTimeText(const MYFILE& file) {
  std::tm local{};
  localtime_r(&file.time, &local);
  char text[64];
  return {text, std::strftime(text, sizeof text, "%Y/%m/%d %H:%M:%S", &local)};
}

std::string FileCountText(const std::vector<MYFILE>& files) {
  const auto count = static_cast<int>(
      std::ranges::count_if(files, [](const MYFILE& file) { return file.name != kParentEntry; }));
  return Format("%d object%s", count, count == 1 ? "" : "s");
}

}  // namespace qz
