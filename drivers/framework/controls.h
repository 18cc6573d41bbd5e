// Configuration controls: what the user may set, and which values are accepted.
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "drivers/framework/device.h"

namespace qz::driver {

struct ControlGroup {
  std::string name;
  std::string notes = {};  // "": the name itself
  Condition when = {};
};

// The three groups that nearly every driver begins with.
extern const std::vector<ControlGroup> kStandardGroups;

// Checks a value, and may put another one in its place. False refuses it with `error` (left empty:
// the last error stays as it was).
using ValueCheck = std::function<bool(const Device&, std::string& value, std::string& error)>;

// Which values a control accepts, and with that whether it is an edit field or a list.
struct ValueRule {
  enum Kind { EditField, List };
  Kind kind = EditField;
  Choices choices = {};  // a List without them lets the user type a value
  ValueCheck check = {};
  Text shown = {};  // a control that only shows something: a value that `check` accepts is ignored
  // Checks the given value once more when the control has its new one. False reports `error`, but
  // the new value stays.
  ValueCheck checkAfter = {};
};

// An edit field for a number.
ValueRule Range(Value minimum, Value maximum);
// An edit field for a 32-bit password. One digit too many isn't taken for the highest number: the
// device would get a password that nobody knows.
ValueRule Password();
// A list. An empty value is refused ...
ValueRule OneOf(Choices choices);
// ... or selects the first entry.
ValueRule OneOfOrFirst(Choices choices);
// ... or selects the given entry, as does every other value that is not on the list.
ValueRule OneOfElse(Choices choices, std::size_t entry);
// ... or selects the first entry; every other value that is not on the list does so too, but is
// reported as refused.
ValueRule OneOfOrReset(Choices choices);
// An edit field for a text in square brackets with at least `shortest` characters.
enum InnerBrackets { RefuseInnerBrackets, AllowInnerBrackets };
ValueRule Bracketed(std::string error, std::size_t shortest = 2,
                    InnerBrackets inner = RefuseInnerBrackets);
// A list with one entry that the driver works out. Any value is accepted and ignored ...
ValueRule Shown(Text text);
// ... or only the entry itself is accepted.
ValueRule ShownOnly(Text text);
// An edit field with a check of its own.
ValueRule Checked(ValueCheck check);

// The checks behind them, for ValueCheck functions.
bool CheckRange(const Device& device, const std::string& value, std::uint32_t minimum,
                std::uint32_t maximum, std::string& error);
bool CheckChoice(const std::vector<std::string>& choices, const std::string& value,
                 std::string& error);

// After the choices of a control changed: keeps its value when it is still one of them, else
// selects an entry.
void KeepOrSelect(Device& device, std::string_view control, const std::vector<std::string>& choices,
                  std::size_t entry = 0);

// Lists made from keys of the device section: the texts of several keys without the unused ones
// ("-"), or the pieces of one text ("1|2|4").
Choices UsedNames(std::vector<std::string> keys);
Choices Pieces(const char* key);
// The rates within limits, in their order.
Choices Rates(std::vector<std::uint32_t> rates, Value minimum, Value maximum);

struct Control {
  std::string group, name;
  Text caption;
  ValueRule rule;
  // Value after loading a device. Not given: the first of the choices, or what [DEFAULTS] of the
  // device database says for an edit field.
  Text initial = {};
  Text notes = {};
  // Runs after a value was accepted, for controls that depend on this one (Device::SetConf).
  std::function<void(Device&)> afterSet = {};
  Condition when = {};
};

}  // namespace qz::driver
