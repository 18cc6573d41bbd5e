// A target driver small enough to know by heart: each test driver brings its two tables.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "drivers/framework/driver_exports.h"

struct TestCommand {
  std::string name;
  std::string tag;  // answer to GET_TAG_PROGCMD; empty: the device lacks the command
  bool checked;
  std::string caption;
  std::vector<std::string> lines;  // for a command that the driver writes itself
  std::string group = {};          // "PROGRAM", ...; empty: in every group
};

struct TestValue {
  std::string group, name, caption, value;
  std::vector<std::string> allowed;  // empty: any number up to 5500
};

// Keeps the text as the last error; 0.
int Fail(const std::string& text);

extern const std::string driverName;
extern int results;  // that the project's lines so far read
extern std::vector<TestCommand> commands;
extern std::vector<TestValue> values;
