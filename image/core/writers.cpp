#include "image/core/writers.h"

#include "common/files.h"
#include "common/format.h"

namespace qz {
namespace {

constexpr char kDigits[] = "0123456789ABCDEF";

void AppendByte(std::string& text, std::uint8_t byte) {
  text += {' ', kDigits[byte >> 4], kDigits[byte & 15]};
}

void AppendLineStart(std::string& text, std::uint64_t address) {
  text += Format("\r\n%08lX", static_cast<std::uint32_t>(address));
}

}  // namespace

std::optional<std::string> WriteBinaryFile(const std::string& path, const Output& output) {
  SafeFile file(PathFromUtf8(path));
  for (const OUTPUTBLOCK& block : output.blocks)
    if (!output.PassBytes(block, [&file](Bytes data) { return file.Write(data); }))
      return kOutputFileError;
  if (!file.Commit()) return kOutputFileError;
  return std::nullopt;
}

std::optional<std::string> WriteHexDumpFile(const std::string& path, const Output& output) {
  SafeFile file(PathFromUtf8(path));
  std::string text;
  std::uint64_t next = 0;  // address behind the last byte written
  for (const OUTPUTBLOCK& block : output.blocks) {
    if (block.blockType == BlockType::Skip ||
        (block.blockType == BlockType::Fill && !output.fillMode))
      continue;
    const bool known = block.blockType != BlockType::Variable;
    std::uint64_t address = block.start;
    if (next > 0 && next != address && address % 16 != 0) AppendLineStart(text, address);
    next = address + block.Length();
    const auto dump = [&](Bytes data) {
      for (const std::uint8_t byte : data) {
        if (address % 16 == 0) AppendLineStart(text, address);
        ++address;
        if (known) {
          AppendByte(text, byte);
        } else {
          text += " ??";
        }
      }
      const bool written = file.Write(text);
      text.clear();
      return written;
    };
    if (!output.PassBytes(block, dump)) return kOutputFileError;
  }
  if (!file.Commit()) return kOutputFileError;
  return std::nullopt;
}

std::optional<std::string> WriteReportFile(const std::string& path, const Output& output) {
  SafeFile file(PathFromUtf8(path));
  file.Write(
      "*****  File Creation Report  *****\r\n"
      "\r\nBlock Type    Start Addr  End Addr"
      "\r\n==================================");
  for (const OUTPUTBLOCK& block : output.blocks) {
    if (block.blockType == BlockType::Variable) {
      file.Write(Format("\r\nVariable:  %08lX - %08lX, Source Offset Address %08lX", block.start,
                        block.end, block.reference));
      continue;
    }
    const char* area = block.blockType == BlockType::Data                      ? "Data"
                       : block.blockType == BlockType::Fill && output.fillMode ? "Fill"
                                                                               : "Skip";
    file.Write(Format("\r\n%s Area:     %08lX - %08lX", area, block.start, block.end));
  }
  if (!file.Commit()) return "Report file creation";
  return std::nullopt;
}

std::string ReportPath(const std::string& outputPath) {
  const std::size_t name = outputPath.size() - LastPathComponent(outputPath).size();
  const std::size_t dot = outputPath.rfind('.');
  const bool hasExtension = dot != std::string::npos && dot >= name;
  return outputPath.substr(0, hasExtension ? dot : std::string::npos) + ".TXT";
}

}  // namespace qz
