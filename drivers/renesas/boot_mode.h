// What the drivers for Renesas' boot mode have in common: the keys that describe a device's memory
// areas, erase blocks and abilities, the commands that work on these areas, and their setting
// lines.
#pragma once

#include <algorithm>
#include <string>
#include <vector>

#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver_definition.h"

namespace qz::driver {

struct BootMode {
  // Names of the kinds of memory areas ("UA0"). The programmer knows a kind by its position.
  std::vector<std::string> kinds;
  std::uint32_t areas = 5, eraseBlocks = 24;  // that there is room for
  bool blockRuns = false;                     // erase blocks are given as runs of equal ones
};

// In the order in which the programmer gets them.
inline const std::vector<std::string> kBootAbilities = {"BlankCheck Supported",
                                                        "Checksum Supported",
                                                        "Block Erase Supported",
                                                        "Erase All Blocks Supported",
                                                        "All BlankCheck Command Supported",
                                                        "Protect Supported",
                                                        "Unprotect Supported",
                                                        "HiSpeed Supported",
                                                        "CRC Supported",
                                                        "End Command Supported"};

inline std::vector<Keys> BootAreaKeys(const BootMode& mode) {
  const Value count = "Memory Area Count";
  return {{'S', {"DeviceCode", "Manufacturer", "FamilyName"}},
          {'W', {"VddMin", "VddMax", "VddDef"}},
          {'B', {"Memory Area Count"}},
          {.type = 'S', .names = {"ma%d_Block Name"}, .count = count, .room = mode.areas},
          {.type = 'X',
           .names = {"ma%d_Start (Hex)", "ma%d_Size (Hex)"},
           .count = count,
           .room = mode.areas}};
}

inline std::vector<Keys> BootKeys(const BootMode& mode) {
  const Value count = "Erase Block Count";
  std::vector<Keys> keys =
      Join(BootAreaKeys(mode), {{'F', kBootAbilities},
                                {'B', {"Erase Block Count"}},
                                {.type = 'X',
                                 .names = {"eb%d_Start (Hex)", "eb%d_Size (Hex)"},
                                 .count = count,
                                 .room = mode.eraseBlocks}});
  if (mode.blockRuns) {
    // Decimal, whatever the name says.
    keys.push_back(
        {.type = 'L', .names = {"eb%d_Num (Hex)"}, .count = count, .room = mode.eraseBlocks});
  }
  return keys;
}

struct BootArea {
  std::string kind;
  std::uint32_t start = 0, end = 0;
};

inline std::vector<BootArea> BootAreas(const Device& device) {
  std::vector<BootArea> areas(device["Memory Area Count"]);
  for (std::size_t i = 0; i < areas.size(); ++i) {
    const std::string area = Format("ma%u_", i);
    const std::uint32_t start = device[area + "Start (Hex)"];
    areas[i] = {device.Text(area + "Block Name"), start, start + device[area + "Size (Hex)"] - 1};
  }
  return areas;
}

inline Condition HasBootArea(const char* kind) {
  return [=](const Device& device) {
    return std::ranges::any_of(BootAreas(device),
                               [&](const BootArea& area) { return area.kind == kind; });
  };
}

// For DriverDefinition::accept: the driver knows all kinds of the device's areas.
inline std::function<bool(Device&)> AcceptBootAreas(const BootMode& mode) {
  return [kinds = mode.kinds](const Device& device) {
    return std::ranges::all_of(BootAreas(device), [&](const BootArea& area) {
      return std::ranges::find(kinds, area.kind) != kinds.end();
    });
  };
}

// The areas of a kind. Their data lies in the image at their own addresses plus `offset`.
inline RangeList BootRanges(const char* kind, Value offset = 0) {
  return [=](const Device& device) {
    std::vector<SectorRange> ranges;
    for (const BootArea& area : BootAreas(device)) {
      if (area.kind != kind || area.end + 1 == area.start) continue;
      ranges.push_back({area.start + offset(device), area.start, area.end});
    }
    return ranges;
  };
}

// The same ranges, with data that is read put at the start of its file when the condition holds.
inline RangeList FromStartWhen(Condition condition, RangeList ranges) {
  return [=](const Device& device) {
    std::vector<SectorRange> changed = ranges(device);
    if (Holds(condition, device)) {
      for (SectorRange& range : changed) range.source = 0;
    }
    return changed;
  };
}

// A line of the image file requirements text with first and last address of the given range; none
// when there are fewer.
inline RequirementsLine RangeLine(const char* format, RangeList ranges, std::size_t index = 0) {
  return {format,
          {[=](const Device& device) { return ranges(device)[index].start; },
           [=](const Device& device) { return ranges(device)[index].end; }},
          [=](const Device& device) { return index < ranges(device).size(); }};
}

inline bool HasChecksum(const Device& device) {
  return device["Checksum Supported"] != 0;
}
inline bool HasChecksumOrCrc(const Device& device) {
  return HasChecksum(device) || device["CRC Supported"] != 0;
}

struct BootMemory {
  const char* suffix;  // of the command names: "UA"
  const char* word;    // in the project's lines: "flash"
  std::string title;   // in comments and captions: "User Flash"
  RangeList areas;
  RangeList readAreas = {};          // not given: the same
  std::string captionTitle = {};     // likewise
  Condition erasable = {};           // for the driver's own lines; the host asks nobody
  Text checksumMethod = "checksum";  // in a caption
};

// ERASE_UA, BLANKCHECK_UA, PROGRAM_UA, VERIFY_UA_READ, VERIFY_UA_CRC and READ_UA. A device's
// command table names those that it has; the last but one verifies by the method that the device
// knows. Where a device has no such area, the comments are all that is left of a command.
inline std::vector<CommandRow> BootRows(const BootMemory& memory) {
  const std::string suffix = memory.suffix, title = memory.title + " memory";
  const std::string caption =
      (memory.captionTitle.empty() ? memory.title : memory.captionTitle) + " memory";
  const std::string blank = suffix == "UA" ? "Blank Check " : "Blank ";
  CommandMemory areas{memory.word, memory.areas};
  areas.when = [ranges = memory.areas](const Device& device) { return !ranges(device).empty(); };
  CommandMemory readAreas = areas;
  if (memory.readAreas) readAreas.ranges = memory.readAreas;
  const MemoryStep byChecksum = {{"// Verifies memory (Checksum method)"}, "verify -v chks"},
                   byCrc = {{"// Verifies memory (CRC method)"}, "verify -v crc"};
  const Text checksum = [=](const Device& device) {
    return "Verify " + caption + " (" + memory.checksumMethod(device) + " method)";
  };
  std::vector<CommandRow> rows = {
      Row("ERASE_" + suffix, {{"// Erases " + title}, "erase", NoSource}, areas,
          "Erase " + caption),
      Row("BLANKCHECK_" + suffix, {{"// Blank Check " + title}, "blankcheck", NoSource}, areas,
          blank + caption),
      Row("PROGRAM_" + suffix, {{"// Programs " + title}, "program"}, areas, "Program " + caption),
      Row("VERIFY_" + suffix + "_READ",
          {{"// Verifies " + title + " (readout method)"}, "verify -v read"}, areas,
          "Verify " + caption + " (readout method)"),
      Row("VERIFY_" + suffix + "_CRC", byChecksum, areas, checksum, false, HasChecksumOrCrc),
      Row("READ_" + suffix, {{"// Reads back " + title}, "read"}, readAreas, "Read " + caption)};
  Lines& erase = Find(rows, "ERASE_" + suffix).lines;
  erase = {When(memory.erasable, erase)};
  Lines& verify = Find(rows, "VERIFY_" + suffix + "_CRC").lines;
  verify = {When(HasChecksum, verify), When(Not(HasChecksum), On(byCrc, areas))};
  return rows;
}

inline CommandRow BootEraseAllRow(const char* memory, Text caption, const char* comment) {
  CommandRow row = EraseAllRow(memory, std::move(caption), true, comment);
  row.operations = kEveryGroup;
  return row;
}

inline CommandRow ReadInfoRow(const char* memory) {
  return {"READ_INFO",
          0,
          "read",
          "-",
          kReadGroup,
          memory,
          false,
          "Read Device Information (for debug only)",
          Join(ReadIntoFile("dump_info.bin"),
               {"// Reads back Device information", "// Use only for debug at single site",
                Command("read -m info -s h0000 -t h0000 -l h0001")})};
}

// The line "map": number of areas, then kind, first and last address of each that there is room
// for.
inline SettingBlock BootMapSetting(const BootMode& mode) {
  return {"map", {[mode](const Device& device, SettingValues& out) {
            std::vector<BootArea> areas = BootAreas(device);
            out.Bytes(static_cast<std::uint32_t>(areas.size()), 1);
            areas.resize(mode.areas);
            for (const BootArea& area : areas) {
              const auto kind = std::ranges::find(mode.kinds, area.kind) - mode.kinds.begin();
              out.Bytes(area.kind.empty() ? 0 : static_cast<std::uint32_t>(kind), 1);
              out.Bytes(area.start, 4);
              out.Bytes(area.end, 4);
            }
          }}};
}

// The lines "map" and "erbt", and "erb0", "erb1" ... for the erase blocks.
inline std::vector<SettingBlock> BootSettings(const BootMode& mode) {
  std::vector<SettingBlock> blocks{BootMapSetting(mode),
                                   {"erbt", {Bytes(1, {"Erase Block Count"})}}};
  for (std::uint32_t i = 0; i < mode.eraseBlocks; ++i) {
    const std::string block = Format("eb%u_", i);
    const std::string start = block + "Start (Hex)", size = block + "Size (Hex)";
    const Value end = [=](const Device& device) { return device[start] + device[size] - 1; };
    blocks.push_back(
        {Format("erb%u", i),
         {mode.blockRuns ? Bytes(4, {start, block + "Num (Hex)", size}) : Bytes(4, {start, end})},
         [i](const Device& device) { return i < device["Erase Block Count"]; }});
  }
  return blocks;
}

inline SettingItem BootAbilities() {
  return Bytes(1, {kBootAbilities.begin(), kBootAbilities.end()});
}

// The protocols of devices that have a choice.
inline const std::vector<std::string> kBootProtocols = {"Protocol1_Name", "Protocol2_Name",
                                                        "Protocol3_Name"};
// Their connector lines: "Protocol1_" keys for a UART, "Protocol2_" keys for anything else.
inline SignalRule SignalsByUart() {
  return {.keyPrefix =
              [](const Device& device) {
                return FindIgnoreCase(device.Conf("protocol"), "UART") != std::string::npos
                           ? "Protocol1_"
                           : "Protocol2_";
              },
          .startsEmpty = true};
}

// "aux_pins": the levels of three connector lines, at first those of the key "AuxPins" ("100").
inline Control AuxPins() {
  const Text initial = [](const Device& device) {
    std::string pins = device.Text("AuxPins").substr(0, 3);
    pins.resize(3, '0');
    for (char& pin : pins) pin = pin == '1' ? '1' : '0';
    return "b" + pins;
  };
  return {kCommunication, "aux_pins", "Pins status [SxL07,SxL05,SxL03]",
          OneOfOrFirst({"b000", "b001", "b010", "b011", "b100", "b101", "b110", "b111"}), initial};
}

// "idcode_src" and "idcode_value" of the drivers whose devices have an ID code of seven bytes.
// `place` ends the notes: where the device keeps the code.
inline std::vector<Control> SevenByteIdCode(Text place) {
  const Text notes = [place](const Device& device) {
    return "This MCU function prevents the Flash memory from being read out by anyone other than "
           "the user.\nThe ID code written to the flash memory of the MCU must match the ID code "
           "set in this dialog box.\n" +
           place(device);
  };
  return {{kCommunication, "idcode_src", "ID code verification from", OneOf({"FILE", "COSTANT"}),
           "FILE", notes},
          {kCommunication, "idcode_value", "ID code value",
           Bracketed("Wrong ID Code string: the right syntax is [ID1 ID2 ID3 ID4 ID5 ID6 ID7]", 17,
                     AllowInnerBrackets),
           "[hFF hFF hFF hFF hFF hFF hFF]"}};
}

}  // namespace qz::driver
