// For drivers that take over the rows of a table and change a few of them.
#pragma once

#include <algorithm>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

#include "drivers/framework/device.h"

namespace qz::driver {

template <typename Row>
std::vector<Row> Join(std::vector<Row> first, const std::vector<Row>& second,
                      const std::vector<Row>& third = {}, const std::vector<Row>& fourth = {},
                      const std::vector<Row>& fifth = {}, const std::vector<Row>& sixth = {}) {
  for (const std::vector<Row>* more : {&second, &third, &fourth, &fifth, &sixth}) {
    first.insert(first.end(), more->begin(), more->end());
  }
  return first;
}

// Rows that only some devices have: OnlyFor<CommandRow>(condition, {...}).
template <typename Row>
std::vector<Row> OnlyFor(const Condition& devices, std::vector<Row> rows) {
  for (Row& row : rows) row.when = row.when ? Both(devices, row.when) : devices;
  return rows;
}

// Control, SettingBlock ... of a name.
template <typename Row>
Row& Find(std::vector<Row>& rows, std::string_view name) {
  const auto found =
      std::find_if(rows.begin(), rows.end(), [name](const Row& row) { return row.name == name; });
  if (found == rows.end()) throw std::logic_error(std::string(name) + ": no such row");
  return *found;
}

template <typename Row>
void InsertAfter(std::vector<Row>& rows, std::string_view name, Row row) {
  rows.insert(rows.begin() + (&Find(rows, name) - rows.data()) + 1, std::move(row));
}

template <typename Row>
void MoveAfter(std::vector<Row>& rows, std::string_view name, std::string_view after) {
  const auto position = rows.begin() + (&Find(rows, name) - rows.data());
  Row row = std::move(*position);
  rows.erase(position);
  InsertAfter(rows, after, std::move(row));
}

}  // namespace qz::driver
