// Programming commands: the rows of a driver's command table and the project lines of each row.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drivers/framework/device.h"
#include "drivers/framework/ranges.h"

namespace qz::driver {

// Takes one project line; false stops the sequence.
using LineSink = std::function<bool(const std::string&)>;

struct CommandContext {
  const Device& device;
  const LineSink& emit;
  bool& powerIsOn;  // set by PowerOn: the project's end then switches the supply off
};

// One part of a command's project lines. A plain text is a line as it stands.
class CommandLines {
 public:
  using Function = std::function<bool(const CommandContext&)>;
  CommandLines(const char* line);
  CommandLines(Function function) : emit(std::move(function)) {}
  Function emit;
};
using Lines = std::vector<CommandLines>;

// "#prog -o cmd -c " and the rest.
CommandLines Command(std::string rest);
// "#prog -o cmd -c pps -v on"
CommandLines PowerOn();
// A text with the name of a memory slot in place of "%s".
CommandLines SlotText(std::string format, SlotId slot);
// Lines that only some devices or settings need.
CommandLines When(Condition condition, Lines lines);

enum Source { NoSource, WithSource, ZeroSource };  // ZeroSource: "-s h0000" whatever the range
// One line for each range: "#prog -o cmd -c <keyword> -m <memory> [-s h0000] -t h0000 -l h0100".
// The numbers have at least so many digits.
CommandLines Ranges(std::string keyword, Text memory, RangeList ranges, Source source = WithSource,
                    int digits = 4);
// The same for the blocks of a slot, with the slot's name as memory.
CommandLines SlotRanges(std::string keyword, SlotId slot, Source source = WithSource);

// Lines that most drivers share.
Lines PowerOnLines();      // row PPS_ON
Lines ConnectLines();      // row CONNECT
Lines ConnectTestLines();  // row CONNECT_TEST
Lines EraseAllLines(const char* comment = "// Unprotect and Erase flash memory");  // row ERASE_ALL
inline constexpr char kVolatileOut[] = "#data -o set -c out -t volatile";

// A memory command of the drivers with structured memories: comments with the slot's name, then
// one line for each block.
struct MemoryStep {
  std::vector<std::string> comments;
  std::string keyword;
  Source source = WithSource;
};
extern const MemoryStep kErase, kBlankCheck, kProgram, kVerify, kRead;
Lines On(const MemoryStep& step, SlotId slot);

enum Operation : unsigned {
  kConnectGroup = 1,
  kEraseGroup = 2,
  kBlankCheckGroup = 4,
  kProgramGroup = 8,
  kVerifyGroup = 16,
  kReadGroup = 32,
  kEveryGroup = 0xFFFF,
};

struct CommandRow {
  std::string name;
  // 1: the host may write the command's lines itself, from keyword, option and memory; 0: it asks
  // for `lines`. Of no use in drivers without QZ_DRV_PROG_CMD_GetDeviceInfo, like the next two.
  Value flag = 1;
  std::string keyword, option;  // "-": none; never empty where the host reads them
  unsigned operations = 0;      // of Operation
  std::string memory;
  bool checked = false;  // at first; a CommandTable has marks of its own
  Text caption;
  Lines lines = {};
  Condition when = {};
};

// Which rows the loaded device has. Without tables: every row whose `when` holds, in order.
struct CommandTable {
  Condition when = {};
  // Row names in order; a "*" marks a row that is checked at first: "PPS_ON CONNECT* RUN". Of rows
  // with the same name the first whose `when` holds is meant.
  std::string rows;
};

}  // namespace qz::driver
