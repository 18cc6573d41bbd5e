#pragma once

#include <array>
#include <string>
#include <string_view>

namespace qz {

// The functions that the restricted interface can leave out, in the order of the profile.
enum Right {
  UI_HW_MODEL,
  UI_OS_FIRMWARE,
  UI_HARDWARE_TEST,
  UI_STANDALONE_PRJ,
  UI_WORKSPACE,
  UI_PROGRAMMING_SITE,
  UI_OPEN_TERMINAL,
  UI_UPLOAD,
  UI_DOWNLOAD,
  UI_VOLATILE_MEMORY,
  UI_LOG,
  UI_RES_STATS,
  UI_INTENSIVE_TEST,
  UI_CONNECT,
  UI_ERASE,
  UI_BLANKCHECK,
  UI_PROGRAM,
  UI_VERIFY,
  UI_READ,
  UI_NEW_PROJECT,
  UI_OPEN_PROJECT,
  UI_EDIT_PROJECT,
  UI_DEVICE_SELECTION,
  UI_IMAGE_CREATION,
  UI_TARGET_IO,
  UI_TARGET_PPS,
  UI_TARGET_COMM,
  UI_TARGET_AUX,
  UI_PROGRAMMING_STEPS,
  kRightCount
};

using Rights = std::array<bool, kRightCount>;

Rights AllRights();

enum class RightGroup { Tools, Commands, Wizard };

struct RightRow {
  const char* key;  // in the profile
  const char* text;
  RightGroup group;
};

// One row a right.
extern const std::array<RightRow, kRightCount> kRightTable;

// The mode as the profile holds it. The rights count in restricted mode only.
struct UiAccess {
  bool restricted = false;
  std::string password;  // digest, never the password itself
  Rights rights{};
};

// Not empty and none of "#@!" or a blank; a password of the programmer travels in a command line
// and holds no quotes or control characters either.
enum class PasswordUse { Interface, Programmer };
bool IsValidPassword(std::string_view password, PasswordUse use);
constexpr int kPasswordLength = 16;

std::string MakePasswordDigest(std::string_view password);  // with a new random salt
// `digest` may also be a plain password, as old profiles hold it.
bool PasswordMatches(std::string_view password, std::string_view digest);
bool IsPasswordDigest(std::string_view text);

}  // namespace qz
