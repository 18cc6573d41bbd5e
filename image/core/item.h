// The input items of an image recipe.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "common/bytes.h"

namespace qz {

using ShowPercent = std::function<void(int percent)>;

// One contiguous run of a file's bytes.
struct DATABLOCK {
  std::uint32_t address = 0;
  std::uint64_t length = 0;
  std::size_t position = 0;  // of its first byte in the loaded data

  std::uint32_t Last() const { return static_cast<std::uint32_t>(address + length - 1); }
};

// What a reader got out of a source file.
struct LoadedData {
  std::vector<std::uint8_t> bytes;
  std::vector<DATABLOCK> runs;

  Bytes Of(const DATABLOCK& run) const { return Bytes(bytes).subspan(run.position, run.length); }
};

enum class ItemKind { File, Constant, Exclude, Variable };

std::string_view KindName(ItemKind kind);  // as recipes write it

struct DATAITEM {
  ItemKind kind = ItemKind::File;

  std::uint32_t srcStart = 0;  // FILE: source addresses taken; VAR: srcStart is the offset in
  std::uint32_t srcEnd = 0;    // the programmer's volatile memory
  std::uint32_t outStart = 0;
  std::uint32_t outEnd = 0;
  bool offsetForm = false;  // FILE: the output is as long as the source range, outEnd is 0

  // FILE
  std::string formatCode;
  std::string filePath;
  std::int64_t fileTime = 0;  // when the file was last changed
  // Runs in the order of their addresses. Items of the same file share it.
  std::shared_ptr<const LoadedData> loaded;
  std::uint32_t firstAddr = 0;  // natural range: lowest and highest loaded address
  std::uint32_t lastAddr = 0;

  // CONST
  std::string patternText;
  std::vector<std::uint8_t> pattern;  // repeated over the output range

  // Last output address, also in the offset form; may lie beyond 32 bits there.
  std::uint64_t OutputEnd() const {
    return offsetForm ? std::uint64_t{outStart} + (srcEnd - srcStart) : outEnd;
  }
};

}  // namespace qz
