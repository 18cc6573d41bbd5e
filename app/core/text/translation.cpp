#include "app/core/text/translation.h"

#include <algorithm>
#include <filesystem>

#include "app/core/text/wording.h"
#include "common/files.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr char kExtension[] = ".lan";
constexpr char kByteOrderMark[] = "\xEF\xBB\xBF";
constexpr std::size_t kMaximumLanguages = 5;  // the menu has room for no more

}  // namespace

Translation::Translation(const Wording& wording) {
  const std::string& language = wording.language;
  if (language.empty() || language == "English") return;
  const auto path = FindIgnoringCase(wording.translations, language + kExtension);
  const auto file = path ? ReadFile(*path) : std::nullopt;
  if (!file) return;
  std::string_view text = *file;
  if (text.starts_with(kByteOrderMark)) text.remove_prefix(3);
  for (const auto part : SplitLines(text)) {
    std::string line(part);
    for (auto at = line.find("\\t"); at != std::string::npos; at = line.find("\\t", at + 1)) {
      line.replace(at, 2, "\t");
    }
    lines_.push_back(std::move(line));
  }
}

std::string Translation::operator()(std::string_view english) const {
  if (english.empty()) return {};
  if (const auto end = english.find('\n');
      end != std::string_view::npos) {  // keys are single lines
    return (*this)(english.substr(0, end)) + "\n" + (*this)(english.substr(end + 1));
  }
  const std::string key = std::string(english) + "=";
  for (const auto& line : lines_) {
    if (line.size() > key.size() && line.starts_with(key)) return line.substr(key.size());
  }
  return std::string(english);
}

std::string TranslateText(std::string_view english, const Wording& wording) {
  return Translation(wording)(english);
}

std::vector<std::string> LanguageNames(const Wording& wording) {
  std::vector<std::string> names;
  std::error_code error;
  for (const auto& entry : std::filesystem::directory_iterator(wording.translations, error)) {
    if (EqualsIgnoreCase(PathToUtf8(entry.path().extension()), kExtension)) {
      names.push_back(PathToUtf8(entry.path().stem()));
    }
  }
  if (names.empty()) return names;
  std::sort(names.begin(), names.end());
  names.insert(names.begin(), "English");
  if (names.size() > kMaximumLanguages) names.resize(kMaximumLanguages);
  return names;
}

}  // namespace qz
