#include "app/core/text/branding.h"

#include <string_view>
#include <utility>

#include "app/core/text/wording.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

constexpr std::string_view kFamily = "Quazel!";
constexpr std::string_view kSmallLine = "Nimbo";
constexpr std::string_view kSocketLine = "Tallyframe";

bool IsPartnerLine(const Wording& wording) {
  return wording.edition == 1 || wording.edition == 3;
}

std::string_view ProductWord(const Wording& wording) {
  if (wording.edition == 1) return "Vextor";
  if (wording.edition == 3) return "Brixa";
  return FindModel(wording.model).family;
}

std::string Replace(std::string text, std::string_view word, std::string_view by) {
  for (auto at = text.find(word); at != std::string::npos; at = text.find(word, at + by.size())) {
    text.replace(at, word.size(), by);
  }
  return text;
}

}  // namespace

std::string BrandText(std::string text, const Wording& wording) {
  const auto word = ProductWord(wording);
  text = Replace(std::move(text), kFamily, word);
  if (IsPartnerLine(wording)) return text;
  return Replace(Replace(std::move(text), kSmallLine, word), kSocketLine, word);
}

std::string BrandWindowText(std::string text, const Wording& wording) {
  return Replace(std::move(text), kFamily, ProductWord(wording));
}

bool NamesMaker(const Wording& wording) {
  return wording.edition == 0 || FindModel(wording.model).sockets;
}

std::string StripProductWord(std::string text, const Wording& wording) {
  if (!IsPartnerLine(wording)) return text;
  return Replace(Replace(std::move(text), std::string(kFamily) + " ", ""), kFamily, "");
}

}  // namespace qz
