#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace qz {

struct Wording;

// The translation file of the chosen language, read when the object is made: make one for each
// window that is built, and a change of language or file shows in the next.
class Translation {
 public:
  explicit Translation(const Wording& wording);
  // The translated text, or the text itself.
  std::string operator()(std::string_view english) const;

 private:
  std::vector<std::string> lines_;
};

std::string TranslateText(std::string_view english, const Wording& wording);

// "English" and the languages with a file in the program's folder, at most five; empty without any.
std::vector<std::string> LanguageNames(const Wording& wording);

}  // namespace qz
