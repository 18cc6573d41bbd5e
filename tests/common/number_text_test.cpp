/*
 * Runs tables of texts through ParseNumberText and ParseBytePattern and compares the values, bytes
 * and errors.
 */
#include "common/number_text.h"

#include <gtest/gtest.h>

#include <string>

namespace qz {
namespace {

TEST(NumberText, Values) {
  // "H", "h" or "$" starts a hexadecimal number, and no digits at all count as 0. Values beyond 32
  // bits become the maximum: H100000000 is one too many and gives 0xFFFFFFFF.
  const struct {
    const char* text;
    std::optional<std::uint32_t> value;
  } cases[] = {
      {"H1f", 0x1F}, {"$1F", 0x1F},       {"31", 31},           {"00000000001", 1},   {"", 0},
      {"h", 0},      {"H100000000", ~0u}, {"99999999999", ~0u}, {"1F", std::nullopt}, {"0x1F", {}},
      {"-5", {}},    {" 5", {}},          {"h12g", {}},         {"5 ", {}},
  };
  for (const auto& c : cases) EXPECT_EQ(ParseNumberText(c.text), c.value) << c.text;
  // The digits overflow long before the "a", which must still be found and make the text invalid.
  EXPECT_FALSE(ParseNumberText(std::string(60, '1') + "a"));
}

TEST(BytePattern, Forms) {
  using V = std::vector<std::uint8_t>;
  // The number just past the maximum is still checked: with room for 2, "1,2,300" fails on 300,
  // but "1,2,3,300" ends at the 3 and gives 1, 2. Quoted characters give one byte each, if they
  // have one.
  const struct {
    const char* text;
    std::size_t maximum;
    V bytes;
    PatternError error;
  } cases[] = {
      {"1,2,,3", 9, {1, 2, 3}, PatternError::None},
      {"01, 02 H03,$04", 9, {1, 2, 3, 4}, PatternError::None},
      {"\"AB\"", 9, {0x41, 0x42}, PatternError::None},
      {"\"ABC\"", 2, {0x41, 0x42}, PatternError::None},
      {"\"\u00e9\"", 2, {0xE9}, PatternError::None},
      {"\"\u20ac\"", 2, {}, PatternError::OutOfRange},
      {"\"\"", 9, {}, PatternError::NoData},
      {"\"", 9, {}, PatternError::NoData},
      {"", 9, {}, PatternError::NoData},
      {" , ", 9, {}, PatternError::NoData},
      {"1 x", 9, {}, PatternError::InvalidNumber},
      {"256", 9, {}, PatternError::OutOfRange},
      {"1,2,300", 2, {}, PatternError::OutOfRange},
      {"1,2,3,300", 2, {1, 2}, PatternError::None},
  };
  for (const auto& c : cases) {
    const BytePattern pattern = ParseBytePattern(c.text, c.maximum);
    EXPECT_EQ(pattern.bytes, c.bytes) << c.text;
    EXPECT_EQ(pattern.error, c.error) << c.text;
  }
}

}  // namespace
}  // namespace qz
