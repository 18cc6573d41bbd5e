/*
 * Checks how product words in texts are swapped by edition and model, and how texts are translated
 * from .lan files in the program folder. Both depend only on the ProjectState, so the tests set
 * its fields and compare the returned text.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "app/core/state/project_state.h"
#include "app/core/text/branding.h"
#include "app/core/text/translation.h"
#include "common/files.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::ElementsAre;

TEST(Branding, ProductWordByEditionAndModel) {
  struct Case {
    int edition;
    const char *model, *text, *window, *project;
  };
  const std::string english = "Quazel! Nimbo Tallyframe";
  // With edition 0 and Nimbo1, BrandText turns all three product words into Nimbo, while the
  // window text changes only Quazel!. StripProductWord leaves editions 0 and 2 alone, and in 1 and
  // 3 removes Quazel! with its blank.
  const Case cases[] = {
      {0, "", "Quazel! Quazel! Quazel!", "Quazel! Nimbo Tallyframe", "Quazel! Nimbo Tallyframe"},
      {0, "Nimbo1", "Nimbo Nimbo Nimbo", "Nimbo Nimbo Tallyframe", "Quazel! Nimbo Tallyframe"},
      {2, "TF-808B", "Tallyframe Tallyframe Tallyframe", "Tallyframe Nimbo Tallyframe",
       "Quazel! Nimbo Tallyframe"},
      {1, "TF-808B", "Vextor Nimbo Tallyframe", "Vextor Nimbo Tallyframe", "Nimbo Tallyframe"},
      {3, "Nimbo1", "Brixa Nimbo Tallyframe", "Brixa Nimbo Tallyframe", "Nimbo Tallyframe"},
  };
  for (const auto& test : cases) {
    ProjectState state;
    state.edition = test.edition;
    state.settings.model = test.model;
    EXPECT_EQ(BrandText(english, state), test.text);
    EXPECT_EQ(BrandWindowText(english, state), test.window);
    EXPECT_EQ(StripProductWord(english, state), test.project);
  }
}

class TranslationTest : public testing::Test {
 protected:
  TranslationTest() { state.folders.program = folder.Path(); }
  // Returns void because ASSERT_TRUE leaves the function with a plain return.
  void Write(const char* name, const std::string& text) {
    ASSERT_TRUE(WriteFile(state.folders.program / name, text));
  }
  TestFolder folder;
  ProjectState state;
};

TEST_F(TranslationTest, FindsWholeKeysOnly) {
  // The byte order mark must not become part of the first key. Reopen stands before Open to catch
  // a search that matches only the end of a key.
  Write("Italiano.lan",
        "\xEF\xBB\xBFReopen=Riapri\r\nOpen=Apri %s\r\n&New\\tCtrl+N=&Nuovo\\tCtrl+N\r\n"
        "Empty=\r\nLong=" +
            std::string(3000, 'x') + "\nLast=Ultimo=1");
  state.settings.language = "Italiano";
  const Translation translate(state);
  EXPECT_EQ(translate("Reopen"), "Riapri");
  EXPECT_EQ(translate("Open"), "Apri %s");
  EXPECT_EQ(translate("&New\tCtrl+N"), "&Nuovo\tCtrl+N");
  // An empty translation counts as none, so the key itself is shown.
  EXPECT_EQ(translate("Empty"), "Empty");
  EXPECT_EQ(translate("Long").size(), 3000u);
  // Only the first equals sign separates key and text.
  EXPECT_EQ(translate("Last"), "Ultimo=1");
  EXPECT_EQ(translate("Other"), "Other");
  // Text with line breaks is looked up line by line.
  EXPECT_EQ(translate("Reopen\nLast"), "Riapri\nUltimo=1");
  EXPECT_EQ(translate(""), "");

  state.settings.language = "English";
  EXPECT_EQ(TranslateText("Open", state), "Open");
  state.settings.language = "Missing";
  EXPECT_EQ(TranslateText("Open", state), "Open");
}

TEST_F(TranslationTest, MenuOffersEnglishAndFourFiles) {
  EXPECT_TRUE(LanguageNames(state).empty());
  for (const char* name : {"e.lan", "d.lan", "c.lan", "b.lan", "a.LAN", "x.txt"}) Write(name, "");
  // Names are sorted and cut to four after English, so e is dropped. The ending counts in any
  // letter case.
  EXPECT_THAT(LanguageNames(state), ElementsAre("English", "a", "b", "c", "d"));
  Write("a.LAN", "Open=Apri");
  state.settings.language = "a";
  EXPECT_EQ(TranslateText("Open", state), "Apri");
}

}  // namespace
}  // namespace qz
