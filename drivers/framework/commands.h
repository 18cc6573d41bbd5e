// Programming commands: the rows of a driver's command table and the project lines of each row.
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "drivers/framework/device.h"
#include "drivers/framework/ranges.h"

namespace qz::driver {

// Takes one project line; false stops the sequence.
using LineSink = std::function<bool(const std::string&)>;

// What a project's commands did so far.
struct ProjectState {
  bool powerIsOn = false;  // by PowerOn: the project's end then switches the supply off
  // Set by SwitchOutput. Not known at first: the last run may have left it anywhere.
  std::optional<bool> volatileOutput = {};
  std::uint32_t resultOffset = 0;  // for drivers that put results behind each other
};

struct CommandContext {
  const Device& device;
  const LineSink& emit;
  ProjectState& state;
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
// Lines that only some devices or settings need.
CommandLines When(Condition condition, Lines lines);

// Whether a line says where the data lies in the image ("-s h0000").
struct Source {
  enum Kind { None, OfRange, Fixed } kind = OfRange;
  std::uint32_t address = 0;  // Fixed: the same for every range
};
inline constexpr Source NoSource{Source::None}, WithSource{Source::OfRange},
    ZeroSource{Source::Fixed};
// One line for each range: "#prog -o cmd -c <keyword> -m <memory> [-s h0000] -t h0000 -l h0100".
// The numbers have at least so many digits.
CommandLines Ranges(std::string keyword, Text memory, RangeList ranges, Source source = WithSource,
                    int digits = 4);

// Lines that most drivers share.
Lines PowerOnLines();      // row PPS_ON
Lines ConnectLines();      // row CONNECT
Lines ConnectTestLines();  // row CONNECT_TEST
Lines EraseAllLines(const char* comment = "// Unprotect and Erase flash memory");  // row ERASE_ALL
// What many drivers write before a read whose result isn't memory content, like a checksum.
inline constexpr char kVolatileComment[] =
    "// Set volatile memory as destination of the programming data";
inline constexpr char kVolatileOut[] = "#data -o set -c out -t volatile";
// For a read whose lines the host doesn't write: without a file of its own, its data would go where
// the last read's went, over that read's data.
Lines ReadIntoFile(const std::string& file);
// Where the programmer puts what it reads from now on, when that changes: in its volatile memory or
// in the dump file that several reads share, each at a place of its own.
CommandLines SwitchOutput(bool toVolatile);

// A memory that commands work on: {"flash", kFlash} or {"flash", OneRange(0, "flash_size")}.
struct CommandMemory {
  CommandMemory(const char* memory, SlotId slot);
  template <std::invocable<const Device&> Function>
  CommandMemory(const char* memory, Function function)
      : word(memory), name(memory), ranges(std::move(function)) {}

  std::string word;  // what the host knows it by
  Text name;         // in the project's lines; a slot has its own
  RangeList ranges;
  // Whether the device has it. Stored projects name its commands, so they stay listed without it,
  // but unticked; what is left of them is up to their own lines.
  Condition when = {};
};

// What a command does to a memory: comments, with the memory's name in place of "%s", then a line
// for each range.
struct MemoryStep {
  std::vector<std::string> comments;  // none: Row writes its caption
  std::string keyword;                // "verify -v read"
  Source source = WithSource;
  std::string option = {};  // as the host reads it; not given: what follows "-v" in the keyword
  int digits = 4;
};
// The usual steps of the drivers with structured memories.
extern const MemoryStep kErase, kBlankCheck, kProgram, kVerify, kRead;
extern const MemoryStep kVerifyChecksum, kReadCrc;
// Those of many drivers for single memories, whose comments don't name the memory.
extern const MemoryStep kPlainBlankCheck, kPlainProgram, kPlainVerify, kPlainRead;
Lines On(const MemoryStep& step, const CommandMemory& memory);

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
  // 1: the host writes the command's lines itself, from keyword, option and memory, and `lines` are
  // only for hosts that don't; 0: it asks for `lines`. Of no use in drivers without
  // QZ_DRV_PROG_CMD_GetDeviceInfo, like the next two.
  Value hostWrites = 0;
  std::string keyword, option;  // "-": none; never empty where the host reads them
  unsigned operations = 0;      // of Operation
  std::string memory;
  Value checked = 0;  // at first; a CommandTable has marks of its own
  Text caption;
  Lines lines = {};
  Condition when = {};
};

// The usual rows. Keyword, option, operation and memory of a row follow from its step.
CommandRow Row(std::string name, const MemoryStep& step, const CommandMemory& memory, Text caption,
               bool checked = false, Condition when = {});
CommandRow PowerOnRow(const char* memory, bool checked = false);
CommandRow ConnectRow(const char* memory, unsigned operations = kEveryGroup);  // checked
CommandRow ConnectTestRow(const char* memory, unsigned operations = kEveryGroup,
                          Text caption = "Test Communication with device (only for debug)");
CommandRow EraseAllRow(const char* memory, Text caption = "Unprotect and Erase FLASH memory",
                       bool checked = true,
                       const char* comment = "// Unprotect and Erase flash memory");
// A read of a driver whose host doesn't write the lines: into the shared dump file.
CommandRow DumpRow(std::string name, const MemoryStep& step, const CommandMemory& memory,
                   Text caption, Condition when = {});
CommandRow RunRow(const char* memory, Lines lines = {"// Run the user code", Command("run")});

// Which rows the loaded device has. Without tables: every row whose `when` holds, in order.
struct CommandTable {
  Condition when = {};
  // Row names in order; a "*" marks a row that is checked at first: "PPS_ON CONNECT* RUN". Of rows
  // with the same name the first whose `when` holds is meant.
  std::string rows;
};

}  // namespace qz::driver
