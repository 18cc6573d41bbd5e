// Texts are written once, for the product word "Quazel!", and adapted when they are shown.
#pragma once

#include <string>

namespace qz {

struct Wording;

inline constexpr char kProgramTitle[] = "Quazel! Kelvarin";
inline constexpr char kVersionText[] = "Version 3.14";

// The product word by edition and programmer model.
std::string BrandText(std::string text, const Wording& wording);
// The same for the texts of windows: only "Quazel!" is ever replaced.
std::string BrandWindowText(std::string text, const Wording& wording);
// Whether the maker is named: in his own edition, and on his socket programmer in each.
bool NamesMaker(const Wording& wording);
// For texts about project files: two editions name no product there.
std::string StripProductWord(std::string text, const Wording& wording);

}  // namespace qz
