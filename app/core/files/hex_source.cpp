#include "app/core/files/hex_source.h"

#include <algorithm>
#include <charconv>
#include <fstream>

#include "app/core/programmer/comm.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "image/core/image_file.h"

namespace qz {

HexSource PcFileSource(const std::string& path, std::uint32_t length) {
  return {path, length, 0, [path](std::uint32_t offset) {
            std::vector<std::uint8_t> page(kHexPage);
            std::ifstream file(PathFromUtf8(path), std::ios::binary);
            file.seekg(offset);
            file.read(reinterpret_cast<char*>(page.data()), kHexPage);
            page.resize(static_cast<std::size_t>(file.gcount()));
            return page;
          }};
}

HexSource ProgrammerFileSource(Comm& comm, const std::string& path, std::uint32_t length) {
  return {path, length, 0, [&comm, path](std::uint32_t offset) -> std::vector<std::uint8_t> {
            std::string answer;
            const std::string command =
                Format("#fs -o dump -f %s -a %ld -l %ld", path, offset, kHexPage);
            if (!IsCommandValue(path) || !comm.Execute(command, &answer)) return {};
            return ParseFileDump(answer);
          }};
}

HexSource ImageSource(const std::string& path, std::uint32_t start, std::uint32_t length) {
  return {path, length, start, [=](std::uint32_t offset) -> std::vector<std::uint8_t> {
            const auto image = ImageFile::Open(PathFromUtf8(path));
            if (!image || offset >= length) return {};
            std::vector<std::uint8_t> page(std::min(kHexPage, length - offset));
            if (!image->ReadRange(start + offset, page)) return {};
            return page;
          }};
}

// "00000010 41 42  AB ": the address, the bytes, two blanks, the characters.
std::vector<std::uint8_t> ParseFileDump(std::string_view answer) {
  std::vector<std::uint8_t> bytes;
  for (const std::string_view line : Tokens(answer, "\n")) {
    std::size_t count = 0;
    for (std::size_t at = line.find(' ') + 1; at != 0 && at + 2 <= line.size(); at += 3) {
      const char* const end = line.data() + at + 2;
      std::uint8_t byte = 0;
      if (count == kHexRow || std::from_chars(end - 2, end, byte, 16).ptr != end) break;
      bytes.push_back(byte);
      ++count;
    }
    // Each byte takes four characters of the line, ten are left over.
    const std::size_t length = ToUtf32(line).size();
    if (length < 10 || count < std::min<std::size_t>(kHexRow, (length - 10) / 4)) return {};
  }
  bytes.resize(std::min<std::size_t>(bytes.size(), kHexPage));
  return bytes;
}

std::string HexBytesText(std::span<const std::uint8_t> bytes) {
  std::string text;
  for (const std::uint8_t byte : bytes) text += Format(text.empty() ? "%02X" : " %02X", byte);
  return text;
}

std::string HexCharactersText(std::span<const std::uint8_t> bytes) {
  std::string text;
  for (const std::uint8_t byte : bytes)
    text += byte >= ' ' && byte <= '~' ? static_cast<char>(byte) : '.';
  return text;
}

}  // namespace qz
