// Recipes and the merge of their items.
#include "image/core/image_context.h"

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <thread>

#include "common/files.h"
#include "common/text.h"
#include "image/core/image_file.h"
#include "load.h"

namespace qz {
namespace {

namespace fs = std::filesystem;

class ImageContextTest : public testing::Test {
 protected:
  void SetUp() override {
    folder = fs::temp_directory_path() / ("qz image " + std::to_string(getpid()));
    fs::create_directory(folder);
    std::string bytes;
    for (int i = 0; i < 0x100; ++i) bytes += static_cast<char>(i);
    ASSERT_TRUE(WriteFile(folder / "count.bin", bytes));
    context.errorSink = [this](const std::string& text, const std::string&) { error = text; };
  }
  void TearDown() override { fs::remove_all(folder); }

  std::string Path(const char* name) const { return (folder / name).string(); }
  std::string File(const std::string& options) const {
    return "-load FILE -filein \"" + Path("count.bin") + "\" -format BIN " + options + " ";
  }
  // Runs the recipe's items to a plain binary; an empty text after an error.
  std::string Output(const std::string& items) {
    error.clear();
    context.FreeAllItems();
    const std::string path = Path("out.bin");
    fs::remove(path);
    OutputOptions options{.format = "bin", .path = path, .fillByte = 0xEE};
    if (!context.ParseImageRecipe(items) || !context.GenerateOutput(options)) return {};
    return ReadFile(path).value();
  }

  fs::path folder;
  ImageContext context;
  std::string error;
};

TEST_F(ImageContextTest, MergesItemsTheLaterOneWinning) {
  const std::string small = File("-src_range H10-H17 -out_range H0-H7");
  const struct {
    std::string items;
    const char* bytes;
  } cases[] = {
      {small, "10 11 12 13 14 15 16 17"},
      {File("-src_range H10-H12 -out_offs H2"), "EE EE 10 11 12"},
      {File("-src_range H10-H12 -out_offs H0"), "10 11 12"},
      {File("-src_range H10-H12 -out_offs H4 -out_range H1-H3"), "EE 10 11 12"},
      // Inside, over the start, over the end, over everything.
      {small + "-load CONST -data \"1 2\" -out_range 2-4", "10 11 01 02 01 15 16 17"},
      {small + "-load CONST -data 1 -out_range 0-1", "01 01 12 13 14 15 16 17"},
      {small + "-load CONST -data 1 -out_range 6-9", "10 11 12 13 14 15 01 01 01 01"},
      {"-load CONST -data 1 -out_range 2-4 " + small, "10 11 12 13 14 15 16 17"},
      // A pattern keeps its phase when a later item covers a part of it.
      {"-load CONST -data 1,2,3 -out_range 0-8 -load EXCLUDE -out_range 2-3",
       "01 02 EE EE 02 03 01 02 03"},
      {"-load CONST -data 1,2,3 -out_range 0-8 -load VAR -offs 0 -out_range 0-3",
       "EE EE EE EE 02 03 01 02 03"},
      // An output range longer than the source range.
      {File("-src_range H10-H11 -out_range 0-5"), "10 11"},
      {File("-src_range HFE-HFF"), "FE FF"},
      {"-load EXCLUDE -out_range 0-1", "EE EE"},
  };
  for (const auto& row : cases) {
    EXPECT_EQ(Output(row.items), Hex(row.bytes)) << row.items;
    EXPECT_EQ(error, "") << row.items;
  }
}

TEST_F(ImageContextTest, ReportsWhatIsWrongWithARecipe) {
  const struct {
    std::string items, error;
  } cases[] = {
      {"", "No Items Added"},
      {"load", "Invalid parameter"},
      {"-load", "Missing parameter"},
      {"-load ROM", "Invalid parameter"},
      {"-load EXCLUDE -help", "Invalid parameter"},
      {"-load EXCLUDE -out_range", "Missing parameter"},
      {"-load EXCLUDE -generate -fileout a\"b", "Invalid parameter"},
      {"-load EXCLUDE -out_range 2-1", "Invalid output range"},
      {"-load EXCLUDE -out_range 2-0", "Invalid output range"},
      {"-load EXCLUDE -out_range 0x1-2", "Invalid number"},
      {"-load EXCLUDE -out_range -H10", "Il campo data non contiene dati validi."},
      {"-load VAR -out_range 0-1 -offs 1F", "Invalid number"},
      {"-load CONST -data 1", "Il campo data non contiene dati validi."},
      {"-load CONST -out_range 0-1", "Il campo data non contiene dati validi."},
      {"-load CONST -out_range 0-1 -data 100,256",
       "Out of range. Please enter a value between 0 and FF."},
      {"-load FILE -format BIN -filein no%s.bin", "no%s.bin: Source file not found."},
      {"-load FILE -format QZI -filein x", "Invalid source format."},
      {File("-src_range 0-256"), "Invalid source range"},
      {File("-src_range 2-1"), "Invalid source range"},
      {File("-out_offs HFFFFFF01"), "Invalid output range"},
      {File("-out_range H1000-H10FE"), "Invalid output range"},
  };
  for (const auto& row : cases) {
    EXPECT_EQ(Output(row.items), "") << row.items;
    EXPECT_EQ(error, row.error) << row.items;
    EXPECT_EQ(context.lastError, row.error);
  }
}

TEST_F(ImageContextTest, BuiltRecipeGivesTheSameItems) {
  const std::string file = "-load FILE -filein \"" + Path("count.bin") + "\" -format BIN ";
  const std::string generate = "-generate -fileout \"" + Path("x y.qzi") +
                               "\" -format QZI -fillout HFF -fillmode enable "
                               "-report off";
  const std::string recipes[] = {
      file + generate,
      file + "-out_offs H8000 " + generate,
      file + "-src_range H10-H1F -out_offs H0 " + generate,
      file + "-src_range H10-H1F -out_range H0-HF " + generate,
      "-load CONST -data \"HFF\" -out_range H0-H3 -load VAR -offs H10 -out_range H4-H7 "
      "-load EXCLUDE -out_range H8-HFFFFFFFF " +
          generate,
  };
  for (const std::string& recipe : recipes) {
    context.FreeAllItems();
    ASSERT_TRUE(context.ParseImageRecipe(recipe)) << error;
    EXPECT_EQ(context.BuildImageRecipe(), recipe);
  }
  // Characters in quotes can't stand between the quotes of a recipe.
  context.FreeAllItems();
  EXPECT_EQ(context.BuildImageRecipe(), "");
  DATAITEM* item = context.CreateDataItem(ItemKind::Constant);
  ASSERT_TRUE(context.SetConstItemRange(*item, 0, 1) && context.SetConstItemData(*item, "\"A B\""));
  const std::string recipe = context.BuildImageRecipe();
  context.FreeAllItems();
  ASSERT_TRUE(context.ParseImageRecipe(recipe)) << recipe;
  item = context.Items().front().get();
  ASSERT_TRUE(context.SetConstItemRange(*item, 0, 9));  // brings the cut pattern back
  EXPECT_EQ(item->pattern, (std::vector<std::uint8_t>{'A', ' ', 'B'}));
}

TEST_F(ImageContextTest, PiecesOfOneFileShareItsData) {
  const std::string path = Path("count.bin");
  const DATAITEM* const first = context.LoadSourceFile("BIN", path);
  const DATAITEM* const second = context.LoadSourceFile("bin", path);
  const DATAITEM* const mirrored = context.LoadSourceFile("BIN_BITSWAP", path);
  ASSERT_TRUE(first && second && mirrored);
  EXPECT_EQ(first->loaded, second->loaded);
  EXPECT_EQ(second->lastAddr, 0xFFu);
  EXPECT_NE(first->loaded, mirrored->loaded);

  // Another file of the same date, as archives hold them.
  const auto date = fs::last_write_time(path);
  std::this_thread::sleep_for(std::chrono::milliseconds(20));  // the system's clock has steps
  ASSERT_TRUE(WriteFile(path, "new"));
  fs::last_write_time(path, date);
  EXPECT_EQ(context.LoadSourceFile("BIN", path)->lastAddr, 2u);
  EXPECT_EQ(first->lastAddr, 0xFFu);
}

TEST_F(ImageContextTest, TellsWhatItDoes) {
  std::vector<std::string> steps;
  std::vector<int> percents;
  context.progress = [&](const std::string& work, int percent) {
    if (steps.empty() || steps.back() != work) steps.push_back(work);
    percents.push_back(percent);
  };
  EXPECT_EQ(Output(File("") + "-load CONST -data 1 -out_range H100-H3FFFFF").size(), 0x400000u);
  EXPECT_EQ(steps, (std::vector<std::string>{"Reading count.bin", "Writing out.bin"}));
  EXPECT_GT(percents.size(), 20u) << "once for each block";
  EXPECT_EQ(percents.back(), 100);
}

TEST_F(ImageContextTest, OutputSettingsStayUntilTheNextGenerateGroup) {
  ASSERT_TRUE(
      context.ParseImageRecipe("-GENERATE -FileOut A.qzi -format DUMP -fillout H1FF "
                               "-fillmode Enable -report ON -load exclude"));
  ASSERT_TRUE(context.ParseImageRecipe("-help"));
  OutputOptions options;
  ASSERT_TRUE(context.ReadOutputSettings(options));
  EXPECT_EQ(options.path, "A.qzi");
  EXPECT_EQ(options.fillByte, 0xFF);
  EXPECT_TRUE(options.fillMode && options.report);
  ASSERT_TRUE(context.ParseImageRecipe("-generate -fileout \"b c\""));
  ASSERT_TRUE(context.ReadOutputSettings(options));
  EXPECT_EQ(options.path, "b c");
  EXPECT_EQ(options.format, "");
  EXPECT_FALSE(options.fillMode || options.report);
}

TEST_F(ImageContextTest, LeavesTheOldOutputWhenItCannotWriteANewOne) {
  ASSERT_TRUE(WriteFile(folder / "keep.txt", "old"));
  const struct {
    const char *items, *format, *path;
    bool report;
    const char* error;
  } cases[] = {
      {"-load EXCLUDE", "SREC", "keep.txt", false, "Invalid output format."},
      {"-load EXCLUDE", "BIN_BITSWAP", "keep.txt", false, "Invalid output format."},
      {"-load EXCLUDE", "BIN", "keep.txt", true, "The report would overwrite the output file."},
      {"-load EXCLUDE -out_range H0-HFFFFFFFF", "QZI", "keep.txt", false,
       "The output is too large for an image file."},
      {"-load CONST -data 1 -out_range H0-HFFFFFFF0", "QZI", "keep.txt", false,
       "The output is too large for an image file."},
      {"-load EXCLUDE", "BIN", "no folder/x.bin", false, "Output file creation"},
      {"-load EXCLUDE", "DUMP", "no folder/x.bin", false, "Output file creation"},
      {"-load EXCLUDE", "QZI", "no folder/x.bin", false, "Output file creation"},
  };
  for (const auto& row : cases) {
    context.FreeAllItems();
    ASSERT_TRUE(context.ParseImageRecipe(row.items));
    EXPECT_FALSE(context.GenerateOutput(
        {.format = row.format, .path = Path(row.path), .report = row.report}));
    EXPECT_EQ(error, row.error);
  }
  ASSERT_TRUE(WriteFile(folder / "in.TXT", "old"));
  context.FreeAllItems();
  ASSERT_TRUE(context.LoadSourceFile("BIN", Path("in.TXT")));
  EXPECT_FALSE(context.GenerateOutput({.format = "BIN", .path = Path("in.bin"), .report = true}));
  EXPECT_EQ(error, "The report would overwrite a source file.");
  EXPECT_FALSE(context.GenerateOutput({.format = "BIN", .path = Path("./in.TXT")}));
  EXPECT_EQ(error, "The output would overwrite a source file.");
  EXPECT_FALSE(context.LoadSourceFile("BIN", Path("a\"b.bin")));
  EXPECT_EQ(error, "The filename contains invalid characters.");
  EXPECT_EQ(ReadFile(folder / "in.TXT"), "old");
  EXPECT_EQ(ReadFile(folder / "keep.txt"), "old");
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 3) << "a temporary file stayed";
}

TEST_F(ImageContextTest, DumpAndReportShowTheBlocks) {
  ASSERT_TRUE(context.ParseImageRecipe(
      "-load CONST -data HAB -out_range H1E-H21 -load VAR -offs H8 -out_range H22-H23"));
  OutputOptions options{.format = "DUMP", .path = Path("a.b.asc"), .fillByte = 0, .report = true};
  ASSERT_TRUE(context.GenerateOutput(options)) << error;
  EXPECT_EQ(ReadFile(folder / "a.b.asc"), " AB AB\r\n00000020 AB AB ?? ??");
  const std::string head =
      "*****  File Creation Report  *****\r\n\r\nBlock Type    Start Addr  End Addr"
      "\r\n==================================";
  const std::string rest =
      " Area:     00000000 - 0000001D\r\nData Area:     0000001E - 00000021"
      "\r\nVariable:  00000022 - 00000023, Source Offset Address 00000008";
  EXPECT_EQ(ReadFile(folder / "a.b.TXT"), head + "\r\nSkip" + rest);
  options.fillMode = true;
  ASSERT_TRUE(context.GenerateOutput(options)) << error;
  EXPECT_EQ(ReadFile(folder / "a.b.TXT"), head + "\r\nFill" + rest);
  EXPECT_EQ(ReadFile(folder / "a.b.asc")->substr(0, 15), "\r\n00000000 00 0");
}

TEST_F(ImageContextTest, ADumpWithoutFillKeepsItsAddresses) {
  ASSERT_TRUE(
      context.ParseImageRecipe("-load CONST -data 1 -out_range H10-H11 "
                               "-load CONST -data 2 -out_range H12-H12 "
                               "-load CONST -data 3 -out_range H15-H15 "
                               "-load CONST -data 4 -out_range H2F-H30"));
  ASSERT_TRUE(context.GenerateOutput({.format = "DUMP", .path = Path("a.asc")})) << error;
  EXPECT_EQ(ReadFile(folder / "a.asc"),
            "\r\n00000010 01 01 02\r\n00000015 03\r\n0000002F 04\r\n00000030 04");
}

TEST_F(ImageContextTest, ReadsItsImageFilesBack) {
  const std::string path = Path("MyVeryLongImageName2024.qzi");
  ASSERT_TRUE(context.ParseImageRecipe(File("-out_offs H100") +
                                       "-load CONST -data H5A -out_range H200-H20F "
                                       "-load VAR -offs H8 -out_range H210-H211 "
                                       "-load EXCLUDE -out_range H212-H213"));
  ASSERT_TRUE(
      context.GenerateOutput({.format = "QZI", .path = path, .fillByte = 0xC3, .fillMode = true}));
  const auto image = ImageFile::Open(path);
  ASSERT_TRUE(image);
  EXPECT_EQ(image->Name(), "MyVeryLongImage");
  EXPECT_EQ(image->Head().length, fs::file_size(path) - 512);
  const struct {
    BlockType type;
    std::uint32_t start, length, value;
  } expected[] = {{BlockType::Fill, 0, 0x100, 1},
                  {BlockType::Data, 0x100, 0x110, 0},
                  {BlockType::Variable, 0x210, 2, 8},
                  {BlockType::Skip, 0x212, 2, 0}};
  ASSERT_EQ(image->Blocks().size(), std::size(expected));
  for (std::size_t i = 0; i < std::size(expected); ++i) {
    const ImageBlockHeader& block = image->Blocks()[i];
    EXPECT_EQ(block.type, expected[i].type);
    EXPECT_EQ(block.start, expected[i].start);
    EXPECT_EQ(block.length, expected[i].length);
    EXPECT_EQ(block.value, expected[i].value);
  }

  const auto read = [&path](std::uint32_t address, std::size_t length) {
    std::string bytes(length, '?');
    EXPECT_TRUE(ImageFileReadRange(path, address,
                                   {reinterpret_cast<std::uint8_t*>(bytes.data()), bytes.size()}));
    return bytes;
  };
  EXPECT_EQ(read(0x1FE, 4), Hex("FE FF 5A 5A"));
  EXPECT_EQ(read(0xFE, 2), Hex("C3 C3"));
  EXPECT_EQ(read(0xFE, 4), "????") << "in two records";
  EXPECT_EQ(read(0x210, 2), "??");
  EXPECT_EQ(read(0xFFFFFFFF, 2), "??");
  std::uint8_t byte = 0;
  EXPECT_FALSE(ImageFileReadRange(Path("none.qzi"), 0, {&byte, 1}));
  EXPECT_FALSE(ImageFile::Open(Path("count.bin")));
}

TEST_F(ImageContextTest, SurvivesDamagedImageFiles) {
  const std::string path = Path("x.qzi");
  ASSERT_TRUE(context.ParseImageRecipe(File("")));
  ASSERT_TRUE(context.GenerateOutput({.format = "QZI", .path = path}));
  std::string bytes = ReadFile(path).value();
  std::fill_n(bytes.begin() + 64, 4, '\xFF');  // record count
  ASSERT_TRUE(WriteFile(path, bytes));
  EXPECT_EQ(ImageFile::Open(path)->Blocks().size(), 1u);
  bytes[512 + 18 + 1] = 2;  // the next record is this one
  ASSERT_TRUE(WriteFile(path, bytes));
  EXPECT_EQ(ImageFile::Open(path)->Blocks().size(), 1u);
  ASSERT_TRUE(WriteFile(path, bytes.substr(0, 1030)));
  const auto image = ImageFile::Open(path);
  std::uint8_t buffer[16];
  EXPECT_FALSE(image->ReadBlock(image->Blocks()[0], 0, buffer));
}

}  // namespace
}  // namespace qz
