// How the file manager orders and words the files of a folder.
#pragma once

#include <string>
#include <vector>

#include "app/core/programmer/file_listing.h"

namespace qz {

constexpr char kParentEntry[] = "..";

enum class FileColumn { Name, Size, Time };

struct FileOrder {
  FileColumn column = FileColumn::Name;
  bool descending = false;

  // A click on a column: ascending, or the other way round when it is so already.
  void Click(FileColumn clicked);
};

// The parent entry first, then the folders, then the files.
void SortFiles(std::vector<MYFILE>& files, const FileOrder& order);

std::string FileSizeText(const MYFILE& file);
std::string FileTimeText(const MYFILE& file);
std::string FileCountText(const std::vector<MYFILE>& files);

}  // namespace qz
