#include "comm/core/prompt_reader.h"

#include <gtest/gtest.h>

#include "tests/comm/memory_line.h"

namespace qz {
namespace {

using namespace std::chrono_literals;

void Put(MemoryChannel& channel, std::string_view text) {
  channel.Arrive(ByteVector(text.begin(), text.end()));
}

TEST(PromptReader, EndsAtALineEndAfterAStatus) {
  struct Case {
    std::string_view input, text;
    char status;
  };
  constexpr Case kCases[] = {
      {"OK>\n", "OK", '>'},
      {"h10004\n>\n", "h10004\n", '>'},
      {"h20000000\n!\n", "h20000000\n", '!'},
      {"\n>\n", "\n", '>'},
      {"a>b\nc!\rd*\n", "a>b\nc!\rd", '*'},
  };
  for (const Case& c : kCases) {
    MemoryLine line;
    Put(line.near, c.input);
    Reply reply;
    std::string begun;
    ASSERT_TRUE(ReadPromptLine(line.near, reply, 10ms, 100, begun)) << c.input;
    EXPECT_EQ(reply.text, c.text);
    EXPECT_EQ(reply.status, c.status);
  }
}

TEST(PromptReader, KeepsWhatFollowsTheAnswer) {
  MemoryLine line;
  Put(line.near, "wait*\ndone>\nrest");
  Reply reply;
  std::string begun;
  ASSERT_TRUE(ReadPromptLine(line.near, reply, 10ms, 100, begun));
  EXPECT_EQ(reply.text, "wait");
  ASSERT_TRUE(ReadPromptLine(line.near, reply, 10ms, 100, begun));
  EXPECT_EQ(reply.text, "done");
  EXPECT_FALSE(ReadPromptLine(line.near, reply, 10ms, 100, begun));
}

TEST(PromptReader, GoesOnWithAnAnswerThatCameInPart) {
  MemoryLine line;
  Reply reply;
  std::string begun;
  Put(line.near, "h100");
  EXPECT_FALSE(ReadPromptLine(line.near, reply, 10ms, 4, begun));  // without room for the rest
  Put(line.near, "08\n>");
  EXPECT_FALSE(ReadPromptLine(line.near, reply, 10ms, 4, begun));
  Put(line.near, "\n");
  ASSERT_TRUE(ReadPromptLine(line.near, reply, 10ms, 100, begun));
  EXPECT_EQ(reply.text, "h10008\n");
}

TEST(PromptReader, HoldsNoMoreThanItsCapacity) {
  for (const auto& [capacity, fits] : {std::pair{6, true}, std::pair{5, false}}) {
    MemoryLine line;
    Put(line.near, "four>\n");
    Reply reply;
    std::string begun;
    EXPECT_EQ(ReadPromptLine(line.near, reply, 10ms, capacity, begun), fits);
  }
}

TEST(PromptReader, GivesUpOnAnAnswerWithoutAnEnd) {
  MemoryLine line;
  Put(line.near, std::string(1 << 20, 'x'));
  Reply reply;
  std::string begun;
  EXPECT_FALSE(ReadPromptLine(line.near, reply, 1h, 10, begun));
  EXPECT_EQ(reply.text, "xxxxxxxxxx");
}

}  // namespace
}  // namespace qz
