/*
 * Answers the text commands of a simulated programmer whose card is a folder on disk. Execute
 * splits a line into a Request, looks up its verb, operation and parameter in kCommands, checks
 * the options against that row and calls the row's handler. The handlers share the settings,
 * associations, protection, volatile memory, test board and the errors of the last project run.
 * Paths in commands go through Existing or Creatable, which look them up below the card folder.
 * File transfers and resets aren't done here: the Answer tells the caller what to do next.
 */
#include "tests/programmer/programmer.h"

#include <algorithm>
#include <chrono>
#include <ctime>
#include <fstream>

#include "cipher/cipher_file.h"
#include "common/container_head.h"
#include "common/files.h"
#include "common/format.h"
#include "common/narrow_text.h"
#include "common/number_text.h"
#include "common/text.h"

namespace qz {
namespace fs = std::filesystem;
namespace {

constexpr char kNotice[] = "(C) Quazel!";
constexpr std::uint32_t kSlots = 64;
constexpr std::uint32_t kReadLimit = 128;  // bytes of volatile memory in one command
constexpr std::uint32_t kWriteLimit = 32;
constexpr std::uint32_t kDumpLimit = 1 << 20;  // of a file

// The one answer to whatever a command gets wrong; it carries no reason.
const Answer kRefused{false, {}};

std::string LocalTime(fs::file_time_type time) {
  // File times have a clock of their own and may be finer than the system clock, hence a
  // conversion and then a cast before to_time_t accepts them.
  const auto system = std::chrono::file_clock::to_sys(time);
  const std::time_t seconds = std::chrono::system_clock::to_time_t(
      std::chrono::time_point_cast<std::chrono::system_clock::duration>(system));
  std::tm local{};
  localtime_r(&seconds, &local);
  char text[32];
  std::strftime(text, sizeof text, "%Y/%m/%d %H:%M:%S", &local);
  return text;
}

// The next bytes, up to `size` of them.
std::string ReadBlock(std::istream& file, std::size_t size) {
  std::string block(size, '\0');
  file.read(block.data(), static_cast<std::streamsize>(size));
  // Near the end of the file fewer bytes arrive than were asked for. An empty block means that
  // nothing is left.
  block.resize(static_cast<std::size_t>(file.gcount()));
  return block;
}

}  // namespace

// One command: its first word and its options, in any order.
class Programmer::Request {
 public:
  // Keeps a reference to the faults, so they have to outlive the request. A malformed line doesn't
  // throw but clears `valid`.
  Request(std::string_view line, const ActiveFaults& active) : faults(active) {
    const std::string_view rest = Trim(line);
    verb = rest.substr(0, rest.find(' '));
    Parse(rest.substr(verb.size()));
  }

  bool Has(std::string_view name) const { return options.contains(std::string(name)); }
  // A missing option reads as empty text; Has tells it from one that is given but empty.
  std::string operator[](std::string_view name) const {
    const auto found = options.find(std::string(name));
    return found == options.end() ? std::string() : found->second;
  }
  // A value that isn't a number gives one that no command accepts.
  std::uint32_t Number(std::string_view name) const {
    return ParseNumberText((*this)[name]).value_or(0xFFFFFFFF);
  }

  std::string verb;
  std::map<std::string, std::string> options;
  bool valid = true;
  const ActiveFaults& faults;

 private:
  // Takes pairs of name and value until nothing is left. For "-s 1 -d [h01 h02]" the options
  // become "-s" = "1" and "-d" = "h01 h02".
  void Parse(std::string_view text) {
    while (!(text = Trim(text)).empty()) {
      const std::string name(TakeWord(text));
      // A value without a name, or a name given twice, makes the whole line invalid.
      if (!name.starts_with('-') || options.contains(name)) {
        valid = false;
        return;
      }
      text = Trim(text);
      const bool bracketed = text.starts_with('[') || text.starts_with('"');
      if (!bracketed) {
        // The next word is the value whatever it looks like, even with a leading "-". At the end
        // of the line the value is empty.
        options[name] = TakeWord(text);
        continue;
      }
      const auto end = text.find(text[0] == '[' ? ']' : '"', 1);
      valid = valid && end != text.npos;
      // For "[ab] -x" the bracket closes at 3: two characters from 1 are the value, and four are
      // removed. Without a closing bracket the limits keep both steps within the text, and the
      // line is already marked invalid.
      options[name] = text.substr(1, std::min(end, text.size()) - 1);
      text.remove_prefix(std::min(end, text.size() - 1) + 1);
    }
  }

  // Also moves the caller's view behind the word. The text has to be trimmed first, or a leading
  // blank would give an empty word.
  static std::string_view TakeWord(std::string_view& text) {
    const std::string_view word = text.substr(0, text.find(' '));
    text.remove_prefix(word.size());
    return word;
  }
};

struct Programmer::Row {
  std::string_view verb, operation;
  std::string_view parameter;  // value of "-p"; empty: there is none
  std::string_view options;    // all of these have to be there
  std::string_view others;     // these may be
  Answer (Programmer::*handler)(const Request&);
};

// The first row with the right verb, operation and parameter decides, and no later one is tried if
// its options don't fit. So a combination of the three needs a single row that names whatever
// options it may have. A handler can rely on the required options being there, though not on their
// values.
const Programmer::Row Programmer::kCommands[] = {
    {"#status", "ping", "", "", "", &Programmer::Ping},
    {"#status", "get", "err", "-l -v", "", &Programmer::RunErrors},
    {"#time", "set", "time", "-d", "", &Programmer::Done},
    {"#time", "set", "date", "-d", "", &Programmer::Done},
    {"#sys", "get", "model", "", "", &Programmer::Model},
    {"#sys", "get", "sn", "", "", &Programmer::GetSetting},
    {"#sys", "get", "ver", "-v", "", &Programmer::Versions},
    {"#sys", "get", "lliop", "-s", "", &Programmer::GetAssociation},
    {"#sys", "set", "lliop", "-s", "-f --pars", &Programmer::SetAssociation},
    {"#sys", "get", "ip", "", "", &Programmer::GetSetting},
    {"#sys", "get", "gw", "", "", &Programmer::GetSetting},
    {"#sys", "get", "nm", "", "", &Programmer::GetSetting},
    {"#sys", "get", "clip", "", "", &Programmer::GetSetting},
    {"#sys", "get", "br", "", "", &Programmer::GetSetting},
    {"#sys", "set", "ip", "-v", "", &Programmer::SetSetting},
    {"#sys", "set", "gw", "-v", "", &Programmer::SetSetting},
    {"#sys", "set", "nm", "-v", "", &Programmer::SetSetting},
    {"#sys", "set", "clip", "-v", "", &Programmer::SetSetting},
    {"#sys", "get", "protection", "", "", &Programmer::GetProtection},
    {"#sys", "set", "protection", "--password --enable", "", &Programmer::SetProtection},
    {"#sys", "get", "user", "", "", &Programmer::GetUser},
    {"#sys", "set", "user", "--name --password", "", &Programmer::SetUser},
    {"#sys", "rst", "", "", "", &Programmer::Reset},
    {"#fs", "dir", "", "-d", "", &Programmer::ListFolder},
    {"#fs", "mkdir", "", "-d", "", &Programmer::MakeFolder},
    {"#fs", "rmdir", "", "-d", "", &Programmer::Remove},
    {"#fs", "del", "", "-f", "", &Programmer::Remove},
    {"#fs", "get", "calc", "-f -r", "", &Programmer::FileChecksum},
    {"#fs", "get", "info", "-f -r", "", &Programmer::FileChecksum},
    {"#fs", "send", "ymodem", "-f", "", &Programmer::Transfer},
    {"#fs", "receive", "ymodem", "-f", "", &Programmer::Transfer},
    {"#fs", "dump", "", "-f -a -l", "", &Programmer::Dump},
    {"#fs", "enc", "", "--if --of", "", &Programmer::Cipher},
    {"#fs", "dec", "", "--if --of", "", &Programmer::Cipher},
    {"#volatile", "read", "", "-s -a -l", "", &Programmer::ReadVolatile},
    {"#volatile", "write", "", "-s -a -l -d", "", &Programmer::WriteVolatile},
    {"#exec", "prj", "", "-f -s", "--dmux", &Programmer::RunProject},
    {"#test", "begin", "", "", "", &Programmer::Done},
    {"#test", "get", "", "", "-a -r", &Programmer::ReadRegister},
    {"#test", "set", "", "-v", "-a -r", &Programmer::WriteRegister},
};

Programmer::Programmer(SimulatorOptions options)
    : options_(std::move(options)), board_(options_.model, options_.module) {
  settings_ = {{"sn", options_.serialNumber}, {"ip", "192.168.1.20"}, {"gw", "192.168.1.1"},
               {"nm", "255.255.255.0"},       {"clip", "2101"},       {"br", "115200"}};
  // Listing a missing folder would throw, so the fixed ones are made at the start. Existing
  // folders stay as they are.
  for (const char* folder : {"drivers", "images", "projects", "sys"})
    fs::create_directories(options_.card / folder);
}

Answer Programmer::Execute(std::string_view line, const ActiveFaults& faults) {
  const Request request(line, faults);
  if (!request.valid) return kRefused;
  for (const Row& row : kCommands) {
    if (row.verb != request.verb || row.operation != request["-o"]) continue;
    // Without "-p" the request gives empty text, which fits just the rows that have no parameter.
    if (!EqualsIgnoreCase(row.parameter, request["-p"])) continue;
    const auto needed = Tokens(row.options, " ");
    const auto others = Tokens(row.others, " ");
    const bool complete =
        std::ranges::all_of(needed, [&](std::string_view name) { return request.Has(name); });
    // An option that the row doesn't name is refused, not ignored: "#fs -o del -f a.bin -x 1"
    // deletes nothing.
    const bool known = std::ranges::all_of(request.options, [&](const auto& option) {
      return option.first == "-o" || option.first == "-p" ||
             std::ranges::count(needed, option.first) + std::ranges::count(others, option.first);
    });
    if (!complete || !known) return kRefused;
    try {
      return (this->*row.handler)(request);
    } catch (const fs::filesystem_error&) {  // a test took the file away meanwhile
      return kRefused;
    }
  }
  return kRefused;
}

// Drops what lives in memory: the board's state, the volatile bytes, the errors and the admin
// login. The settings, associations, password and the files on the card stay.
void Programmer::Restart() {
  board_ = TestBoard(options_.model, options_.module);
  volatile_ = {};
  errors_ = {};
  admin_ = false;
}

// Both kinds of slash separate parts. A "." or ".." part finds nothing, so a path can't climb out
// of the card folder that way. Upper and lower case don't matter.
std::optional<fs::path> Programmer::Existing(std::string_view path) const {
  for (const std::string_view part : Tokens(path, "\\/"))
    if (part == "." || part == "..") return std::nullopt;
  return FindIgnoringCase(options_.card, FromNarrow(path));
}

// An existing entry comes first, so that a name in other upper or lower case reuses that file
// instead of adding a second one. Otherwise just the last part may be new: for "images/new.bin"
// the folder "images" has to exist.
std::optional<fs::path> Programmer::Creatable(std::string_view path) const {
  if (const auto existing = Existing(path)) return existing;
  const std::string_view name = LastPathComponent(path);
  const auto folder = Existing(path.substr(0, path.size() - name.size()));
  if (name.empty() || name == "." || name == ".." || !folder) return std::nullopt;
  return *folder / PathFromUtf8(FromNarrow(name));
}

// Accepts the time, the date and the start of a test without any effect.
Answer Programmer::Done(const Request&) {
  return {};
}

// Only the status counts; some programmers say more.
Answer Programmer::Ping(const Request&) {
  return {true, "OK"};
}

Answer Programmer::RunErrors(const Request& request) {
  // Site 0 stands for the project as a whole. The text is empty if the last run left no error
  // there.
  const std::uint32_t site = request.Number("-v");
  return site < errors_.size() ? Answer{true, errors_[site]} : kRefused;
}

Answer Programmer::Model(const Request&) {
  return {true, Format("h%x", options_.model)};
}

// The modules of a folder, by the "version.txt" that each holds.
Answer Programmer::Versions(const Request& request) {
  const bool system = request["-v"] == "sys";
  if (!system && request["-v"] != "drivers") return kRefused;
  std::string lines;
  for (const auto& entry : fs::directory_iterator(options_.card / (system ? "sys" : "drivers"))) {
    std::ifstream file(entry.path(), std::ios::binary);
    std::string line;
    auto version = std::string::npos;
    // Stops at the first line with "Version="; an entry that has none is left out of the list.
    while (version == std::string::npos && std::getline(file, line))
      version = line.find("Version=");
    if (version == std::string::npos) continue;
    const std::string date = LocalTime(entry.last_write_time()).substr(0, 10);
    lines += Format("\"%s\",\"%s\",\"%s\",\"%s\"\n", PathToUtf8(entry.path().stem()), kNotice,
                    line.substr(version + 9, 11), date);
  }
  // An empty "sys" folder still reports one module, whereas "drivers" may give an empty list.
  if (system && lines.empty())
    lines = Format("\"qzcore01\",\"%s\",\"01.00.00.00\",\"2024/01/01\"\n", kNotice);
  return {true, lines};
}

Answer Programmer::GetAssociation(const Request& request) {
  const std::uint32_t slot = request.Number("-s");
  // The limit also catches a slot that isn't a number, which arrives as FFFFFFFF.
  return slot < kSlots ? Answer{true, '"' + associations_[slot] + '"'} : kRefused;
}

Answer Programmer::SetAssociation(const Request& request) {
  const std::uint32_t slot = request.Number("-s");
  // Equal answers mean that both or neither are there; exactly one of them has to be.
  if (slot >= kSlots || request.Has("-f") == request.Has("--pars")) return kRefused;
  associations_[slot] = request[request.Has("-f") ? "-f" : "--pars"];
  return {};
}

Answer Programmer::GetSetting(const Request& request) {
  return {true, settings_[request["-p"]]};
}

Answer Programmer::SetSetting(const Request& request) {
  // The value is stored unchecked. The table lets just "ip", "gw", "nm" and "clip" come here, so
  // the serial number and "br" can't be changed.
  settings_[request["-p"]] = request["-v"];
  return {};
}

Answer Programmer::GetProtection(const Request&) {
  return {true, password_ ? "level 02" : "level 00"};
}

// Protection is on exactly while there is a password. Switching it on needs no login the first
// time; after that, any change needs the present password and the admin user.
Answer Programmer::SetProtection(const Request& request) {
  const std::string password = request["--password"];
  const bool enable = request["--enable"] == "yes";
  if (password.empty() || (!enable && request["--enable"] != "no")) return kRefused;
  // As the given password has to equal the present one, a new password takes two steps: switch
  // off, then on again.
  if (password_ && (password != *password_ || !admin_)) return kRefused;
  password_ = enable ? std::optional(password) : std::nullopt;
  // Either way the login ends, so after enabling the user is "operator" until SetUser.
  admin_ = false;
  return {};
}

Answer Programmer::GetUser(const Request&) {
  return {true, !password_ ? "none" : admin_ ? "admin" : "operator"};
}

Answer Programmer::SetUser(const Request& request) {
  const bool admin = request["--name"] == "admin";
  if (!admin && request["--name"] != "operator") return kRefused;
  // Changing to "operator" needs the password as well, and without protection there are no users
  // to choose from.
  if (!password_ || request["--password"] != *password_) return kRefused;
  admin_ = admin;
  return {};
}

Answer Programmer::Reset(const Request&) {
  // Changes nothing itself; it passes the reset on to the caller with the answer.
  return {true, {}, Answer::Next::Reset, {}};
}

Answer Programmer::ListFolder(const Request& request) {
  const auto folder = Existing(request["-d"]);
  if (!folder || !fs::is_directory(*folder)) return kRefused;
  std::string lines;
  // Gives lines such as "2024/01/01 12:00:00 [FILE] 4 a.bin"; a folder has "[DIR]" and no size.
  const auto add = [&](const fs::path& path, const std::string& name) {
    const bool isFolder = fs::is_directory(path);
    const std::string size = isFolder ? "" : std::to_string(fs::file_size(path)) + " ";
    lines += Format("%s [%s] %s%s\n", LocalTime(fs::last_write_time(path)),
                    std::string(isFolder ? "DIR" : "FILE"), size, name);
  };
  // Below the root there is a line for the way up. It carries the time of the listed folder
  // itself, not of its parent.
  if (!Tokens(request["-d"], "\\/").empty()) add(*folder, "..");
  for (const auto& entry : fs::directory_iterator(*folder))
    add(entry.path(), ToNarrow(PathToUtf8(entry.path().filename())));
  return {true, lines};
}

Answer Programmer::MakeFolder(const Request& request) {
  const auto folder = Creatable(request["-d"]);
  std::error_code error;
  // create_directory also returns false for a folder that is already there, so making it twice is
  // refused.
  return folder && fs::create_directory(*folder, error) ? Answer{} : kRefused;
}

Answer Programmer::Remove(const Request& request) {
  const bool folder = request.Has("-d");
  const auto path = Existing(request[folder ? "-d" : "-f"]);
  // "rmdir" takes folders alone and "del" files alone, and the root of the card can't be removed.
  if (!path || *path == options_.card || fs::is_directory(*path) != folder) return kRefused;
  std::error_code error;
  // A folder that still holds something isn't removed, which gives a refusal and no exception.
  return fs::remove(*path, error) ? Answer{} : kRefused;
}

// Of the whole file, or as the head of the file tells it.
Answer Programmer::FileChecksum(const Request& request) {
  const auto path = Existing(request["-f"]);
  std::ifstream file;
  // The comma opens the file within the condition, after the path has been checked, and then tests
  // whether that worked.
  if (!path || fs::is_directory(*path) || (file.open(*path, std::ios::binary), !file)) {
    return kRefused;
  }
  ContainerHead head;
  if (request["-p"] == "calc") {
    Md5 md5;
    // Goes through the file in blocks of 1 MiB, so its size doesn't matter for memory. The CRC of
    // one block is the start value for the next.
    for (std::string block; !(block = ReadBlock(file, 1 << 20)).empty();) {
      md5.Update(AsBytes(block));
      head.crc32 = Crc32(AsBytes(block), head.crc32);
    }
    head.md5 = md5.Finish();
  } else {
    // A file without a readable head isn't refused: the values of an empty ContainerHead are
    // reported.
    head = ContainerHead::Parse(AsBytes(ReadBlock(file, ContainerHead::kSize))).value_or(head);
  }
  if (EqualsIgnoreCase(request["-r"], "md5")) return {true, "h" + ToLower(HexText(head.md5))};
  if (EqualsIgnoreCase(request["-r"], "crc32")) return {true, Format("h%08x", head.crc32)};
  return kRefused;
}

Answer Programmer::Transfer(const Request& request) {
  const bool receive = request["-o"] == "send";  // seen from the other side
  // A file to be received may be new, one to be sent has to exist. The path found here goes to the
  // caller, who does the transfer.
  const auto path = receive ? Creatable(request["-f"]) : Existing(request["-f"]);
  if (!path || fs::is_directory(*path)) return kRefused;
  return {true, {}, receive ? Answer::Next::ReceiveFile : Answer::Next::SendFile, *path};
}

Answer Programmer::Dump(const Request& request) {
  const auto path = Existing(request["-f"]);
  const std::uint32_t start = request.Number("-a");
  // A start right at the end of the file is allowed and gives no rows.
  if (!path || fs::is_directory(*path) || start > fs::file_size(*path)) return kRefused;
  std::ifstream file(*path, std::ios::binary);
  file.seekg(start);
  const std::string data = ReadBlock(file, std::min(request.Number("-l"), kDumpLimit));
  std::string rows;
  // Rows of 16 bytes: 20 bytes from h10 give the rows 00000010 with 16 and 00000020 with 4. The
  // short last row isn't padded, so its text column moves to the left.
  for (std::size_t i = 0; i < data.size(); i += 16) {
    std::string text;
    rows += Format("%08X ", start + static_cast<std::uint32_t>(i));
    for (const char c : data.substr(i, 16)) {
      // Through unsigned char, as a negative char would print with leading FFs.
      rows += Format("%02X ", static_cast<unsigned char>(c));
      text += c >= ' ' && c <= '~' ? c : '.';
    }
    rows += " " + text + " \n";
  }
  return {true, rows};
}

Answer Programmer::Cipher(const Request& request) {
  const auto input = Existing(request["--if"]);
  const auto output = Creatable(request["--of"]);
  if (!input || !output) return kRefused;
  // Both functions take the same arguments, so the operation just selects one.
  const auto run = request["-o"] == "enc" ? EncipherFile : DecipherFile;
  return run(*input, *output, DeriveCipherKey(options_.cipherPassword)).ok ? Answer{} : kRefused;
}

Answer Programmer::ReadVolatile(const Request& request) {
  // Sites count from 1 in commands and from 0 in the array. Site 0 wraps round to FFFFFFFF and
  // fails the check below.
  const std::uint32_t site = request.Number("-s") - 1;
  const std::uint32_t start = request.Number("-a"), length = request.Number("-l");
  // The site is checked before it serves as an index. Comparing with size minus length avoids
  // start + length, which could wrap round for a large start and pass.
  if (site >= kSites || length > kReadLimit || start > volatile_[site].size() - length)
    return kRefused;
  std::string data;
  for (const std::uint8_t byte : Bytes(volatile_[site]).subspan(start, length))
    data += Format(data.empty() ? "h%02X" : " h%02X", byte);
  return {true, "data [" + data + "]"};
}

Answer Programmer::WriteVolatile(const Request& request) {
  const std::uint32_t site = request.Number("-s") - 1;
  const std::uint32_t start = request.Number("-a"), length = request.Number("-l");
  const BytePattern data = ParseBytePattern(request["-d"], kWriteLimit + 1);
  // The same order of checks as for reading. In addition the data has to parse and have exactly as
  // many bytes as "-l" says, so a refused command leaves the memory unchanged.
  if (site >= kSites || length > kWriteLimit || start > volatile_[site].size() - length ||
      data.error != PatternError::None || data.bytes.size() != length)
    return kRefused;
  std::ranges::copy(data.bytes, volatile_[site].begin() + start);
  return {};
}

Answer Programmer::RunProject(const Request& request) {
  // Cleared first, so that RunErrors tells about this run alone.
  errors_ = {};
  // A bit mask: bit 0 is site 1, and FF is eight sites.
  const std::uint32_t sites = request.Number("-s");
  const auto path = Existing(request["-f"]);
  if (!path || fs::is_directory(*path)) errors_[0] = "h40000001 0 \"Project not found\"\n";
  // Assigned, not appended: with a missing project as well, the mask error is the one that
  // remains.
  if (sites == 0 || sites > 0xFF) errors_[0] = "h40000002 0 \"Wrong site mask\"\n";
  for (const Fault& fault : request.faults.All("error")) {
    const auto site = static_cast<std::uint32_t>(fault.Number());
    // Site 3 looks at bit 2: with the mask h05, 5 >> 2 & 1 is 1, so it gets the error, while site
    // 2 doesn't. Site 0 is in no mask and gets it in any case.
    if (site < errors_.size() && (site == 0 || (sites >> (site - 1) & 1) != 0))
      errors_[site] += fault.text + "\n";
  }
  // An error of the project as a whole goes before those of single sites and has its own code.
  if (!errors_[0].empty()) return {false, "h00000001"};
  const bool passed = std::ranges::all_of(errors_, &std::string::empty);
  return passed ? Answer{} : Answer{false, "h20000000"};  // there are errors of single sites
}

Answer Programmer::ReadRegister(const Request& request) {
  // With "-a" the register is named by its address and the value comes back in hexadecimal, with
  // "-r" in decimal. When both are given, "-a" counts.
  const std::string name = request[request.Has("-a") ? "-a" : "-r"];
  // The faults go along because a "read" fault sets what a register returns.
  const auto value = board_.Read(name, request.faults);
  if (!value) return kRefused;
  return {true, Format(request.Has("-a") ? "h%x" : "%u", *value)};
}

Answer Programmer::WriteRegister(const Request& request) {
  const auto value = ParseNumberText(request["-v"]);
  const std::string name = request[request.Has("-a") ? "-a" : "-r"];
  // The number is checked first, so the board isn't asked to write a value that didn't parse.
  return value && board_.Write(name, *value) ? Answer{} : kRefused;
}

}  // namespace qz
