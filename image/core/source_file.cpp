#include "image/core/source_file.h"

#include <cstring>
#include <limits>
#include <new>

#include "common/format.h"

namespace qz {
namespace {

constexpr std::size_t kBlockSize = 1 << 20;
constexpr std::uint64_t kAddressSpace = std::uint64_t{1} << 32;

}  // namespace

SourceFile::SourceFile(const std::filesystem::path& path, std::uint64_t maximumData,
                       ShowPercent progress)
    : maximumData_(maximumData), progress_(std::move(progress)) {
  std::error_code error;
  if (!std::filesystem::is_regular_file(path, error)) return;
  size_ = std::filesystem::file_size(path, error);
  file_.reset(std::fopen(path.string().c_str(), "rb"));
  if (file_) std::setvbuf(file_.get(), nullptr, _IONBF, 0);  // the reads here are large already
}

std::size_t SourceFile::ReadBlock(void* buffer, std::size_t size) {
  const std::size_t count = std::fread(buffer, 1, size, file_.get());
  if (std::ferror(file_.get())) Fail("The source file cannot be read.");
  done_ += count;
  if (progress_ && size_ > 0) progress_(static_cast<int>(std::min(done_, size_) * 100 / size_));
  return count;
}

bool SourceFile::FillBlock() {
  if (block_.empty()) block_.resize(kBlockSize);
  std::memmove(block_.data(), block_.data() + next_, end_ - next_);
  end_ -= next_;
  next_ = 0;
  const std::size_t count = ReadBlock(block_.data() + end_, kBlockSize - end_);
  end_ += count;
  return count > 0;
}

bool SourceFile::ReadLine(std::string_view& line) {
  std::size_t searched = 0;
  for (;;) {
    if (!error_.empty()) return false;
    const char* start = block_.data() + next_;
    const std::size_t available = end_ - next_;
    const void* found =
        available > searched ? std::memchr(start + searched, '\n', available - searched) : nullptr;
    std::size_t length = available;
    if (found) {
      length = static_cast<std::size_t>(static_cast<const char*>(found) - start);
      next_ += length + 1;
    } else if (available == kBlockSize) {
      ++lineNumber_;
      return FailRecord();
    } else if (FillBlock()) {
      searched = available;
      continue;
    } else if (available == 0 || !error_.empty()) {
      return false;
    } else {
      start = block_.data() + next_;
      next_ = end_;
    }
    if (length > 0 && start[length - 1] == '\r') --length;
    line = std::string_view(start, length);
    if (++lineNumber_ > 1) return true;
    if (line.starts_with("\xEF\xBB\xBF")) line.remove_prefix(3);
    // Some formats skip what they don't know: they would take it for a file without settings.
    return !(line.starts_with("\xFF\xFE") || line.starts_with("\xFE\xFF")) ||
           Fail("The source file is UTF-16 text, not plain text.");
  }
}

std::size_t SourceFile::Read(std::span<std::uint8_t> buffer) {
  return error_.empty() ? ReadBlock(buffer.data(), buffer.size()) : 0;
}

void SourceFile::Rewind() {
  std::rewind(file_.get());
  next_ = end_ = 0;
  done_ = 0;
  lineNumber_ = 0;
}

bool SourceFile::Extend(std::uint64_t address, std::uint64_t count) {
  if (address >= kAddressSpace || count > kAddressSpace - address)
    return Fail("The source file holds data beyond address HFFFFFFFF.");
  if (maximumData_ > 0 && count > maximumData_ - data_.bytes.size())
    return Fail("The source file holds too much data.");
  // Most formats need at least one byte of text for a byte of data. What isn't used of the reserved
  // room takes no memory, and growing a large buffer would need it twice.
  if (data_.bytes.capacity() == 0) {
    data_.bytes.reserve(size_);
    UseLargePages(data_.bytes.data(), data_.bytes.capacity());
  }
  auto& runs = data_.runs;
  if (!runs.empty() && runs.back().address + runs.back().length == address) {
    runs.back().length += count;
  } else {
    runs.push_back({static_cast<std::uint32_t>(address), count, data_.bytes.size()});
  }
  return true;
}

bool SourceFile::ItemAppendData(std::uint64_t address, Bytes data) {
  if (!error_.empty()) return false;
  if (data.empty()) return true;
  if (!Extend(address, data.size())) return false;
  data_.bytes.insert(data_.bytes.end(), data.begin(), data.end());
  return true;
}

bool SourceFile::ItemAppendFill(std::uint64_t address, std::uint8_t value, std::uint64_t count) {
  if (!error_.empty()) return false;
  if (count == 0) return true;
  if (!Extend(address, count)) return false;
  data_.bytes.insert(data_.bytes.end(), count, value);
  return true;
}

bool SourceFile::Fail(std::string_view text) {
  if (error_.empty()) error_ = text;
  return false;
}

bool SourceFile::FailRecord() {
  return Fail("An invalid record has been encountered while reading the file.");
}

bool SourceFile::FailLine() {
  return Fail(
      Format("An invalid record has been encountered while reading the %ld line.", lineNumber_));
}

bool SourceFile::FailChecksum() {
  return Fail("A checksum error has been encountered during conversion.");
}

}  // namespace qz
