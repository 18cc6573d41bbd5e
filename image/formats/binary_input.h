// Steps through a binary file. A file that ends before `length` bytes fails.
#pragma once

#include <cstdint>

#include "image/core/source_file.h"

namespace qz {

inline constexpr char kTruncated[] = "The source file ends before its data is complete.";

bool CopyInputToItem(SourceFile& file, std::uint64_t address, std::uint64_t length);
bool SkipInput(SourceFile& file, std::uint64_t length);

}  // namespace qz
