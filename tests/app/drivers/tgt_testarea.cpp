// Describes its memory areas; has commands that the device lacks and one that it writes itself.
#include <algorithm>

#include "common/format.h"
#include "common/text.h"
#include "test_driver.h"

const std::string driverName = "tgt_testarea";

// The order counts: tests look commands up by position, and HIDDEN has to stay at index 4. Tags
// beginning with 0 belong to the commands that bring their own lines; the others begin with 1 and
// have none.
std::vector<TestCommand> commands = {
    {"PPS_ON", "1;pps;on;flash;", true, "Enable Power Supply output", {}},
    {"CONNECT", "1;connect;-;flash;", true, "Check Communication with device", {}},
    {"ERASE_ALL", "1;erase;ALL;flash;", false, "Erase everything", {}},
    {"ERASE_FLASH", "1;erase;-;flash;", true, "Erase FLASH\nmemory", {}},
    {"HIDDEN", "", true, "Not on this device", {}},
    {"BLANKCHECK_FLASH", "1;blankcheck;-;flash;", true, "Blank Check FLASH memory", {}},
    {"PROGRAM_FLASH", "1;program;-;flash;", true, "Program FLASH memory", {}},
    {"VERIFY_FLASH", "1;verify;read;flash;", true, "Verify FLASH memory", {}},
    {"PROGRAM_EE", "1;program;-;ee;", false, "Program EEPROM", {}},
    {"READ_EE", "1;read;-;ee;", false, "Read EEPROM", {}},
    {"READ_EE_CHKS", "1;read;chks;ee;", false, "Read EEPROM checksum", {}},
    {"LOCK", "0;lock;-;-;", false, "Lock", {"// Lock the device", "#prog -o cmd -c lock"}},
    {"READ_FLASH_CHKS", "1;read;chks;flash;", false, "Read FLASH checksum", {}},
    {"CALIBRATE", "1;calibrate;-;-;", false, "Calibrate", {}},
    {"PROTECT",
     "0;protect;-;flash;",
     false,
     "Protect FLASH memory",
     {"#prog -o cmd -c program -m lock_word -s h3fffc -t h3fffc -l h0004"}},
    {"READ_EE_HASH",
     "0;read;sha256;ee;",
     false,
     "Read EEPROM hash",
     {"#prog -o cmd -c read -v sha256 -m ee -s h0000 -t h1000 -l h0800"}},
    {"READ_ID",
     "0;read;-;ee;",
     false,
     "Read identifier",
     {"#data -o set -c out -t file -f \\images\\id.bin",
      "#prog -o cmd -c read -m id -s h0000 -t h0000 -l h0004",
      "#prog -o cmd -c read -m flash -s h0004 -t h0000 -l h0004"}},
    {"RUN", "1;run;-;flash;", false, "Run the user code", {}},
};

// vddio must stay first, because its value also serves as the switch that selects special answers
// below.
std::vector<TestValue> values = {
    {"Target I/O", "vddio", "I/O voltage", "3300", {}},
    {"Communication", "protocol", "Protocol", "jtag", {"jtag", "swd"}},
};

// Answers a question about the device or about a command, named in any letter case. Unknown
// questions and commands get an empty answer with a result of 1; the only failure is the sector
// question in mode "2".
extern "C" int QZ_DRV_PROG_CMD_GetDeviceInfo(const char16_t* query, const char16_t* argument,
                                             char16_t* out) {
  const std::string question = qz::ToUtf8(query);
  const std::string name = qz::ToLower(qz::ToUtf8(argument));
  std::string answer;
  const auto command = std::ranges::find_if(
      commands, [&](const TestCommand& c) { return qz::EqualsIgnoreCase(c.name, name); });
  // Tests set vddio to a small number to choose an odd behaviour; at the usual 3300 none of the
  // modes applies.
  const std::string& mode = values[0].value;
  if (mode == "2" && question == "GET_MEM_AREA_SECTOR_RANGE") return Fail("Unknown memory mode");
  if (question == "GET_MEM_AREA_NAME") {
    answer = "flash;ee";
  } else if (question == "GET_MEM_AREA_SECTOR_RANGE") {
    // A run is four numbers, beginning with count, start and sector size: h4 h8000 h400 covers
    // 0x8000 to 0x8FFF. One answer ends in a blank and the other in a semicolon, so the reader has
    // to cope with both.
    answer = name == "flash" ? "h4 h8000 h400 h00 h2 h9000 h1000 h00 " : "h1 h1000 h800 h00;";
    // An added run has 19 characters; the 20 in the condition leaves room for the closing zero
    // too.
    if (mode == "4") {  // as long as an answer can be
      while (answer.size() + 20 < kDriverAnswerSize) answer += "h1 h9000 h1000 h00 ";
    }
  } else if (question == "GET_MEM_AREA_SOURCE_ADDRESS") {
    // Empty answers for flash, here and in the next two questions, make the host use its defaults.
    answer = name == "ee" ? "h100000" : "";
  } else if (question == "GET_MEM_AREA_BITSIZE") {
    answer = name == "ee" ? "16" : "";
  } else if (question == "GET_MEM_AREA_CHECKSUM") {
    answer = name == "ee" ? "1 2 h00" : "";
  } else if (question == "GET_TAG_PROGCMD" && command != commands.end()) {
    answer = command->tag;
  } else if (question == "EXE_TAG_PROGCMD" && mode == "5") {  // as for an unknown memory
    answer = "// Nothing to do\n";
  } else if (question == "EXE_TAG_PROGCMD" && command != commands.end()) {
    for (const std::string& line : command->lines) answer += line + "\n";
    if (command->name == "READ_EE_HASH") {  // each goes behind the one before
      // Replaces the first h0000, which is the one behind -s. Successive hashes of 32 bytes go to
      // h0000, h0020, h0040 and so on, until the project settings are asked for again. The
      // command's line must contain h0000, or replace would throw.
      answer.replace(answer.find("h0000"), 5, qz::Format("h%04x", 32 * results++));
    }
    // As a driver whose answer was too long for its buffer.
    if (mode == "1") answer.resize(answer.size() / 2);
  }
  // Device answers have a larger limit of their own, so Put with its kDriverTextSize doesn't fit
  // here.
  qz::CopyToBuffer(answer, out, kDriverAnswerSize);
  return 1;
}
