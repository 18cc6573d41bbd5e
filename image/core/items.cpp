#include <algorithm>
#include <limits>
#include <new>
#include <stdexcept>

#include "common/files.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"
#include "image/core/image_context.h"
#include "image/formats/format_table.h"

namespace qz {
namespace {

constexpr char kNoData[] = "Il campo data non contiene dati validi.";
constexpr char kInvalidNumber[] = "Invalid number";
constexpr char kInvalidOutputRange[] = "Invalid output range";

}  // namespace

bool ImageContext::ReportCreationError(std::string_view text, std::string_view place) {
  lastError = text;
  if (errorSink) errorSink(lastError, std::string(place));
  return false;
}

ShowPercent ImageContext::Progress(std::string_view work, std::string_view path) const {
  if (!progress) return {};
  return [this, text = std::string(work) + std::string(LastPathComponent(path))](int percent) {
    progress(text, percent);
  };
}

DATAITEM* ImageContext::CreateDataItem(ItemKind kind) {
  items_.push_back(std::make_unique<DATAITEM>());
  items_.back()->kind = kind;
  return items_.back().get();
}

void ImageContext::FreeDataItem(const DATAITEM* item) {
  std::erase_if(items_, [item](const auto& owned) { return owned.get() == item; });
}

DATAITEM* ImageContext::LoadSourceFile(std::string_view formatCode, std::string_view path) {
  const auto fail = [this](std::string_view text, std::string_view place = {}) {
    ReportCreationError(text, place);
    return nullptr;
  };
  // A recipe writes the path in quotes: it could not be read back.
  if (path.find('"') != path.npos) return fail("The filename contains invalid characters.", path);
  const FormatRow* format = FindFormat(formatCode);
  if (!format || !format->reader) return fail("Invalid source format.");
  const std::int64_t time = ChangeTime(PathFromUtf8(path));
  const auto known = std::ranges::find_if(items_, [&](const auto& item) {
    return item->filePath == path && FindFormat(item->formatCode) == format &&
           item->fileTime == time;
  });
  if (known != items_.end()) return CreateFileItem(formatCode, path, time, (*known)->loaded);

  SourceFile file(PathFromUtf8(path), format->maximumData, Progress("Reading ", path));
  if (!file.IsOpen()) return fail(Format("%s: Source file not found.", path));
  bool read = false;
  LoadedData loaded;
  try {
    read = format->reader(file) && file.Error().empty();
    loaded = file.TakeData();
  } catch (const std::bad_alloc&) {
    return fail("Source data allocation", path);
  } catch (const std::length_error&) {
    return fail("Source data allocation", path);
  }
  if (!read) {
    std::string place(path);
    if (file.LineNumber() > 0) place += Format(", line %d", file.LineNumber());
    return fail(file.Error().empty() ? "The source file cannot be converted." : file.Error(),
                place);
  }
  if (loaded.runs.empty()) return fail("The source file holds no data.", path);

  std::stable_sort(loaded.runs.begin(), loaded.runs.end(),
                   [](const DATABLOCK& a, const DATABLOCK& b) { return a.address < b.address; });
  return CreateFileItem(formatCode, path, time,
                        std::make_shared<const LoadedData>(std::move(loaded)));
}

DATAITEM* ImageContext::CreateFileItem(std::string_view formatCode, std::string_view path,
                                       std::int64_t time,
                                       std::shared_ptr<const LoadedData> loaded) {
  DATAITEM* item = CreateDataItem(ItemKind::File);
  item->formatCode = formatCode;
  item->filePath = path;
  item->fileTime = time;
  item->firstAddr = loaded->runs.front().address;
  for (const DATABLOCK& run : loaded->runs) item->lastAddr = std::max(item->lastAddr, run.Last());
  item->loaded = std::move(loaded);
  item->srcStart = item->outStart = item->firstAddr;
  item->srcEnd = item->outEnd = item->lastAddr;
  return item;
}

bool ImageContext::SetItemSourceRange(DATAITEM& item, std::uint32_t start, std::uint32_t end) {
  if (item.kind != ItemKind::File) return ReportCreationError("Invalid handle");
  if (start > end || start < item.firstAddr || end > item.lastAddr)
    return ReportCreationError("Invalid source range");
  item.srcStart = start;
  item.srcEnd = end;
  return true;
}

bool ImageContext::SetItemOutputRange(DATAITEM& item, std::uint32_t start, std::uint32_t end) {
  if (end < start) {
    return end == 0 && item.kind == ItemKind::File ? SetItemOutputOffset(item, start)
                                                   : ReportCreationError(kInvalidOutputRange);
  }
  item.outStart = start;
  item.outEnd = end;
  item.offsetForm = false;
  return true;
}

bool ImageContext::SetItemOutputOffset(DATAITEM& item, std::uint32_t start) {
  if (item.kind != ItemKind::File) return ReportCreationError("Invalid handle");
  item.outStart = start;
  item.outEnd = 0;
  item.offsetForm = true;
  return true;
}

bool ImageContext::CheckOutputRange(const DATAITEM& item) {
  const std::uint32_t sourceLength = item.srcEnd - item.srcStart;
  if (item.OutputEnd() <= std::numeric_limits<std::uint32_t>::max() &&
      item.OutputEnd() - item.outStart >= sourceLength)
    return true;
  return ReportCreationError(
      kInvalidOutputRange,
      Format("%s: the buffer range %08lX-%08lX is shorter than the file range %08lX-%08lX",
             LastPathComponent(item.filePath), item.outStart,
             static_cast<std::uint32_t>(item.OutputEnd()), item.srcStart, item.srcEnd));
}

bool ImageContext::SetConstItemRange(DATAITEM& item, std::uint32_t start, std::uint32_t end) {
  if (!SetItemOutputRange(item, start, end)) return false;
  return item.patternText.empty() || SetConstItemData(item, item.patternText);
}

bool ImageContext::SetConstItemData(DATAITEM& item, std::string_view patternText) {
  std::vector<std::uint8_t> pattern =
      ParseDataPattern(patternText, std::uint64_t{item.outEnd} - item.outStart + 1);
  if (pattern.empty()) return false;
  item.pattern = std::move(pattern);
  item.patternText = std::string(patternText);
  return true;
}

bool ImageContext::SetVarItemOffset(DATAITEM& item, std::uint32_t offset) {
  item.srcStart = offset;
  return true;
}

bool ImageContext::ParseNumberValue(std::string_view text, std::uint32_t& value) {
  if (text.empty()) return ReportCreationError(kNoData);
  const auto number = ParseNumberText(text);
  if (!number) return ReportCreationError(kInvalidNumber);
  value = *number;
  return true;
}

bool ImageContext::ParseRangeText(std::string_view text, std::uint32_t& start, std::uint32_t& end) {
  const auto parts = Tokens(text, "-");
  const auto part = [&](std::size_t index) {
    return index < parts.size() ? parts[index] : std::string_view();
  };
  return ParseNumberValue(part(0), start) && ParseNumberValue(part(1), end);
}

std::vector<std::uint8_t> ImageContext::ParseDataPattern(std::string_view text,
                                                         std::uint64_t size) {
  BytePattern pattern = ParseBytePattern(text, size);
  switch (pattern.error) {
    case PatternError::None:
      break;
    case PatternError::NoData:
      ReportCreationError(kNoData);
      break;
    case PatternError::InvalidNumber:
      ReportCreationError(kInvalidNumber);
      break;
    case PatternError::OutOfRange:
      ReportCreationError(
          Format("Out of range. Please enter a value between %lX and %lX.", 0u, 0xFFu));
      break;
  }
  return std::move(pattern.bytes);
}

}  // namespace qz
