#include <array>

#include "common/bytes.h"
#include "image/formats/binary_input.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::uint64_t kHeaderBlock = 512;

// Reads the numbers of the layout; after a failure they are 0 and the load has failed.
std::uint32_t ReadNumber(SourceFile& file) {
  std::array<std::uint8_t, 4> bytes{};
  if (file.Read(bytes) < bytes.size()) file.Fail(kTruncated);
  return ReadLe32(bytes, 0);
}

struct Section {
  std::uint32_t address = 0, length = 0;

  explicit Section(SourceFile& file) : address(ReadNumber(file)), length(ReadNumber(file)) {}
  bool Copy(SourceFile& file) const { return CopyInputToItem(file, address, length); }
};

bool ReadVersion32(SourceFile& file) {
  SkipInput(file, 2 + 4);
  const std::uint32_t tail = ReadNumber(file);
  SkipInput(file, 32);
  const Section section(file);
  return section.Copy(file) && SkipInput(file, tail > 0 ? tail : 32);
}

bool ReadRrfSections(SourceFile& file) {
  SkipInput(file, 2 + 4 + 4 + 4);
  const std::uint32_t tail = ReadNumber(file);
  SkipInput(file, 4 + 36 + 32);
  const Section first(file);
  SkipInput(file, 4 + 32);
  const Section second(file);
  SkipInput(file, 4);
  if (!first.Copy(file) || !second.Copy(file)) return false;
  SkipInput(file, 4 + 4);
  const Section third(file);
  SkipInput(file, 4 + 4);
  return third.Copy(file) && SkipInput(file, tail);
}

}  // namespace

bool ReadRrfFile(SourceFile& file) {
  std::array<std::uint8_t, 4> signature;
  if (file.Read(signature) < signature.size() || signature[0] != 'R' || signature[1] != 'R' ||
      signature[2] != 'F')
    return file.Fail("Invalid RRF signature.");
  std::array<std::uint8_t, 2> version;
  if (file.Read(version) < version.size()) return file.Fail(kTruncated);
  if (!SkipInput(file, kHeaderBlock)) return false;
  switch (ReadLe16(version, 0)) {
    case 32:
      return ReadVersion32(file);
    case 34:
      return ReadRrfSections(file);
  }
  return file.Fail("Unknown RRF version.");
}

}  // namespace qz
