// The memories of the loaded device and the range that each programming step covers in them.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace qz {

// Equal sectors, one after the other. Addresses and sizes count the area's own words.
struct SectorRun {
  std::uint32_t count = 0;
  std::uint32_t start = 0;
  std::uint32_t size = 0;  // of one sector

  std::uint32_t Length() const { return size * count; }
  std::uint32_t End() const { return start + Length() - 1; }  // inclusive
  bool Contains(std::uint32_t address) const {
    return Length() != 0 && address >= start && address <= End();
  }

  bool operator==(const SectorRun&) const = default;
};

struct AddressRange {
  std::uint32_t start = 0;
  std::uint32_t end = 0;     // inclusive
  std::uint32_t source = 0;  // where the range begins in the image data

  bool operator==(const AddressRange&) const = default;
};

// The steps that work on a memory area.
enum class AreaStep { Erase, BlankCheck, Program, Verify, Read };
inline constexpr std::array kAreaSteps = {AreaStep::Erase, AreaStep::BlankCheck, AreaStep::Program,
                                          AreaStep::Verify, AreaStep::Read};

// "erase", "blankcheck", "program", "verify", "read": as in the programmer's commands.
std::string_view StepKeyword(AreaStep step);
std::optional<AreaStep> StepFromKeyword(std::string_view keyword);  // ignoring case

inline constexpr char kUnnamedReadFile[] = "dump.bin";  // stands for an empty name

struct StepRecord {
  bool hasCommand = false;  // the driver offers this step for the area, chosen or not
  AddressRange range;
  // Sectors to erase one by one, counted from 1 through all runs; empty: the range counts.
  std::vector<std::uint32_t> sectors;
  std::string fileName;  // where the read step stores its data

  void TakeSettings(const StepRecord& other);  // all but hasCommand, which the driver tells
  bool operator==(const StepRecord&) const = default;
};

struct MemoryArea {
  std::string name;
  std::vector<SectorRun> runs;
  std::uint32_t source = 0;  // place of the first run in the image data
  std::uint32_t bitSize = 8;
  std::uint8_t checksumKind = 0;
  std::uint8_t checksumSize = 0;
  std::uint32_t blankValue = 0xFF;
  std::array<StepRecord, kAreaSteps.size()> steps;

  StepRecord& Step(AreaStep step) { return steps[static_cast<std::size_t>(step)]; }
  const StepRecord& Step(AreaStep step) const { return steps[static_cast<std::size_t>(step)]; }

  // Bytes in one word of the area: the image file counts bytes.
  std::uint32_t BytesPerWord() const { return bitSize <= 8 ? 1 : bitSize / 8; }

  // Where the image data has the word of a device address.
  std::uint32_t SourceOf(std::uint32_t address) const {
    return source + (address - runs.front().start);
  }

  // Drivers name memories whose addresses they keep to themselves.
  bool HasAddresses() const;
  AddressRange WholeRange() const;
  std::string DefaultReadFile() const;  // "dump_<name>.bin"
  bool Contains(std::uint32_t address) const;

  // The range that a command of this step covers: blank check follows erase, verify follows
  // program, and a limit outside the area gives way to the area's own.
  AddressRange RangeOf(AreaStep step) const;

  // Sector `number`, counted from 1 through all runs; nothing beyond the last one.
  std::optional<SectorRun> Sector(std::uint32_t number) const;

  // What a step does until the user changes it: whole range, no sectors, default file.
  StepRecord UsualStep(AreaStep step) const;
  bool HasUsualRange(AreaStep step) const;  // and no sectors of its own
  void ResetSteps();                        // keeps hasCommand

  // Whether both describe the same memory, whatever is set for the steps.
  bool SameMemory(const MemoryArea& other) const;
};

using MemoryAreas = std::vector<MemoryArea>;

// The area of that name, ignoring case; a null pointer when there is none.
const MemoryArea* FindMemoryArea(const MemoryAreas& areas, std::string_view name);
MemoryArea* FindMemoryArea(MemoryAreas& areas, std::string_view name);

}  // namespace qz
