/*
 * Gets the version of a driver module from either side as one comparable number. For the PC, the
 * module's file is found, its directory is walked to the member "version.txt" and the text behind
 * its key is parsed. For the programmer, the module's line is picked from an answer first, then
 * its version field. Both ways end in the same parser.
 */
#include "app/core/programmer/driver_module.h"

#include <algorithm>
#include <charconv>
#include <fstream>

#include "common/container_head.h"
#include "common/files.h"
#include "common/text.h"

namespace qz {
namespace {

// After the common head, a module has its number of members; their directory follows at 512.
constexpr std::size_t kCountOffset = ContainerHead::kSize;
constexpr std::size_t kHeaderSize = 512;
constexpr std::size_t kEntrySize = 40;
constexpr std::size_t kNameSize = 32;
constexpr std::size_t kMaximumVersionText = 1000;

std::string_view WithoutExtension(std::string_view module) {
  const bool has = module.size() > kDriverModuleSuffix.size() &&
                   EqualsIgnoreCase(module.substr(module.size() - kDriverModuleSuffix.size()),
                                    kDriverModuleSuffix);
  return has ? module.substr(0, module.size() - kDriverModuleSuffix.size()) : module;
}

// Four fields of two hexadecimal digits, each with one character behind it.
ModuleVersion ParseVersion(std::string_view text) {
  // Missing or unreadable digits leave their byte 0, so "01.02" gives 0x01020000.
  ModuleVersion version = 0;
  for (std::size_t offset = 0; offset < 12; offset += 3) {
    const std::string_view field = text.substr(std::min(offset, text.size()), 2);
    std::uint8_t value = 0;
    std::from_chars(field.data(), field.data() + field.size(), value, 16);
    version = version << 8 | value;
  }
  return version;
}

bool IsVersion(std::string_view text) {
  return text.size() == 11 && Tokens(text, ".").size() == 4 &&
         text.find_first_not_of("0123456789abcdefABCDEF.") == text.npos;
}

std::string ReadPart(std::ifstream& file, std::uint64_t offset, std::size_t size) {
  std::string part(size, '\0');
  // A read that met the end of the file leaves error flags that would make the next seek fail. A
  // part cut off by the end comes back shorter, which callers can test.
  file.clear();
  file.seekg(static_cast<std::streamoff>(offset));
  file.read(part.data(), static_cast<std::streamsize>(size));
  part.resize(static_cast<std::size_t>(file.gcount()));
  return part;
}

std::uint32_t Number(const std::string& part, std::size_t offset) {
  return ReadLe32(AsBytes(part), offset);
}

}  // namespace

std::optional<std::filesystem::path> FindModuleFile(const std::filesystem::path& programFolder,
                                                    std::string_view module) {
  // The name comes from a project file: it stays inside the folder.
  auto path = FindIgnoringCase(programFolder, "Drivers/" + std::string(LastPathComponent(module)));
  std::error_code error;
  if (!path || !std::filesystem::is_regular_file(*path, error)) return std::nullopt;
  return path;
}

// Nothing means that the file was not found or not opened; 0 means that it was opened but no
// version was found in it.
std::optional<ModuleVersion> ReadModuleFileVersion(const std::filesystem::path& programFolder,
                                                   std::string_view module) {
  const auto path = FindModuleFile(programFolder, module);
  if (!path) return std::nullopt;
  std::ifstream file(*path, std::ios::binary);
  if (!file) return std::nullopt;

  const std::uint32_t count = Number(ReadPart(file, kCountOffset, 4), 0);
  for (std::uint32_t i = 0; i < count; ++i) {
    // Entry 2 starts at 512 + 2 * 40 = 592. The 64-bit product can't overflow, however large the
    // count in the file is.
    const std::string entry =
        ReadPart(file, kHeaderSize + std::uint64_t{i} * kEntrySize, kEntrySize);
    // The count is only a claim of the file: the first incomplete entry ends the walk.
    if (entry.size() < kEntrySize) break;
    // A name that fills all 32 bytes has no terminating zero.
    const std::string_view name(entry.data(), std::min(entry.find('\0'), kNameSize));
    if (!EqualsIgnoreCase(name, "version.txt")) continue;
    const std::size_t size = std::min<std::size_t>(Number(entry, kNameSize), kMaximumVersionText);
    const std::string text = ReadPart(file, Number(entry, kNameSize + 4), size);
    constexpr std::string_view kKey = "Version=";
    const std::size_t key = text.find(kKey);
    if (key == text.npos) break;
    // One character behind the "=" is skipped, whatever it is: with the key at 0, parsing starts
    // at 9.
    return ParseVersion(
        std::string_view(text).substr(std::min(key + kKey.size() + 1, text.size())));
  }
  return 0;
}

std::string FindModuleLine(std::string_view answer, std::string_view module) {
  for (const std::string_view line : Tokens(answer, "\r\n")) {
    const auto fields = Tokens(line, "\", \t");
    // The extension may be missing on either side, so "a.qzd" finds "a"; the rest must match in
    // case, too.
    if (!fields.empty() && WithoutExtension(fields.front()) == WithoutExtension(module)) {
      return std::string(line);
    }
  }
  return {};
}

// Takes the first field shaped like a version; an empty line gives 0.
ModuleVersion ModuleLineVersion(std::string_view line) {
  const auto fields = Tokens(line, "\", \t");
  const auto version = std::ranges::find_if(fields, IsVersion);
  return version == fields.end() ? 0 : ParseVersion(*version);
}

}  // namespace qz
