// The plain output files and the report. Each answers nothing when the file was written, else the
// reason. The image file has its own unit.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>

#include "image/core/output_map.h"

namespace qz {

inline constexpr char kOutputFileError[] = "Output file creation";

// The whole address space from 0 to the end of the last block.
std::optional<std::string> WriteBinaryFile(const std::string& path,
                                           std::span<const OUTPUTBLOCK> blocks,
                                           std::uint8_t fillByte);
std::optional<std::string> WriteHexDumpFile(const std::string& path,
                                            std::span<const OUTPUTBLOCK> blocks,
                                            std::uint8_t fillByte, bool fillMode);
std::optional<std::string> WriteReportFile(const std::string& path,
                                           std::span<const OUTPUTBLOCK> blocks, bool fillMode);

}  // namespace qz
