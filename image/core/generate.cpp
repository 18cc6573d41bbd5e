#include <algorithm>
#include <filesystem>

#include "common/files.h"
#include "common/text.h"
#include "image/core/image_context.h"
#include "image/core/image_file.h"
#include "image/core/output_map.h"
#include "image/core/writers.h"

namespace qz {
namespace {

bool SameFile(const std::string& a, const std::string& b) {
  std::error_code error;
  return std::filesystem::equivalent(PathFromUtf8(a), PathFromUtf8(b), error);
}

// The parts of the file's runs in its source range, moved to the output range. What that has beyond
// the source range stays free.
void AddFileItem(OutputMap& map, const DATAITEM& item) {
  for (const DATABLOCK& run : item.loaded->runs) {
    if (run.Last() < item.srcStart || run.address > item.srcEnd) continue;
    const std::uint32_t first = std::max(run.address, item.srcStart);
    const std::uint32_t last = std::min(run.Last(), item.srcEnd);
    const std::uint32_t start = first - item.srcStart + item.outStart;
    map.AddBlock({BlockType::Data, start, start + (last - first), 0,
                  item.loaded->Of(run).subspan(first - run.address, last - first + 1u)});
  }
}

}  // namespace

bool ImageContext::ReadOutputSettings(OutputOptions& options) {
  options.format = settings.formatOut;
  options.path = settings.fileOut;
  options.report = EqualsIgnoreCase(settings.report, "on");
  options.fillMode = EqualsIgnoreCase(settings.fillMode, "enable");
  std::uint32_t fill = 0xFF;
  if (!settings.fillOut.empty() && !ParseNumberValue(settings.fillOut, fill)) return false;
  options.fillByte = static_cast<std::uint8_t>(fill);
  return true;
}

bool ImageContext::GenerateOutput(const OutputOptions& options) {
  const std::string& path = options.path;
  const bool qzi = EqualsIgnoreCase(options.format, "QZI");
  const bool binary = EqualsIgnoreCase(options.format, "BIN");
  if (path.empty()) return ReportCreationError("You must specify a valid filename");
  if (items_.empty()) return ReportCreationError("No Items Added");
  if (!qzi && !binary && !EqualsIgnoreCase(options.format, "DUMP"))
    return ReportCreationError("Invalid output format.");
  const auto isSource = [this](const std::string& file) {
    return std::ranges::any_of(
        items_, [&file](const auto& item) { return SameFile(item->filePath, file); });
  };
  if (isSource(path)) return ReportCreationError("The output would overwrite a source file.");
  const std::string reportPath = ReportPath(path);
  if (options.report) {
    // Names that differ in letter case only are one file on many of the drives that outputs go to.
    if (EqualsIgnoreCase(path, reportPath) || SameFile(path, reportPath))
      return ReportCreationError("The report would overwrite the output file.");
    if (isSource(reportPath))
      return ReportCreationError("The report would overwrite a source file.");
  }

  OutputMap map;
  for (const auto& item : items_) {
    if (item->kind == ItemKind::File) {
      if (!CheckOutputRange(*item)) return false;
      AddFileItem(map, *item);
    } else if (item->kind == ItemKind::Constant) {
      if (item->pattern.empty())
        return ReportCreationError("Il campo data non contiene dati validi.");
      map.AddBlock({BlockType::Data, item->outStart, item->outEnd, 0, item->pattern});
    } else if (item->kind == ItemKind::Variable) {
      map.AddBlock({BlockType::Variable, item->outStart, item->outEnd, item->srcStart});
    } else if (item->kind == ItemKind::Exclude) {
      map.AddBlock({BlockType::Skip, item->outStart, item->outEnd});
    }
  }
  if (map.IsEmpty()) return ReportCreationError("No data into output file");

  const std::vector<OUTPUTBLOCK> blocks = map.WithGapsFilled();
  const Output output = {blocks, options.fillByte, options.fillMode, Progress("Writing ", path)};
  const auto error = qzi      ? WriteImageFile(path, output)
                     : binary ? WriteBinaryFile(path, output)
                              : WriteHexDumpFile(path, output);
  if (error) return ReportCreationError(*error);
  if (!options.report) return true;
  const auto reportError = WriteReportFile(reportPath, output);
  return !reportError || ReportCreationError(*reportError);
}

}  // namespace qz
