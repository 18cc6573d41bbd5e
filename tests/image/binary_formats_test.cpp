/*
 * Checks that the "bin" format loads its three bytes unchanged at address 0, so that 2 is the last
 * address.
 */
#include <gtest/gtest.h>

#include "load.h"

namespace qz {
namespace {

TEST(Binary, IsTheFileFromAddressZero) {
  const LoadResult result = Load("bin", Hex("01 80 FF"));
  ASSERT_TRUE(result.ok) << result.error;
  EXPECT_EQ(result.runs, (decltype(result.runs){{0, Hex("01 80 FF")}}));
  EXPECT_EQ(result.last, 2u);
}

}  // namespace
}  // namespace qz
