// The functions that a driver library exports. The optional ones are hidden where the driver's
// profile doesn't have them (add_driver.cmake).
#include <algorithm>
#include <exception>

#include "common/text.h"
#include "drivers/framework/driver.h"
#include "drivers/framework/driver_exports.h"

#define QZ_EXPORT extern "C" __attribute__((visibility("default"))) int QZ_DRV_CALL

// From database.S.in.
extern "C" const char qz_driver_name[], qz_device_database[], qz_device_database_end[];

namespace {

using qz::ToUtf8;
using qz::driver::Control;
using qz::driver::Driver;
using qz::driver::DriverSession;

Driver& This() {
  static const qz::driver::DriverProfile& profile = *qz::driver::FindProfile(qz_driver_name);
  static Driver driver(
      profile, qz::driver::DefineDriver,
      std::make_shared<qz::driver::DeviceDatabase>(
          std::string_view(qz_device_database, qz_device_database_end), profile.reader));
  return driver;
}

// Runs the body of an export: nothing that is thrown may cross the library's border.
template <typename Body>
int Guarded(Body body) {
  try {
    return body(This()) ? 1 : 0;
  } catch (const std::exception& failure) {
    This().lastError = failure.what();
    return 0;
  }
}

void Copy(std::string_view text, char16_t* out) {
  qz::CopyToBuffer(text, out, static_cast<std::size_t>(This().Profile().textSize));
}

qz::driver::LineSink Sink(ProjectLineCallback emit) {
  return [emit](const std::string& line) { return emit(qz::ToUtf16(line).c_str()) != 0; };
}

// Runs `body` with the named control of the loaded device.
template <typename Body>
int WithControl(const char16_t* name, Body body) {
  return Guarded([&](Driver& driver) {
    const Control* control = driver.Session().FindControl(ToUtf8(name), driver.lastError);
    if (control != nullptr) body(driver.Session(), *control);
    return control != nullptr;
  });
}

template <typename Body>
int WithCommand(const char16_t* name, Body body) {
  return Guarded([&](Driver& driver) {
    auto* command = driver.Session().FindCommand(ToUtf8(name), driver.lastError);
    if (command != nullptr) body(*command);
    return command != nullptr;
  });
}

// Writes the name of the index-th matching row; nothing past the last one.
template <typename Rows, typename Match, typename Name>
void CopyNth(const Rows& rows, int index, char16_t* out, Match match, Name name) {
  for (const auto& row : rows) {
    if (match(row) && index-- == 0) return Copy(name(row), out);
  }
}

// The same for the rows that a function of the session tells.
template <typename Rows, typename Match, typename Name>
int List(Rows (DriverSession::*rows)() const, int index, char16_t* out, Match match, Name name) {
  Copy("", out);
  return Guarded([&](Driver& driver) {
    CopyNth((driver.Session().*rows)(), index, out, match, name);
    return true;
  });
}

template <typename Match>
int ListCommands(int index, char16_t* out, Match match) {
  return List(
      &DriverSession::Commands, index, out,
      [&](const auto& command) { return match(*command.row); },
      [](const auto& command) { return command.row->name; });
}

unsigned OperationsOf(std::string_view group) {
  unsigned operation = 1;
  for (const char* name : {"CONNECT", "ERASE", "BLANKCHECK", "PROGRAM", "VERIFY", "READ"}) {
    if (qz::EqualsIgnoreCase(group, name)) return operation;
    operation <<= 1;
  }
  return qz::driver::kEveryGroup;
}

}  // namespace

QZ_EXPORT QZ_DRV_GetLastErrorMessage(char16_t* out, int size) {
  if (size <= 0) return -1;
  const std::string& text = This().lastError;
  const bool whole = qz::CopyToBuffer(text, out, static_cast<std::size_t>(size));
  return whole ? static_cast<int>(qz::ToUtf16(text).size()) : -1;
}

QZ_EXPORT QZ_DRV_LoadDevice(const char16_t* manufacturer, const char16_t* deviceCode,
                            const char16_t*) {
  return Guarded(
      [&](Driver& driver) { return driver.LoadDevice(ToUtf8(manufacturer), ToUtf8(deviceCode)); });
}

QZ_EXPORT QZ_DRV_CloseDevice() {
  return 1;  // the state lasts until the library is freed
}

QZ_EXPORT QZ_DRV_GetDeviceList(int index, char16_t* manufacturer, char16_t* deviceCode,
                               char16_t* reserved, char16_t* library, char16_t* deviceType) {
  for (char16_t* out : {manufacturer, deviceCode, reserved, library, deviceType}) *out = 0;
  return Guarded([&](Driver& driver) {
    const auto device = driver.DeviceAt(index);
    if (!device) return false;
    using Record = DeviceListRecord;
    qz::CopyToBuffer(device->manufacturer, manufacturer, std::size(Record().manufacturer));
    qz::CopyToBuffer(device->deviceCode, deviceCode, std::size(Record().deviceCode));
    qz::CopyToBuffer(device->library, library, std::size(Record().library));
    qz::CopyToBuffer(device->deviceType, deviceType, std::size(Record().deviceType));
    return true;
  });
}

QZ_EXPORT QZ_DRV_DEV_GetPrjSettingStrings(ProjectLineCallback emit) {
  return Guarded(
      [&](Driver& driver) { return driver.Session().EmitSettings(Sink(emit), driver.lastError); });
}

QZ_EXPORT QZ_DRV_DEV_GetMemoryInfo(char16_t* out, int size) {
  if (size <= 0) return 0;
  *out = 0;
  return Guarded([&](Driver& driver) {
    qz::CopyToBuffer(driver.Session().RequirementsText(), out, static_cast<std::size_t>(size));
    return true;
  });
}

QZ_EXPORT QZ_DRV_CONF_GetGroupName(int index, char16_t* out) {
  return List(
      &DriverSession::Groups, index, out, [](const auto*) { return true; },
      [](const auto* row) { return row->name; });
}

QZ_EXPORT QZ_DRV_CONF_GetGroupNotes(const char16_t* group, char16_t* out) {
  return List(
      &DriverSession::Groups, 0, out,
      [name = ToUtf8(group)](const auto* row) { return qz::EqualsIgnoreCase(row->name, name); },
      [](const auto* row) { return row->notes.empty() ? row->name : row->notes; });
}

QZ_EXPORT QZ_DRV_CONF_GetGroupValueList(const char16_t* group, int index, char16_t* out) {
  return List(
      &DriverSession::Controls, index, out,
      [name = ToUtf8(group)](const auto* control) {
        return name.empty() || qz::EqualsIgnoreCase(control->group, name);
      },
      [](const auto* control) { return control->name; });
}

QZ_EXPORT QZ_DRV_CONF_SetValue(const char16_t* confName, const char16_t* value) {
  return Guarded([&](Driver& driver) {
    return driver.Session().SetControl(ToUtf8(confName), ToUtf8(value), driver.lastError);
  });
}

QZ_EXPORT QZ_DRV_CONF_GetValue(const char16_t* confName, char16_t* out) {
  return WithControl(confName, [&](const DriverSession& session, const Control& control) {
    Copy(session.ControlValue(control), out);
  });
}

QZ_EXPORT QZ_DRV_CONF_GetCaption(const char16_t* confName, char16_t* out) {
  return WithControl(confName, [&](const DriverSession& session, const Control& control) {
    Copy(session.Say(control.caption), out);
  });
}

QZ_EXPORT QZ_DRV_CONF_GetNotes(const char16_t* confName, char16_t* out) {
  return WithControl(confName, [&](const DriverSession& session, const Control& control) {
    qz::CopyToBuffer(session.Say(control.notes), out, kDriverNotesSize);
  });
}

QZ_EXPORT QZ_DRV_CONF_GetControlType(const char16_t* confName, int* controlType) {
  return WithControl(confName, [&](const DriverSession&, const Control& control) {
    *controlType = control.rule.kind;
  });
}

QZ_EXPORT QZ_DRV_CONF_GetControlList(const char16_t* confName, int index, char16_t* out,
                                     int* freeText) {
  return WithControl(confName, [&](const DriverSession& session, const Control& control) {
    Copy("", out);
    *freeText = !control.rule.choices.AreGiven();
    CopyNth(
        session.ControlChoices(control), index, out, [](const auto&) { return true; },
        [](const std::string& choice) { return choice; });
  });
}

QZ_EXPORT QZ_DRV_PROG_CMD_GetCmdListFromOpGroup(const char16_t* opGroup, int index, char16_t* out) {
  return ListCommands(index, out, [mask = OperationsOf(ToUtf8(opGroup))](const auto& row) {
    return (row.operations & mask) != 0;
  });
}

QZ_EXPORT QZ_DRV_PROG_CMD_GetCmdListFromMemGroup(const char16_t* memGroup, int index,
                                                 char16_t* out) {
  return ListCommands(index, out, [memory = ToUtf8(memGroup)](const auto& row) {
    return memory.empty() || qz::EqualsIgnoreCase(row.memory, memory);
  });
}

QZ_EXPORT QZ_DRV_PROG_CMD_SetCheck(const char16_t* cmdName, int checked) {
  return WithCommand(cmdName, [&](auto& command) { command.checked = checked; });
}

QZ_EXPORT QZ_DRV_PROG_CMD_GetCheck(const char16_t* cmdName, int* checked) {
  return WithCommand(cmdName, [&](const auto& command) { *checked = command.checked; });
}

QZ_EXPORT QZ_DRV_PROG_CMD_GetCaption(const char16_t* cmdName, char16_t* out) {
  return Guarded([&](Driver& driver) {
    const auto* command = driver.Session().FindCommand(ToUtf8(cmdName), driver.lastError);
    if (command != nullptr) Copy(driver.Session().Say(command->row->caption), out);
    return command != nullptr;
  });
}

QZ_EXPORT QZ_DRV_PROG_CMD_GetPrjCommandStrings(ProjectLineCallback emit) {
  return Guarded([&](Driver& driver) { return driver.Session().EmitCommands(Sink(emit)); });
}

QZ_EXPORT QZ_DRV_PROG_CMD_GetDeviceInfo(const char16_t* query, const char16_t* argument,
                                        char16_t* out) {
  *out = 0;
  return Guarded([&](Driver& driver) {
    std::string answer;
    const bool answered =
        driver.Session().AnswerQuery(ToUtf8(query), ToUtf8(argument), answer, driver.lastError);
    qz::CopyToBuffer(answer, out, kDriverAnswerSize);
    return answered;
  });
}

QZ_EXPORT QZ_DRV_CNT_GetSignal(const char16_t* signal, char16_t* name, char16_t* description) {
  *name = *description = 0;
  return Guarded([&](Driver& driver) {
    std::string pin, text;
    const bool found = driver.Session().DescribeSignal(ToUtf8(signal), pin, text, driver.lastError);
    Copy(pin, name);
    Copy(text, description);
    return found;
  });
}

QZ_EXPORT QZ_DRV_CNT_GetLayout(int* layout) {
  return Guarded([&](Driver& driver) {
    *layout = driver.Session().Layout();
    return true;
  });
}

QZ_EXPORT QZ_DRV_CNT_GetMaxSites(int* maxSites) {
  return Guarded([&](Driver& driver) {
    *maxSites = driver.Session().MaxSites();
    return true;
  });
}
