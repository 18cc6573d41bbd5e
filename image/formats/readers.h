// The readers of all input formats, as the format table names them.
#pragma once

#include "image/core/source_file.h"

namespace qz {

bool ReadBinaryFile(SourceFile& file, bool bitSwap);

}  // namespace qz
