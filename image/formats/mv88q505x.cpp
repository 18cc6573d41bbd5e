/*
 * Collects the key values of a "NAME=0x..." file and appends them once the whole file has been
 * read. A name is first turned into an address and a size, which then decide how many groups of
 * digits its value must have. Values are kept by address, as two names can mean the same place,
 * and a contradiction found in any line thus leaves no data appended.
 */
#include <map>
#include <string>
#include <vector>

#include "common/format.h"
#include "image/formats/fields.h"
#include "image/formats/readers.h"

namespace qz {
namespace {

constexpr std::size_t kGroups = 8;  // of 32 bits in a key, the most significant first

struct Part {
  std::string_view name;  // followed by the number of the key
  unsigned offset;
  std::size_t size;
};
// The parts follow each other without a gap and fill 38 bytes, the distance from one key to the
// next.
constexpr Part kParts[] = {{"KEY_DAT", 0, 4 * kGroups},
                           {"KEY_SFB_DAT", 32, 1},
                           {"KEY_ECC", 33, 4},
                           {"KEY_SFB_ECC", 37, 1}};

// By the number of the key. Key 2 is another name of key 1.
constexpr unsigned kKeyAddresses[] = {0, 38, 38, 76};

struct Place {
  unsigned address;
  std::size_t size;
};

// "KEY_ECC2" is the part "KEY_ECC" of key 2, so it gets address 38 + 33 = 71 and 4 bytes.
std::optional<Place> FindPlace(std::string_view name) {
  if (name.empty()) return std::nullopt;
  // A character below "0" wraps round to a huge number, which the next check refuses as well.
  const auto key = static_cast<std::size_t>(name.back() - '0');
  if (key >= std::size(kKeyAddresses)) return std::nullopt;
  name.remove_suffix(1);
  for (const Part& part : kParts)
    if (part.name == name) return Place{kKeyAddresses[key] + part.offset, part.size};
  return std::nullopt;
}

// The value's bytes, least significant first; none when it can't be read.
std::vector<std::uint8_t> ValueBytes(std::string_view text, std::size_t size) {
  std::vector<std::uint8_t> bytes;
  if (!text.starts_with("0x") && !text.starts_with("0X")) return bytes;
  text.remove_prefix(2);
  std::vector<std::uint64_t> groups;
  for (std::size_t i = 0; i < (size == 4 * kGroups ? kGroups : 1); ++i) {
    const auto group = HexNumber(TakeWord(text, "_"));
    // Nothing has been put in bytes yet, so the caller sees the failure as an empty result.
    if (!group || *group > 0xFFFFFFFF) return bytes;
    groups.push_back(*group);
  }
  // Going from the last group to the first reverses the whole key: one that ends in _AABBCCDD
  // begins with DD CC BB AA.
  for (; !groups.empty(); groups.pop_back())
    for (unsigned i = 0; i < std::min<std::size_t>(size, 4); ++i)
      bytes.push_back(static_cast<std::uint8_t>(groups.back() >> (8 * i)));
  return bytes;
}

}  // namespace

// Lines "NAME=0x...", comments after ";".
bool ReadMv88q505xFile(SourceFile& file) {
  struct Value {
    std::string name;
    std::vector<std::uint8_t> bytes;
  };
  std::map<unsigned, Value> values;  // by address
  std::string_view line;
  // An empty line ends the file's data, not just a section.
  while (file.ReadLine(line) && !line.empty()) {
    if (line[0] == ';') continue;
    const std::size_t equals = line.find('=');
    if (equals == line.npos || equals + 1 == line.size()) return file.FailLine();
    const std::string_view name = line.substr(0, equals);
    const auto place = FindPlace(name);
    if (!place) continue;
    std::vector<std::uint8_t> bytes = ValueBytes(line.substr(equals + 1), place->size);
    if (bytes.empty()) return file.FailLine();
    // A new entry has an empty name. A repeated name replaces its earlier value, while the other
    // name of the place must bring the same bytes.
    Value& known = values[place->address];
    if (!known.name.empty() && known.name != name && known.bytes != bytes)
      return file.Fail(Format("%s and %s have the same place in the device, but other values.",
                              known.name, name));
    known = {std::string(name), std::move(bytes)};
  }
  for (const auto& [address, value] : values)
    if (!file.ItemAppendData(address, value.bytes)) return false;
  return true;
}

}  // namespace qz
