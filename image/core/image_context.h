// The image file creator without its windows: input items, output settings and the last error.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "image/core/item.h"

namespace qz {

// The values of a recipe's options, as texts. The output settings outlive a recipe.
struct RecipeSettings {
  std::string fileIn, formatIn, srcRange, outRange, outOffs, data, offs;
  std::string fileOut, formatOut, fillOut, fillMode, report;
};

struct OutputOptions {
  std::string format;  // "QZI", "BIN" or "DUMP"
  std::string path;
  std::uint8_t fillByte = 0xFF;
  bool fillMode = false;
  bool report = false;
};

// Every operation that fails reports its text once, through ReportCreationError, and answers false
// or a null pointer.
class ImageContext {
 public:
  // Told of each error as it occurs. `place` names the file, and in a text file the line, when the
  // error is about the contents of a source file.
  using ErrorSink = std::function<void(const std::string& text, const std::string& place)>;

  ErrorSink errorSink;
  // Called for each block of a source that is read, or of an output that is written, with what is
  // being done: "Reading fw.hex".
  std::function<void(const std::string& work, int percent)> progress;
  std::string lastError;  // stays until the next error
  std::string defaultImagePath;
  RecipeSettings settings;

  // In the order of their creation: a later item overrides an earlier one.
  const std::vector<std::unique_ptr<DATAITEM>>& Items() const { return items_; }
  DATAITEM* CreateDataItem(ItemKind kind);
  void FreeDataItem(const DATAITEM* item);
  void FreeAllItems() { items_.clear(); }

  DATAITEM* LoadSourceFile(std::string_view formatCode, std::string_view path);
  bool SetItemSourceRange(DATAITEM& item, std::uint32_t start, std::uint32_t end);
  // An end of 0 after a start above 0 is the offset form (FILE items only).
  bool SetItemOutputRange(DATAITEM& item, std::uint32_t start, std::uint32_t end);
  // FILE items: the offset form with any start, 0 too.
  bool SetItemOutputOffset(DATAITEM& item, std::uint32_t start);
  // FILE items: the output range must take the whole source range. Only known when both are set; a
  // source file may have grown since.
  bool CheckOutputRange(const DATAITEM& item);
  bool SetConstItemRange(DATAITEM& item, std::uint32_t start, std::uint32_t end);
  bool SetConstItemData(DATAITEM& item, std::string_view patternText);
  bool SetVarItemOffset(DATAITEM& item, std::uint32_t offset);

  // Number texts; in the recipes and in the dialogs.
  bool ParseNumberValue(std::string_view text, std::uint32_t& value);
  bool ParseRangeText(std::string_view text, std::uint32_t& start, std::uint32_t& end);
  // At most `size` bytes; empty after an error.
  std::vector<std::uint8_t> ParseDataPattern(std::string_view text, std::uint64_t size);

  // Creates and loads the items of a recipe and takes over its output settings. The items made
  // before an error stay. The library leaves a missing mandatory option to the step that needs it.
  bool ParseImageRecipe(std::string_view recipe, bool checkMandatory = false);
  // Only the recipe's output settings, whatever its items are like; reports nothing.
  void ReadOutputGroup(std::string_view recipe);
  std::string BuildImageRecipe() const;

  // The output settings as values; a fill byte above FF is cut to its low 8 bits.
  bool ReadOutputSettings(OutputOptions& options);
  bool GenerateOutput(const OutputOptions& options);

  // Always false, to be returned.
  bool ReportCreationError(std::string_view text, std::string_view place = {});

 private:
  ShowPercent Progress(std::string_view work, std::string_view path) const;
  DATAITEM* CreateFileItem(std::string_view formatCode, std::string_view path, std::int64_t time,
                           std::shared_ptr<const LoadedData> loaded);

  std::vector<std::unique_ptr<DATAITEM>> items_;
};

}  // namespace qz
