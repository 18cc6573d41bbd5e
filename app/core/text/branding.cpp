#include "app/core/text/branding.h"

#include <string_view>
#include <utility>

#include "app/core/state/project_state.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

constexpr std::string_view kFamily = "Quazel!";
constexpr std::string_view kSmallLine = "Nimbo";
constexpr std::string_view kSocketLine = "Tallyframe";

bool IsPartnerLine(const ProjectState& state) {
  return state.edition == 1 || state.edition == 3;
}

std::string_view ProductWord(const ProjectState& state) {
  if (state.edition == 1) return "Vextor";
  if (state.edition == 3) return "Brixa";
  return FindModel(state.settings.model).family;
}

std::string Replace(std::string text, std::string_view word, std::string_view by) {
  for (auto at = text.find(word); at != std::string::npos; at = text.find(word, at + by.size())) {
    text.replace(at, word.size(), by);
  }
  return text;
}

}  // namespace

std::string BrandText(std::string text, const ProjectState& state) {
  const auto word = ProductWord(state);
  text = Replace(std::move(text), kFamily, word);
  if (IsPartnerLine(state)) return text;
  return Replace(Replace(std::move(text), kSmallLine, word), kSocketLine, word);
}

std::string BrandWindowText(std::string text, const ProjectState& state) {
  return Replace(std::move(text), kFamily, ProductWord(state));
}

bool NamesMaker(const ProjectState& state) {
  return state.edition == 0 || FindModel(state.settings.model).sockets;
}

std::string StripProductWord(std::string text, const ProjectState& state) {
  if (!IsPartnerLine(state)) return text;
  return Replace(Replace(std::move(text), std::string(kFamily) + " ", ""), kFamily, "");
}

}  // namespace qz
