// write_database <devices.ini> <plain database> <driver>: turns a device database as people keep it
// into the plain one that a driver carries. drivers/README.md tells the conveniences that it knows.
#include <algorithm>
#include <cstdio>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

#include "common/files.h"
#include "common/text.h"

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
  bool IsDevice() const {
    return name.find('-') != std::string::npos && !qz::StartsWithIgnoreCase(name, "DEVICE_LIST");
  }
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
    sections.back().entries.push_back({std::string(qz::Trim(line.substr(0, equals))),
                                       std::string(qz::Trim(line.substr(equals + 1)))});
  }
  return sections;
}

const Section* FindSection(const std::vector<Section>& sections, std::string_view name) {
  const auto found = std::ranges::find_if(
      sections, [name](const Section& section) { return EqualsIgnoreCase(section.name, name); });
  return found != sections.end() ? &*found : nullptr;
}

// The section with everything that it takes over from the one that it is based on.
Section Complete(const std::vector<Section>& sections, const Section& section,
                 std::size_t depth = 0) {
  const Entry* base = section.Find("BasedOn");
  if (base == nullptr) return section;
  const Section* from = FindSection(sections, base->value);
  if (from == nullptr || depth > sections.size()) {
    throw std::runtime_error(section.name + ": can't be based on " + base->value);
  }
  Section complete = Complete(sections, *from, depth + 1);
  complete.name = section.name;
  complete.Remove("DeviceCode");  // each device has its own
  complete.Remove("Manufacturer");
  for (const Entry& entry : section.entries) complete.Set(entry);
  std::erase_if(complete.entries, [](const Entry& entry) { return entry.value.empty(); });
  complete.Remove("BasedOn");
  return complete;
}

// Manufacturer and device code are the name of a device's section.
void NameDevice(const Section& written, Section& device) {
  const std::size_t hyphen = device.name.find('-');
  if (!written.Find("Manufacturer")) device.Set({"Manufacturer", device.name.substr(0, hyphen)});
  if (!written.Find("DeviceCode")) device.Set({"DeviceCode", device.name.substr(hyphen + 1)});
}

std::vector<Section> Plain(const std::vector<Section>& written, const std::string& driver) {
  std::vector<Section> plain;
  Section list{"DEVICE_LIST_A", {}};
  for (const Section& section : written) {
    plain.push_back(Complete(written, section));
    if (section.IsDevice()) {
      NameDevice(section, plain.back());
      list.entries.push_back({"dev" + std::to_string(list.entries.size()), section.name});
    }
    if (EqualsIgnoreCase(section.name, "GENERAL") && !section.Find("LIBRARY")) {
      plain.back().Set({"LIBRARY", driver});
    }
  }
  if (FindSection(written, list.name) == nullptr) plain.push_back(std::move(list));
  return plain;
}

int Run(const char* in, const char* out, const char* driver) {
  const std::optional<std::string> text = qz::ReadFile(qz::PathFromUtf8(in));
  if (!text) throw std::runtime_error("can't be read");
  std::string database;
  for (const Section& section : Plain(Parse(*text), driver)) {
    database += "[" + section.name + "]\r\n";
    for (const Entry& entry : section.entries) database += entry.key + "=" + entry.value + "\r\n";
    database += "\r\n";
  }
  if (!qz::WriteFile(qz::PathFromUtf8(out), database)) throw std::runtime_error("can't be written");
  return 0;
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    std::fputs("write_database <devices.ini> <plain database> <driver>\n", stderr);
    return 2;
  }
  try {
    return Run(arguments[1], arguments[2], arguments[3]);
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "error: %s: %s\n", arguments[1], failure.what());
    return 1;
  }
}
