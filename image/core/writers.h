// The plain output files and the report. Each answers nothing when the file was written, else the
// reason. The image file has its own unit.
#pragma once

#include <optional>
#include <string>

#include "image/core/output_map.h"

namespace qz {

inline constexpr char kOutputFileError[] = "Output file creation";

// The whole address space from 0 to the end of the last block.
std::optional<std::string> WriteBinaryFile(const std::string& path, const Output& output);
std::optional<std::string> WriteHexDumpFile(const std::string& path, const Output& output);
std::optional<std::string> WriteReportFile(const std::string& path, const Output& output);

// "app.TXT" for "app.qzi".
std::string ReportPath(const std::string& outputPath);

}  // namespace qz
