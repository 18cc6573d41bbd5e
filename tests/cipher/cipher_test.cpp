#include <gtest/gtest.h>
#define OPENSSL_SUPPRESS_DEPRECATED
#include <openssl/blowfish.h>
#include <sys/wait.h>

#include <algorithm>
#include <cstdio>
#include <string>

#include "cipher/cipher_file.h"
#include "common/container_head.h"
#include "common/files.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {
namespace fs = std::filesystem;

// Another implementation of the cipher, over the whole of `data`.
std::string Blowfish(std::string data, const CipherKey& key, int direction) {
  BF_KEY state;
  BF_set_key(&state, static_cast<int>(key.size()), key.data());
  for (std::size_t i = 0; i < data.size(); i += 8) {
    auto* block = reinterpret_cast<unsigned char*>(data.data() + i);
    BF_ecb_encrypt(block, block, &state, direction);
  }
  return data;
}

std::string Pattern(std::size_t size) {
  std::string text(size, '\0');
  for (std::size_t i = 0; i < size; ++i) text[i] = static_cast<char>(i * 31 + i / 251);
  return text;
}

struct Outcome {
  int code;
  std::string output;
};

class CipherTest : public testing::Test {
 protected:
  // Runs the program in the test's folder.
  Outcome Tool(const std::string& arguments) const {
    const std::string command =
        "cd '" + folder_.string() + "' && '" QZCIPHER "' " + arguments + " 2>&1";
    std::FILE* pipe = popen(command.c_str(), "r");
    Outcome run{0, {}};
    for (int c; (c = std::fgetc(pipe)) != EOF;) run.output.push_back(static_cast<char>(c));
    run.code = WEXITSTATUS(pclose(pipe));
    return run;
  }

  TestFolder temporary_;
  const fs::path& folder_ = temporary_.Path();
};

TEST_F(CipherTest, KnownBlock) {
  const std::string block = Blowfish("12345678", DeriveCipherKey("lemon"), BF_ENCRYPT);
  EXPECT_EQ(block, "\xd3\xc8\x9e\x13\xc4\xd1\x12\x29");
  ASSERT_TRUE(WriteFile(folder_ / "a", "12345678"));
  ASSERT_TRUE(EncipherFile(folder_ / "a", folder_ / "b", DeriveCipherKey("lemon")).ok);
  // An extra block follows: a copy of the last one.
  EXPECT_EQ(ReadFile(folder_ / "b")->substr(512), block + block);
}

TEST_F(CipherTest, AnotherImplementationReadsAndWritesTheSameFiles) {
  const CipherKey key = DeriveCipherKey("p\xc3\xa4sswort");
  for (const std::size_t size : {0, 5, 8, 65535, 65536, 200003}) {
    SCOPED_TRACE(size);
    const std::string plain = Pattern(size);
    ASSERT_TRUE(WriteFile(folder_ / "plain.bin", plain));
    ASSERT_TRUE(EncipherFile(folder_ / "plain.bin", folder_ / "out", key).ok);

    const std::string file = *ReadFile(folder_ / "out");
    ASSERT_EQ(file.size(), 512 + 8 * (size / 8 + 1));
    const std::string data = file.substr(512);
    EXPECT_EQ(Blowfish(data, key, BF_DECRYPT).substr(0, size), plain);
    const Bytes bytes(reinterpret_cast<const std::uint8_t*>(file.data()), file.size());
    const auto head = ContainerHead::Parse(bytes);
    EXPECT_EQ(head->magic, "qzef");
    EXPECT_EQ(file.substr(4, 4), std::string("\0\0\0\1", 4));
    EXPECT_EQ(head->length, size);
    EXPECT_EQ(head->crc32, 0u);
    EXPECT_EQ(head->md5, Md5::Of(bytes.subspan(512)));
    EXPECT_EQ(file.substr(32, 480), "plain.bin" + std::string(471, '\0'));

    std::string padded = plain;
    padded.resize(8 * (size / 8 + 1));
    ASSERT_TRUE(
        WriteFile(folder_ / "other", file.substr(0, 512) + Blowfish(padded, key, BF_ENCRYPT)));
    ASSERT_TRUE(DecipherFile(folder_ / "other", folder_ / "back", key).ok);
    EXPECT_EQ(ReadFile(folder_ / "back"), plain);
  }
}

TEST_F(CipherTest, RefusedInputLeavesAnExistingOutput) {
  const CipherKey key = DeriveCipherKey("");
  ASSERT_TRUE(WriteFile(folder_ / "plain", Pattern(100)));
  ASSERT_TRUE(EncipherFile(folder_ / "plain", folder_ / "good", key).ok);
  const std::string good = *ReadFile(folder_ / "good");
  ASSERT_TRUE(WriteFile(folder_ / "out", "old"));
  for (const std::string& bad : {std::string(), std::string("qze"), "QZEF" + good.substr(4),
                                 good.substr(0, 300), good.substr(0, 512 + 103)}) {
    ASSERT_TRUE(WriteFile(folder_ / "bad", bad));
    EXPECT_FALSE(DecipherFile(folder_ / "bad", folder_ / "out", key).ok) << bad.size();
    EXPECT_EQ(ReadFile(folder_ / "out"), "old");
  }
  // The length word has 32 bits.
  fs::resize_file(folder_ / "bad", 0x100000000);
  EXPECT_FALSE(EncipherFile(folder_ / "bad", folder_ / "out", key).ok);
  EXPECT_EQ(ReadFile(folder_ / "out"), "old");
}

TEST_F(CipherTest, LongNameIsCut) {
  const std::string name(120, 'n');
  ASSERT_TRUE(WriteFile(folder_ / name, "x"));
  ASSERT_TRUE(EncipherFile(folder_ / name, folder_ / "out", DeriveCipherKey("")).ok);
  EXPECT_EQ(ReadFile(folder_ / "out")->substr(32, 101), name.substr(0, 100) + std::string(1, '\0'));
}

TEST_F(CipherTest, CommandLine) {
  const std::string failure = "Couldn't open source file: ";
  ASSERT_TRUE(WriteFile(folder_ / "a.qzi", "contents"));
  EXPECT_EQ(Tool("-if a.qzi -PASSWORD lemon").code, 0);
  ASSERT_TRUE(fs::remove(folder_ / "a.qzi"));
  EXPECT_EQ(Tool("-o DEC -if a.qzi.qzef -password lemon").code, 0);
  EXPECT_EQ(ReadFile(folder_ / "a.qzi"), "contents");

  const struct {
    std::string arguments;
    int code;
    std::string output;
  } cases[] = {
      {"-o x -if a.qzi -of b -password Lemon", 0, ""},
      {"-o dec -if a.qzi -of c", 2, ""},
      {"", 2, failure},
      {"-if -help", 2, failure},
      {"-if a.qzi -of no/folder", 2, failure},
      {"-if a.qzi -of ./a.qzi", 2, failure},
      {"-o dec -if a.QZEF", 2, failure},
      {"-help -nonsense", 0, "Quazel! Enchipher/Dechipher V.1.00\n"},
      {"-%s%n -help", 2, "Error. The *-%s%n* command is invalid\n"},
      {"-if a.qzi -of", 2, "Error. Missing parameter\n"},
  };
  fs::copy_file(folder_ / "a.qzi.qzef", folder_ / "a.QZEF");
  const std::string enciphered = *ReadFile(folder_ / "a.QZEF");
  for (const auto& row : cases) {
    const Outcome run = Tool(row.arguments);
    EXPECT_EQ(run.code, row.code) << row.arguments;
    EXPECT_EQ(run.output.substr(0, row.output.size()), row.output);
    EXPECT_EQ(run.output.empty(), row.output.empty()) << run.output;
  }
  EXPECT_EQ(ReadFile(folder_ / "a.QZEF"), enciphered);
  EXPECT_EQ(ReadFile(folder_ / "a.qzi"), "contents");
  EXPECT_NE(ReadFile(folder_ / "b")->substr(512), enciphered.substr(512));
}

}  // namespace
}  // namespace qz
