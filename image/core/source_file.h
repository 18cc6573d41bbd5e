// What a reader of one input format works with: the open source file, and the data it found.
#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "common/files.h"
#include "image/core/item.h"

namespace qz {

// A reader takes the file to its end (or the format's own end mark) and answers true, or answers
// with Fail(...). Once anything has failed - reading, appending or the reader itself - the load
// fails with the first text set, whatever the reader answers after that: a loop may simply end when
// ReadLine or Read has nothing more.
class SourceFile {
 public:
  // At most `maximumData` bytes can be appended; 0 sets no limit. `progress` is called for each
  // block that is read.
  explicit SourceFile(const std::filesystem::path& path, std::uint64_t maximumData = 0,
                      ShowPercent progress = {});

  bool IsOpen() const { return file_ != nullptr; }
  std::uint64_t Size() const { return size_; }

  // Text: the next line without its line end (LF or CR LF) and the file's byte order mark, whole
  // whatever its length up to 1 MiB. `line` is valid until the next call.
  bool ReadLine(std::string_view& line);
  std::uint32_t LineNumber() const { return lineNumber_; }  // of the last line read, from 1

  // Binary: fills `buffer` as far as the file reaches and answers the number of bytes.
  std::size_t Read(std::span<std::uint8_t> buffer);

  void Rewind();

  // Data in any order and any piece size; no bytes at all is fine and adds nothing. Fails beyond
  // address FFFFFFFF.
  bool ItemAppendData(std::uint64_t address, Bytes data);
  bool ItemAppendFill(std::uint64_t address, std::uint8_t value, std::uint64_t count);

  // Always false, to be returned.
  bool Fail(std::string_view text);
  bool FailRecord();  // "An invalid record has been encountered while reading the file."
  bool FailLine();    // the same, naming the line last read
  bool FailChecksum();

  const std::string& Error() const { return error_; }
  LoadedData TakeData() { return std::move(data_); }

 private:
  std::size_t ReadBlock(void* buffer, std::size_t size);
  bool FillBlock();
  // Makes room for `count` more bytes and adds them to the last run or to a new one.
  bool Extend(std::uint64_t address, std::uint64_t count);

  FilePointer file_;
  std::uint64_t size_ = 0;
  std::uint64_t maximumData_ = 0;
  ShowPercent progress_;
  std::uint64_t done_ = 0;   // bytes read
  std::vector<char> block_;  // text is read in large blocks; lines are views into them
  std::size_t next_ = 0, end_ = 0;
  std::uint32_t lineNumber_ = 0;
  LoadedData data_;
  std::string error_;
};

}  // namespace qz
