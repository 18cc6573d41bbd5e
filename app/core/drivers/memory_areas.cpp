#include "app/core/drivers/memory_areas.h"

#include <algorithm>

#include "common/text.h"

namespace qz {

namespace {

constexpr std::array<std::string_view, kAreaSteps.size()> kKeywords = {"erase", "blankcheck",
                                                                       "program", "verify", "read"};

// The step whose settings count for this one too.
AreaStep Leading(AreaStep step) {
  if (step == AreaStep::BlankCheck) return AreaStep::Erase;
  if (step == AreaStep::Verify) return AreaStep::Program;
  return step;
}

template <typename Areas>
auto* FindIn(Areas& areas, std::string_view name) {
  const auto found = std::ranges::find_if(
      areas, [&](const MemoryArea& area) { return EqualsIgnoreCase(area.name, name); });
  return found == areas.end() ? nullptr : &*found;
}

}  // namespace

std::string_view StepKeyword(AreaStep step) {
  return kKeywords[static_cast<std::size_t>(step)];
}

std::optional<AreaStep> StepFromKeyword(std::string_view keyword) {
  for (const AreaStep step : kAreaSteps) {
    if (EqualsIgnoreCase(StepKeyword(step), keyword)) return step;
  }
  return std::nullopt;
}

void StepRecord::TakeSettings(const StepRecord& other) {
  range = other.range;
  sectors = other.sectors;
  fileName = other.fileName;
}

bool MemoryArea::HasAddresses() const {
  return std::ranges::any_of(runs, [](const SectorRun& run) { return run.Length() != 0; });
}

AddressRange MemoryArea::WholeRange() const {
  // Drivers may list their runs in any order.
  AddressRange range;
  bool first = true;
  for (const SectorRun& run : runs) {
    if (run.Length() == 0) continue;
    range.start = first ? run.start : std::min(range.start, run.start);
    range.end = first ? run.End() : std::max(range.end, run.End());
    first = false;
  }
  if (!runs.empty()) range.source = SourceOf(range.start);
  return range;
}

std::string MemoryArea::DefaultReadFile() const {
  return "dump_" + name + ".bin";
}

bool MemoryArea::Contains(std::uint32_t address) const {
  return std::ranges::any_of(runs, [&](const SectorRun& run) { return run.Contains(address); });
}

AddressRange MemoryArea::RangeOf(AreaStep step) const {
  AddressRange range = Step(Leading(step)).range;
  const AddressRange whole = WholeRange();
  if (!Contains(range.start)) range.start = whole.start;
  if (!Contains(range.end)) range.end = whole.end;
  if (range.end < range.start) {
    range.start = whole.start;
    range.end = whole.end;
  }
  return range;
}

bool MemoryArea::HasUsualRange(AreaStep step) const {
  AddressRange range = RangeOf(step);
  const AddressRange usual = UsualStep(step).range;
  if (Leading(step) == AreaStep::Erase) range.source = usual.source;  // has no meaning there
  return Step(Leading(step)).sectors.empty() && range == usual;
}

std::optional<SectorRun> MemoryArea::Sector(std::uint32_t number) const {
  if (number == 0) return std::nullopt;
  std::uint32_t index = number - 1;
  for (const SectorRun& run : runs) {
    if (index < run.count) return SectorRun{1, run.start + index * run.size, run.size};
    index -= run.count;
  }
  return std::nullopt;
}

StepRecord MemoryArea::UsualStep(AreaStep step) const {
  StepRecord record;
  record.range = WholeRange();
  if (step == AreaStep::Read) {
    record.range.source = 0;
    record.fileName = DefaultReadFile();
  }
  return record;
}

void MemoryArea::ResetSteps() {
  for (const AreaStep step : kAreaSteps) Step(step).TakeSettings(UsualStep(step));
}

bool MemoryArea::SameMemory(const MemoryArea& other) const {
  return EqualsIgnoreCase(name, other.name) && runs == other.runs && source == other.source &&
         bitSize == other.bitSize;
}

const MemoryArea* FindMemoryArea(const MemoryAreas& areas, std::string_view name) {
  return FindIn(areas, name);
}

MemoryArea* FindMemoryArea(MemoryAreas& areas, std::string_view name) {
  return FindIn(areas, name);
}

}  // namespace qz
