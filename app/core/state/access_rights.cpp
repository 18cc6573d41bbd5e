/*
 * Holds the table of interface rights and does the password work: which characters are allowed,
 * how a digest is made and how a password is compared with the stored text. MakePasswordDigest
 * draws a salt, runs Derive and writes scheme, rounds, salt and hash into one text.
 * PasswordMatches takes that text apart with ParseDigest and repeats Derive with the salt and
 * rounds found there. Text that ParseDigest rejects is compared as a plain password.
 */
#include "app/core/state/access_rights.h"

#include <nettle/memops.h>
#include <nettle/pbkdf2.h>

#include <cstdint>
#include <random>
#include <vector>

#include "common/bytes.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {

// Rows must stand in the order of the enum Right, since loading and saving use the row number as
// the index into Rights. A row out of place would tie a profile key to another right, and a
// missing one would still compile but leave a null key at the end.
const std::array<RightRow, kRightCount> kRightTable = {{
    {"UI_HW_MODEL", "Enable HW Model && LAN/RS232 Settings", RightGroup::Tools},
    {"UI_OS_FIRMWARE", "Enable Firmware Upgrade", RightGroup::Tools},
    {"UI_HARDWARE_TEST", "Enable Hardware Test && I/O Control Panel", RightGroup::Tools},
    {"UI_STANDALONE_PRJ", "Enable Standalone Settings", RightGroup::Tools},
    {"UI_WORKSPACE", "Enable Workspace Settings", RightGroup::Tools},
    {"UI_PROGRAMMING_SITE", "Enable Programming Sites", RightGroup::Tools},
    {"UI_OPEN_TERMINAL", "Enable Terminal", RightGroup::Tools},
    {"UI_UPLOAD", "Enable File Manager (to programmer)", RightGroup::Tools},
    {"UI_DOWNLOAD", "Enable File Manager (from programmer)", RightGroup::Tools},
    {"UI_VOLATILE_MEMORY", "Enable Volatile Area", RightGroup::Tools},
    {"UI_LOG", "Enable Log Settings", RightGroup::Tools},
    {"UI_RES_STATS", "Enable Reset Statistics", RightGroup::Tools},
    {"UI_INTENSIVE_TEST", "Enable Intensitive Execution Tests", RightGroup::Tools},
    {"UI_CONNECT", "Enable Connect Command", RightGroup::Commands},
    {"UI_ERASE", "Enable Erase Command", RightGroup::Commands},
    {"UI_BLANKCHECK", "Enable Blank Check Command", RightGroup::Commands},
    {"UI_PROGRAM", "Enable Program Command", RightGroup::Commands},
    {"UI_VERIFY", "Enable Verify Command", RightGroup::Commands},
    {"UI_READ", "Enable Read Command", RightGroup::Commands},
    {"UI_NEW_PROJECT", "Enable New Project", RightGroup::Wizard},
    {"UI_OPEN_PROJECT", "Enable Open Project", RightGroup::Wizard},
    {"UI_EDIT_PROJECT", "Enable Edit Project", RightGroup::Wizard},
    {"UI_DEVICE_SELECTION", "Enable Edit Target Device", RightGroup::Wizard},
    {"UI_IMAGE_CREATION", "Enable Create/Edit Image File", RightGroup::Wizard},
    {"UI_TARGET_IO", "Enable Target I/O Settings ", RightGroup::Wizard},
    {"UI_TARGET_PPS", "Enable Target Power Supply Settings", RightGroup::Wizard},
    {"UI_TARGET_COMM", "Enable Target Communication Settings", RightGroup::Wizard},
    {"UI_TARGET_AUX", "Enable Target Advance/Auxiliary Settings", RightGroup::Wizard},
    {"UI_PROGRAMMING_STEPS", "Enable Programming Steps Settings", RightGroup::Wizard},
}};

Rights AllRights() {
  Rights rights;
  rights.fill(true);
  return rights;
}

// The first test holds for both uses; the quote and control character test is added for the
// programmer, so a"b passes as an interface password and fails as a programmer's.
bool IsValidPassword(std::string_view password, PasswordUse use) {
  if (password.empty() || password.find_first_of("#@! ") != std::string_view::npos) return false;
  return use == PasswordUse::Interface ||
         (password.find('"') == std::string_view::npos && !HasControlCharacter(password));
}

namespace {

// "pbkdf2-sha256:<rounds>:<salt>:<digest>", salt and digest in hexadecimal. A password can look
// like this only by intent: it has at most 16 characters.
constexpr char kScheme[] = "pbkdf2-sha256";
// Counts for new digests only. A stored digest is checked with the count in its own text, so this
// can change, up to kMaximumRounds, without making older ones useless.
constexpr unsigned kRounds = 100000;
constexpr unsigned kMaximumRounds = 10000000;  // a damaged profile must not stop the program
// ParseDigest insists on exactly these two sizes. Changing either would make it reject the digests
// already stored, which would then be compared as plain text.
constexpr std::size_t kSaltSize = 16;
constexpr std::size_t kDigestSize = 32;

struct Digest {
  unsigned rounds = 0;
  std::vector<std::uint8_t> salt, hash;
};

// The same password, salt and rounds give the same 32 bytes, which is what makes the later
// comparison possible. The size of `hash` tells the library how many bytes to produce, and
// `rounds` must be at least 1.
std::vector<std::uint8_t> Derive(std::string_view password, const std::vector<std::uint8_t>& salt,
                                 unsigned rounds) {
  std::vector<std::uint8_t> hash(kDigestSize);
  nettle_pbkdf2_hmac_sha256(password.size(), reinterpret_cast<const std::uint8_t*>(password.data()),
                            rounds, salt.size(), salt.data(), hash.size(), hash.data());
  return hash;
}

// Takes two digits a byte, with the "H" in front marking them as hexadecimal: "7F" is parsed as
// "H7F" and gives 127. A single unreadable pair empties the whole result, which the size checks in
// ParseDigest then refuse.
std::vector<std::uint8_t> FromHex(std::string_view text) {
  std::vector<std::uint8_t> bytes;
  for (std::size_t i = 0; i + 1 < text.size(); i += 2) {
    const auto value = ParseNumberText("H" + std::string(text.substr(i, 2)));
    if (!value) return {};
    bytes.push_back(static_cast<std::uint8_t>(*value));
  }
  return bytes;
}

// Empty hash: not a digest.
Digest ParseDigest(std::string_view text) {
  const auto parts = Split(text, ':');
  if (parts.size() != 4 || parts[0] != kScheme) return {};
  const auto rounds = ParseNumberText(parts[1]);
  Digest digest{rounds.value_or(0), FromHex(parts[2]), FromHex(parts[3])};
  // Unreadable rounds have become 0 and unreadable hexadecimal an empty vector, so these range and
  // size checks catch parse errors too.
  const bool sound = digest.rounds > 0 && digest.rounds <= kMaximumRounds &&
                     digest.salt.size() == kSaltSize && digest.hash.size() == kDigestSize;
  return sound ? digest : Digest{};
}

}  // namespace

// The salt is new at each call, so the same password gives a different text every time. Two
// digests can't be compared with each other; use PasswordMatches.
std::string MakePasswordDigest(std::string_view password) {
  std::random_device random;
  std::vector<std::uint8_t> salt(kSaltSize);
  for (auto& byte : salt) byte = static_cast<std::uint8_t>(random());
  return std::string(kScheme) + ":" + std::to_string(kRounds) + ":" + HexText(salt) + ":" +
         HexText(Derive(password, salt, kRounds));
}

bool IsPasswordDigest(std::string_view text) {
  return !ParseDigest(text).hash.empty();
}

bool PasswordMatches(std::string_view password, std::string_view stored) {
  const Digest digest = ParseDigest(stored);
  if (digest.hash.empty()) return password == stored;
  const auto hash = Derive(password, digest.salt, digest.rounds);
  // The comparison takes the same time wherever the bytes differ. It needs one length only, as
  // both hashes have kDigestSize bytes: Derive makes that many and ParseDigest accepts no other
  // number.
  return nettle_memeql_sec(hash.data(), digest.hash.data(), hash.size()) != 0;
}

}  // namespace qz
