// The image recipe: one line of "-load" groups, each an input item, and a "-generate" group.
#include <algorithm>
#include <iterator>
#include <span>

#include "common/bytes.h"
#include "common/format.h"
#include "common/number_text.h"
#include "common/text.h"
#include "image/core/image_context.h"

namespace qz {
namespace {

constexpr char kInvalidParameter[] = "Invalid parameter";
constexpr char kMissingParameter[] = "Missing parameter";

struct ImageOptionRow {
  std::string_view name;
  std::string RecipeSettings::*target;
  bool mandatory;
};

constexpr ImageOptionRow kFileOptions[] = {
    {"-filein", &RecipeSettings::fileIn, true},
    {"-format", &RecipeSettings::formatIn, true},
    {"-src_range", &RecipeSettings::srcRange, false},
    {"-out_range", &RecipeSettings::outRange, false},
    {"-out_offs", &RecipeSettings::outOffs, false},
};
constexpr ImageOptionRow kConstOptions[] = {
    {"-data", &RecipeSettings::data, true},
    {"-out_range", &RecipeSettings::outRange, true},
};
constexpr ImageOptionRow kVarOptions[] = {
    {"-offs", &RecipeSettings::offs, true},
    {"-out_range", &RecipeSettings::outRange, true},
};
constexpr ImageOptionRow kExcludeOptions[] = {
    {"-out_range", &RecipeSettings::outRange, true},
};
constexpr ImageOptionRow kGenerateOptions[] = {
    {"-fileout", &RecipeSettings::fileOut, true}, {"-format", &RecipeSettings::formatOut, true},
    {"-fillout", &RecipeSettings::fillOut, true}, {"-fillmode", &RecipeSettings::fillMode, true},
    {"-report", &RecipeSettings::report, false},
};

class RecipeText {
 public:
  explicit RecipeText(std::string_view text) : text_(text) {}

  // The next word; empty at the end.
  std::string_view Token() { return Take(' '); }

  // A value in double quotes must follow its option after exactly one blank.
  std::string_view Value() { return Take(!text_.empty() && text_.front() == '"' ? '"' : ' '); }

  // The next word without taking it.
  std::string_view Peek() const { return RecipeText(text_).Token(); }

 private:
  std::string_view Take(char delimiter) {
    text_.remove_prefix(std::min(text_.find_first_not_of(delimiter), text_.size()));
    const std::string_view word = text_.substr(0, text_.find(delimiter));
    // With the delimiter; behind a closing quote also the blank.
    const std::size_t taken = word.size() + (delimiter == '"' ? 2 : 1);
    text_.remove_prefix(std::min(taken, text_.size()));
    return word;
  }

  std::string_view text_;
};

bool StartsGroup(std::string_view word) {
  return EqualsIgnoreCase(word, "-load") || EqualsIgnoreCase(word, "-generate");
}

// A text for an error, or an empty one.
std::string_view ParseRecipeOptions(RecipeText& recipe, std::span<const ImageOptionRow> table,
                                    bool checkMandatory, RecipeSettings& settings) {
  for (const ImageOptionRow& row : table) (settings.*row.target).clear();
  while (!recipe.Peek().empty() && !StartsGroup(recipe.Peek())) {
    const std::string_view name = recipe.Token();
    const auto row = std::ranges::find_if(table, [name](const ImageOptionRow& option) {
      return EqualsIgnoreCase(option.name, name);
    });
    if (row == table.end()) return kInvalidParameter;
    const std::string_view value = recipe.Value();
    if (value.empty()) return kMissingParameter;
    // Could not be written into a recipe again, nor into the command line that the dialog shows.
    if (value.find('"') != value.npos) return kInvalidParameter;
    settings.*row->target = value;
  }
  for (const ImageOptionRow& row : table)
    if (checkMandatory && row.mandatory && (settings.*row.target).empty())
      return "Missing mandatory option";
  return {};
}

// Without the option the item keeps the range it has.
bool SetOutputRange(ImageContext& context, DATAITEM& item) {
  const std::string& range = context.settings.outRange;
  std::uint32_t start = 0, end = 0;
  return range.empty() || (context.ParseRangeText(range, start, end) &&
                           context.SetItemOutputRange(item, start, end));
}

bool LoadFile(ImageContext& context) {
  const RecipeSettings& settings = context.settings;
  DATAITEM* item = context.LoadSourceFile(settings.formatIn, settings.fileIn);
  if (!item) return false;
  std::uint32_t start = 0, end = 0;
  if (!settings.srcRange.empty() && !(context.ParseRangeText(settings.srcRange, start, end) &&
                                      context.SetItemSourceRange(*item, start, end)))
    return false;
  if (!settings.outOffs.empty() && !(context.ParseNumberValue(settings.outOffs, start) &&
                                     context.SetItemOutputOffset(*item, start)))
    return false;
  return SetOutputRange(context, *item);
}

bool LoadExclude(ImageContext& context) {
  return SetOutputRange(context, *context.CreateDataItem(ItemKind::Exclude));
}

bool LoadVar(ImageContext& context) {
  DATAITEM* item = context.CreateDataItem(ItemKind::Variable);
  const std::string& text = context.settings.offs;
  std::uint32_t offset = 0;
  return SetOutputRange(context, *item) &&
         (text.empty() ||
          (context.ParseNumberValue(text, offset) && context.SetVarItemOffset(*item, offset)));
}

bool LoadConst(ImageContext& context) {
  DATAITEM* item = context.CreateDataItem(ItemKind::Constant);
  const std::string& data = context.settings.data;
  std::uint32_t start = 0, end = 0;
  // Unlike the other kinds a constant can't do without its range: it would fill one byte at 0.
  return context.ParseRangeText(context.settings.outRange, start, end) &&
         context.SetConstItemRange(*item, start, end) &&
         (data.empty() || context.SetConstItemData(*item, data));
}

struct KindRow {
  ItemKind kind;
  std::string_view name;
  std::span<const ImageOptionRow> options;
  bool (*load)(ImageContext&);
};

constexpr KindRow kItemKinds[] = {
    {ItemKind::File, "FILE", kFileOptions, LoadFile},
    {ItemKind::Exclude, "EXCLUDE", kExcludeOptions, LoadExclude},
    {ItemKind::Variable, "VAR", kVarOptions, LoadVar},
    {ItemKind::Constant, "CONST", kConstOptions, LoadConst},
};

// A pattern in quotes can't stand between the recipe's own quotes: its bytes are written instead,
// also those that the present range has no room for.
std::string PatternForRecipe(const std::string& text) {
  if (text.find('"') == std::string::npos) return text;
  std::string numbers;
  for (const std::uint8_t& byte : ParseBytePattern(text, text.size()).bytes)
    numbers += (numbers.empty() ? "H" : ",H") + HexText({&byte, 1});
  return numbers;
}

std::string RangeText(std::uint32_t start, std::uint32_t end) {
  return Format("H%lX-H%lX", start, end);
}

std::string ItemText(const DATAITEM& item) {
  const std::string outRange = " -out_range " + RangeText(item.outStart, item.outEnd);
  if (item.kind == ItemKind::File) {
    std::string text =
        Format("-load FILE -filein \"%s\" -format %s", item.filePath, item.formatCode);
    if (item.srcStart != item.firstAddr || item.srcEnd != item.lastAddr)
      text += " -src_range " + RangeText(item.srcStart, item.srcEnd);
    if (item.offsetForm) return text + Format(" -out_offs H%lX", item.outStart);
    const bool natural = item.outStart == item.firstAddr && item.outEnd == item.lastAddr;
    return natural ? text : text + outRange;
  }
  if (item.kind == ItemKind::Constant)
    return Format("-load CONST -data \"%s\"", PatternForRecipe(item.patternText)) + outRange;
  if (item.kind == ItemKind::Variable)
    return Format("-load VAR -offs H%lX", item.srcStart) + outRange;
  return "-load EXCLUDE" + outRange;
}

}  // namespace

std::string_view KindName(ItemKind kind) {
  return std::ranges::find(kItemKinds, kind, &KindRow::kind)->name;
}

bool ImageContext::ParseImageRecipe(std::string_view text, bool checkMandatory) {
  RecipeText recipe(text);
  for (std::string_view word = recipe.Token(); !word.empty(); word = recipe.Token()) {
    std::span<const ImageOptionRow> options = kGenerateOptions;
    const KindRow* kind = nullptr;
    if (EqualsIgnoreCase(word, "-help")) continue;
    if (EqualsIgnoreCase(word, "-load")) {
      const std::string_view name = recipe.Token();
      if (name.empty()) return ReportCreationError(kMissingParameter);
      kind = std::ranges::find_if(
          kItemKinds, [name](const KindRow& row) { return EqualsIgnoreCase(row.name, name); });
      if (kind == std::end(kItemKinds)) return ReportCreationError(kInvalidParameter);
      options = kind->options;
    } else if (!EqualsIgnoreCase(word, "-generate")) {
      return ReportCreationError(kInvalidParameter);
    }
    const std::string_view error = ParseRecipeOptions(recipe, options, checkMandatory, settings);
    if (!error.empty()) return ReportCreationError(error);
    if (kind && !kind->load(*this)) return false;
  }
  return true;
}

void ImageContext::ReadOutputGroup(std::string_view text) {
  settings.fileOut.clear();
  RecipeText recipe(text);
  for (auto word = recipe.Value(); !word.empty(); word = recipe.Value()) {
    if (EqualsIgnoreCase(word, "-generate"))
      ParseRecipeOptions(recipe, kGenerateOptions, false, settings);
  }
}

std::string ImageContext::BuildImageRecipe() const {
  if (items_.empty()) return {};
  std::string recipe;
  for (const auto& item : items_) recipe += ItemText(*item) + " ";
  return recipe + Format("-generate -fileout \"%s\" -format %s -fillout %s -fillmode %s -report %s",
                         settings.fileOut, settings.formatOut, settings.fillOut, settings.fillMode,
                         settings.report);
}

}  // namespace qz
