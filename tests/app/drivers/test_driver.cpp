/*
 * Implements the common exports of a test driver on top of the tables `values` and `commands`,
 * which each driver defines for itself. Settings and check marks are written straight into these
 * tables, so later calls see them. A call that goes wrong leaves its text through Fail and returns
 * 0; the host can then fetch the text with QZ_DRV_GetLastErrorMessage. Settings and commands are
 * listed by index, and an index past the end gives an empty text with a result of 1.
 */
#include "test_driver.h"

#include <algorithm>

#include "common/text.h"

using namespace qz;

namespace {

std::string lastError;

// The buffer must hold kDriverTextSize characters. The result is 1 so that an export can return it
// directly.
int Put(const std::string& text, char16_t* out) {
  CopyToBuffer(text, out, kDriverTextSize);
  return 1;
}

// Looks a row up by name, ignoring case. On a miss the error text is already set, so callers just
// return 0. The pointer leads into the table itself, which is how the setters change it.
template <typename Row>
Row* Find(std::vector<Row>& rows, const char16_t* name) {
  const auto row = std::ranges::find_if(
      rows, [&](const Row& r) { return EqualsIgnoreCase(r.name, ToUtf8(name)); });
  if (row == rows.end()) Fail(ToUtf8(name) + ": Invalid name");
  return row == rows.end() ? nullptr : &*row;
}

std::vector<std::string> Groups() {
  std::vector<std::string> groups;
  for (const TestValue& value : values) {
    // Compares with the last group only, so the rows of a group must stand together in the table;
    // otherwise the group would be listed twice.
    if (groups.empty() || groups.back() != value.group) groups.push_back(value.group);
  }
  return groups;
}

}  // namespace

int results = 0;

int Fail(const std::string& text) {
  lastError = text;
  return 0;
}

extern "C" {

int QZ_DRV_GetLastErrorMessage(char16_t* out, int size) {
  CopyToBuffer(lastError, out, static_cast<std::size_t>(size));
  return static_cast<int>(lastError.size());
}

int QZ_DRV_LoadDevice(const char16_t* manufacturer, const char16_t* device, const char16_t*) {
  return ToUtf8(manufacturer) == "Maker" && ToUtf8(device) == "D1"
             ? 1
             : Fail(ToUtf8(device) + ": Device not supported");
}

int QZ_DRV_CloseDevice() {
  return 1;
}

int QZ_DRV_GetDeviceList(int index, char16_t* manufacturer, char16_t* device, char16_t* reserved,
                         char16_t* library, char16_t* type) {
  if (index != 0) return 0;
  const auto put = [](const std::string& text, char16_t* out) {
    CopyToBuffer(text, out, std::size(DeviceListRecord().library));  // the shortest field
  };
  put("Maker", manufacturer);
  put("D1", device);
  put("", reserved);
  put(driverName, library);
  put("MCU", type);
  return 1;
}

int QZ_DRV_DEV_GetPrjSettingStrings(ProjectLineCallback emit) {
  // A new project begins with these lines, so the places of its results are counted from 0 again.
  results = 0;
  return emit(u"#dev -o set -p devid -v [h1 h2]");
}

int QZ_DRV_CONF_GetGroupName(int index, char16_t* out) {
  const auto groups = Groups();
  // A negative index turns into a huge number here and so gets the empty text as well.
  const auto i = static_cast<std::size_t>(index);
  return Put(i < groups.size() ? groups[i] : "", out);
}

int QZ_DRV_CONF_GetGroupNotes(const char16_t*, char16_t* out) {
  return Put("First\nSecond", out);
}

int QZ_DRV_CONF_GetGroupValueList(const char16_t* group, int index, char16_t* out) {
  for (const TestValue& value : values) {
    // The index counts down only on rows of the wanted group: index 0 of "Communication" passes
    // over vddio and stops at protocol.
    if (value.group == ToUtf8(group) && index-- == 0) return Put(value.name, out);
  }
  return Put("", out);
}

int QZ_DRV_CONF_SetValue(const char16_t* name, const char16_t* text) {
  TestValue* value = Find(values, name);
  if (!value) return 0;
  const std::string given = ToUtf8(text);
  // A row without a list takes a number up to 5500. The test for an empty text must come first,
  // because std::stoi throws on one.
  const bool good = value->allowed.empty()
                        ? !given.empty() && std::stoi(given) <= 5500
                        : std::ranges::find(value->allowed, given) != value->allowed.end();
  if (!good) return Fail(given + ": Out of range");
  value->value = given;
  return 1;
}

int QZ_DRV_CONF_GetValue(const char16_t* name, char16_t* out) {
  const TestValue* value = Find(values, name);
  return value ? Put(value->value, out) : 0;
}

int QZ_DRV_CONF_GetCaption(const char16_t* name, char16_t* out) {
  const TestValue* value = Find(values, name);
  return value ? Put(value->caption, out) : 0;
}

int QZ_DRV_CONF_GetNotes(const char16_t* name, char16_t* out) {
  return Find(values, name) ? Put("", out) : 0;
}

int QZ_DRV_CONF_GetControlType(const char16_t* name, int* type) {
  const TestValue* value = Find(values, name);
  // 1 stands for a choice from a list, 0 for free input.
  if (value) *type = !value->allowed.empty();
  return value != nullptr;
}

int QZ_DRV_CONF_GetControlList(const char16_t* name, int index, char16_t* out, int* freeText) {
  const TestValue* value = Find(values, name);
  if (!value) return 0;
  const auto i = static_cast<std::size_t>(index);
  *freeText = value->allowed.empty();
  return Put(i < value->allowed.size() ? value->allowed[i] : "", out);
}

int QZ_DRV_PROG_CMD_GetCmdListFromOpGroup(const char16_t* group, int index, char16_t* out) {
  // With the first setting at "3" the list breaks off with an error at index 4 instead of an empty
  // text. This relies on vddio being the first row.
  if (values[0].value == "3" && index == 4) return Fail("No more commands");
  const std::string wanted = ToUtf8(group);
  for (const TestCommand& command : commands) {
    const bool listed = wanted.empty() || command.group.empty() || command.group == wanted;
    // A command without a tag uses up its index but answers an empty text, the same answer as past
    // the end.
    if (listed && index-- == 0) return Put(command.tag.empty() ? "" : command.name, out);
  }
  return Put("", out);
}

int QZ_DRV_PROG_CMD_SetCheck(const char16_t* name, int checked) {
  TestCommand* command = Find(commands, name);
  if (command) command->checked = checked != 0;
  return command != nullptr;
}

int QZ_DRV_PROG_CMD_GetCheck(const char16_t* name, int* checked) {
  const TestCommand* command = Find(commands, name);
  if (command) *checked = command->checked;
  return command != nullptr;
}

int QZ_DRV_PROG_CMD_GetCaption(const char16_t* name, char16_t* out) {
  const TestCommand* command = Find(commands, name);
  return command ? Put(command->caption, out) : 0;
}

int QZ_DRV_PROG_CMD_GetPrjCommandStrings(ProjectLineCallback emit) {
  for (const TestCommand& command : commands) {
    if (!command.checked) continue;
    for (const std::string& line : command.lines) {
      // A line that the receiver refuses ends the output, and the remaining commands are left out.
      if (!emit(ToUtf16(line).c_str())) return 0;
    }
  }
  return 1;
}

int QZ_DRV_CNT_GetSignal(const char16_t* signal, char16_t* name, char16_t* description) {
  Put("NC", name);
  Put("", description);
  return ToUtf8(signal) == "SxL01";
}
}
