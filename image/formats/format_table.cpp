#include "image/core/format_table.h"

#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr FormatRow kRows[] = {
    {.code = "BIN",
     .description = "Binary",
     .reader = [](SourceFile& file) { return ReadBinaryFile(file, false); },
     .filter = "Binary file (*.bin)|*.bin|All files (*.*)|*.*||",
     .help = "\nThe binary format is a literal image of the data: it has no addresses, no start or "
             "end codes and no checksums."},
    {.code = "QZI", .description = "Quazel! Image", .offered = false},
};

}  // namespace

constinit const std::span<const FormatRow> kFormatTable = kRows;

}  // namespace qz
