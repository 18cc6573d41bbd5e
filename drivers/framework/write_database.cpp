// write_database <devices.ini> <plain database> <driver> [<family.ini>]: turns a device database as
// people keep it into the plain one that a driver carries. Its sections may be based on those of
// the family's file. drivers/README.md tells the conveniences that it knows.
#include <algorithm>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/device_database.h"

namespace {

using qz::EqualsIgnoreCase;

struct Entry {
  std::string key, value;
};

struct Section {
  std::string name;
  std::vector<Entry> entries;

  const Entry* Find(std::string_view key) const {
    const auto found = std::ranges::find_if(
        entries, [key](const Entry& entry) { return EqualsIgnoreCase(entry.key, key); });
    return found != entries.end() ? &*found : nullptr;
  }
  void Set(const Entry& entry) {
    if (const Entry* present = Find(entry.key)) {
      entries[static_cast<std::size_t>(present - entries.data())].value = entry.value;
    } else {
      entries.push_back(entry);
    }
  }
  void Remove(std::string_view key) {
    std::erase_if(entries, [key](const Entry& entry) { return EqualsIgnoreCase(entry.key, key); });
  }
  bool IsDevice() const { return name.find('-') != std::string::npos; }
};

std::vector<Section> Parse(std::string_view text) {
  std::vector<Section> sections;
  for (std::string_view line : qz::SplitLines(text)) {
    line = qz::Trim(line);
    if (line.empty() || line.starts_with(';')) continue;
    if (line.starts_with('[') && line.ends_with(']')) {
      sections.push_back({std::string(line.substr(1, line.size() - 2)), {}});
      continue;
    }
    const std::size_t equals = line.find('=');
    if (equals == std::string_view::npos || sections.empty()) {
      throw std::runtime_error("neither section nor value: " + std::string(line));
    }
    Section& section = sections.back();
    Entry entry{std::string(qz::Trim(line.substr(0, equals))),
                std::string(qz::Trim(line.substr(equals + 1)))};
    if (section.Find(entry.key) != nullptr) {
      throw std::runtime_error(section.name + ": stands twice: " + entry.key);
    }
    section.entries.push_back(std::move(entry));
  }
  return sections;
}

const Section* FindSection(const std::vector<Section>& sections, std::string_view name) {
  const auto found = std::ranges::find_if(
      sections, [name](const Section& section) { return EqualsIgnoreCase(section.name, name); });
  return found != sections.end() ? &*found : nullptr;
}

// The section with everything that it takes over from those that it is based on.
Section Complete(const std::vector<Section>& sections, const Section& section,
                 std::size_t depth = 0) {
  const Entry* bases = section.Find("BasedOn");
  if (bases == nullptr) return section;
  Section complete{section.name, {}};
  for (const std::string_view base : qz::Tokens(bases->value, ",")) {
    const Section* from = FindSection(sections, qz::Trim(base));
    if (from == nullptr || depth > sections.size()) {
      throw std::runtime_error(section.name + ": can't be based on " + std::string(base));
    }
    for (const Entry& entry : Complete(sections, *from, depth + 1).entries) complete.Set(entry);
  }
  complete.Remove("DeviceCode");  // each device has its own
  complete.Remove("Manufacturer");
  for (const Entry& entry : section.entries) complete.Set(entry);
  std::erase_if(complete.entries, [](const Entry& entry) { return entry.value.empty(); });
  complete.Remove("BasedOn");
  return complete;
}

// Without the "h", 10000 would be another size.
bool IsHexadecimal(std::string_view number) {
  return number.size() == 1 || number.starts_with('h');
}

// "FLASH h8000000+h40000 h0+4*h800", a name with runs of equal blocks, as the keys of a memory.
std::vector<Entry> MemoryKeys(const std::string& memory, std::string_view text) {
  const std::vector<std::string_view> words = qz::Tokens(text, " ");
  if (words.empty()) throw std::runtime_error(memory + ": no name");
  const std::string area = memory + "_Mmp_Tgt0_";
  std::vector<Entry> keys{{memory + "_Mtech_Name", std::string(words.front())}};
  if (words.front() == "-" || words.front() == "NONE") return keys;
  std::uint32_t size = 0;
  for (std::size_t i = 1; i < words.size(); ++i) {
    const std::string run = area + "Sect" + std::to_string(i - 1) + "_";
    const std::size_t plus = words[i].find('+');
    const std::string_view start = words[i].substr(0, plus);
    std::string_view length = plus < words[i].size() ? words[i].substr(plus + 1) : "", blocks = "1";
    if (const std::size_t times = length.find('*'); times != std::string_view::npos) {
      blocks = length.substr(0, times);
      length = length.substr(times + 1);
    }
    if (!IsHexadecimal(start) || !IsHexadecimal(length)) {
      throw std::runtime_error(
          qz::Format("%s: %s: not like h8000+h400 or h8000+4*h100", memory, words[i]));
    }
    size += qz::driver::DatabaseNumber(blocks) * qz::driver::DatabaseNumber(length);
    keys.insert(keys.end(), {{run + "SA", std::string(start)},
                             {run + "BN", std::string(blocks)},
                             {run + "BDS", std::string(length)},
                             {run + "BSS", "0"}});
  }
  const std::string count = std::to_string(words.size() - 1);
  keys.insert(keys.end(), {{memory + "_Mmp_Tgt_N", words.size() > 1 ? "1" : "0"},
                           {area + "Name", "LINEAR"},
                           {area + "WordSize", "8"},
                           {area + "MemSize", qz::Format("h%X", size)},
                           {area + "Sect_N", count},
                           {memory + "_Mmp_Src_N", "0"},
                           {memory + "_Mmp_Log_N", "0"}});
  return keys;
}

// "0 4 2 h800 hFFFFFFFF 1", as the keys of a memory's technology. What is missing is 0.
std::vector<Entry> TechnologyKeys(const std::string& memory, std::string_view text) {
  const std::vector<std::string_view> values = qz::Tokens(text, " ");
  std::vector<Entry> keys;
  for (const char* key :
       {"ID", "WordSize", "WriteSize", "EraseSize", "EraseValue", "EBP", "EraseTimeout"}) {
    const std::size_t i = keys.size();
    keys.push_back({memory + "_Mtech_" + key, i < values.size() ? std::string(values[i]) : "0"});
  }
  if (values.size() > keys.size()) throw std::runtime_error(memory + "_Mtech: too many values");
  return keys;
}

// Writes out the lines "Mem0=" and "Mem0_Mtech=". Keys that are given themselves stay.
void WriteOutMemories(Section& section) {
  for (int slot = 0; slot < 10; ++slot) {
    const std::string memory = "Mem" + std::to_string(slot);
    const Entry* area = section.Find(memory);
    if (area == nullptr) continue;
    const Entry* technology = section.Find(memory + "_Mtech");
    std::vector<Entry> keys = MemoryKeys(memory, area->value);
    if (keys.size() > 1) {
      const auto more = TechnologyKeys(memory, technology != nullptr ? technology->value : "");
      keys.insert(keys.end(), more.begin(), more.end());
    }
    section.Remove(memory);
    section.Remove(memory + "_Mtech");
    for (const Entry& key : keys) {
      if (section.Find(key.key) == nullptr) section.entries.push_back(key);
    }
  }
}

// Manufacturer and device code are the name of a device's section.
void NameDevice(const Section& written, Section& device) {
  const std::size_t hyphen = device.name.find('-');
  if (!written.Find("Manufacturer")) device.Set({"Manufacturer", device.name.substr(0, hyphen)});
  if (!written.Find("DeviceCode")) device.Set({"DeviceCode", device.name.substr(hyphen + 1)});
}

std::vector<Section> Plain(const std::vector<Section>& written, const std::vector<Section>& family,
                           const std::string& driver) {
  std::vector<Section> known = written;
  known.insert(known.end(), family.begin(), family.end());
  std::vector<Section> plain;
  Section list{"DEVICE_LIST_A", {}};
  for (const Section& section : written) {
    plain.push_back(Complete(known, section));
    try {
      WriteOutMemories(plain.back());
    } catch (const std::exception& failure) {
      throw std::runtime_error(section.name + ": " + failure.what());
    }
    if (section.IsDevice()) {
      NameDevice(section, plain.back());
      list.entries.push_back({"dev" + std::to_string(list.entries.size()), section.name});
    }
    if (EqualsIgnoreCase(section.name, "GENERAL") && !section.Find("LIBRARY")) {
      plain.back().Set({"LIBRARY", driver});
    }
  }
  plain.push_back(std::move(list));
  return plain;
}

std::vector<Section> Read(const char* file) {
  const std::optional<std::string> text = qz::ReadFile(qz::PathFromUtf8(file));
  if (!text) throw std::runtime_error(std::string(file) + ": can't be read");
  return Parse(*text);
}

void Write(const std::vector<Section>& sections, const char* file) {
  std::string database;
  for (const Section& section : sections) {
    database += "[" + section.name + "]\r\n";
    for (const Entry& entry : section.entries) database += entry.key + "=" + entry.value + "\r\n";
    database += "\r\n";
  }
  if (!qz::WriteFile(qz::PathFromUtf8(file), database)) {
    throw std::runtime_error(std::string(file) + ": can't be written");
  }
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4 && count != 5) {
    std::fputs("write_database <devices.ini> <plain database> <driver> [<family.ini>]\n", stderr);
    return 2;
  }
  try {
    const std::vector<Section> family = count == 5 ? Read(arguments[4]) : std::vector<Section>();
    Write(Plain(Read(arguments[1]), family, arguments[3]), arguments[2]);
    return 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "error: %s: %s\n", arguments[1], failure.what());
    return 1;
  }
}
