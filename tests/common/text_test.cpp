/*
 * Checks the conversions between UTF-8, UTF-16, Latin-1 and the narrow form, and the helpers that
 * copy, compare, split and format text.
 */
#include "common/text.h"

#include <gtest/gtest.h>

#include "common/format.h"
#include "common/narrow_text.h"

namespace qz {
namespace {

TEST(Text, Utf16AndBack) {
  // These characters take one, two, three and four bytes in UTF-8. The last one needs two units in
  // UTF-16.
  const std::string text = "aé€😀";
  EXPECT_EQ(ToUtf16(text), u"aé€😀");
  EXPECT_EQ(ToUtf8(std::u16string_view(u"aé€😀")), text);
  EXPECT_EQ(ToUtf8(static_cast<const char16_t*>(nullptr)), "");
  // Overlong, cut and surrogate sequences are no characters.
  for (const char* bad : {"\xC0\xAF", "\xE2\x82", "\xED\xA0\x80", "\xF5\x80\x80\x80"})
    EXPECT_EQ(ToUtf16(bad)[0], u'\xFFFD') << bad;
}

TEST(Text, CopyToBufferBoundsAndTerminates) {
  // Filled with ones, so that a terminator has to come from the copy.
  char16_t buffer[4] = {1, 1, 1, 1};
  EXPECT_TRUE(CopyToBuffer("abc", buffer, 4));
  EXPECT_EQ(std::u16string(buffer), u"abc");
  EXPECT_FALSE(CopyToBuffer("ab😀", buffer, 4));  // the pair would be cut in two
  EXPECT_EQ(std::u16string(buffer), u"ab");
  EXPECT_FALSE(CopyToBuffer("a", buffer, 0));
}

TEST(Text, IgnoresCaseOfAToZOnly) {
  EXPECT_TRUE(EqualsIgnoreCase("OpenDrain", "OPENdrain"));
  EXPECT_FALSE(EqualsIgnoreCase("é", "É"));
  EXPECT_EQ(FindIgnoreCase("x -GENERATE", "-generate"), 2u);
  EXPECT_EQ(FindIgnoreCase("abc", "d"), std::string_view::npos);
}

TEST(Text, SplitAndTokens) {
  EXPECT_EQ(Split("a,,b", ','), (std::vector<std::string_view>{"a", "", "b"}));
  // Each character of the second argument separates, and empty parts are dropped, unlike with
  // Split.
  EXPECT_EQ(Tokens(", a ,b ", ", "), (std::vector<std::string_view>{"a", "b"}));
  EXPECT_EQ(Trim(" \ta b\r\n"), "a b");
}

TEST(Text, NarrowKeepsOldBytes) {
  EXPECT_EQ(ToNarrow("caf\u00e9 \u20ac"), "caf\xE9 \x80");
  // This letter has no single byte in the narrow form, so the text stays UTF-8.
  EXPECT_EQ(ToNarrow("\u0416"), "\u0416");
  for (const char* text : {"plain", "caf\u00e9 \u20ac", "\u0416 \u00e9", "\u0416\n\u00e9\n"})
    EXPECT_EQ(FromNarrow(ToNarrow(text)), text);
  // Each line is judged alone: the first is valid UTF-8, while the lone FC in the second is not
  // and is read as a single byte.
  EXPECT_EQ(FromNarrow("\u0141\u00f3d\u017a\nM\xFCll\n"), "\u0141\u00f3d\u017a\nM\u00fcll\n");
  EXPECT_EQ(FromLatin1("\xE9"), "\u00e9");
  EXPECT_EQ(ToLatin1("\u20ac"), std::nullopt);
}

TEST(Text, FormatPrintsThePrintfTexts) {
  // The star takes the width 4 from the arguments. The 32-bit values print correctly although "l"
  // may mean 64 bits.
  EXPECT_EQ(Format("H%0*lX %ld %s %08lx", 4, 0xABu, 12, std::string("x"), 0xFFFFFFFFu),
            "H00AB 12 x ffffffff");
}

}  // namespace
}  // namespace qz
