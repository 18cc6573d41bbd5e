#include "app/core/log/log.h"

#include <algorithm>
#include <cstdio>
#include <ctime>
#include <fstream>
#include <iomanip>

#include "common/files.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr char kTimeFormat[] = "%Y-%m-%d %H:%M:%S";

}  // namespace

std::string LogTime() {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char text[20];
  return std::string(text, std::strftime(text, sizeof text, kTimeFormat, &local));
}

bool CanBecomeLog(const std::filesystem::path& path) {
  std::error_code error;
  std::tm time{};
  std::ifstream file(path);
  return !std::filesystem::exists(path, error) || std::filesystem::file_size(path, error) == 0 ||
         (file >> std::get_time(&time, kTimeFormat) && file.get() == ';');
}

bool AppendToFile(const std::filesystem::path& path, const std::string& line) {
  const FilePointer file(std::fopen(path.c_str(), "a+b"));
  if (!file) return false;
  std::string text;
  // A full disk may have cut the last line.
  if (std::fseek(file.get(), -1, SEEK_END) == 0 && std::fgetc(file.get()) != '\n') text = "\r\n";
  std::fseek(file.get(), 0, SEEK_END);
  for (const char c : line) {
    if (c == '\n') text += '\r';
    if (c != '\r') text += c;
  }
  text += "\r\n";
  return std::fwrite(text.data(), 1, text.size(), file.get()) == text.size() &&
         std::fflush(file.get()) == 0;
}

std::string HidePasswords(const std::string& command) {
  constexpr std::string_view kOption = "--password";
  std::string shown;
  std::size_t from = 0;
  for (std::size_t at; (at = FindIgnoreCase(command, kOption, from)) != command.npos;) {
    const std::size_t value = command.find_first_not_of(" \t", at + kOption.size());
    if (value == command.npos) break;
    const std::size_t last = command[value] == '"' ? command.find('"', value + 1) : value;
    shown.append(command, from, value - from).append("****");
    from = std::min(command.find(' ', last), command.size());
  }
  return shown.append(command, from);
}

void Log::CommOperation(const std::string& operation, const std::string& argument) {
  if (!settings_.logSerialCommands) return;
  const std::string line = Format("%s;%s(%s)", LogTime(), operation, HidePasswords(argument));
  AppendLine(line);
  WindowAppend(kLogGrey, line);
}

void Log::CommReply(char status, const std::string& reply) {
  const std::string line = status ? reply + status : reply;
  AppendLine(line);
  if (settings_.logSerialCommands) WindowAppend(status == '>' ? kLogDone : kLogFailure, line);
}

void Log::OperatorCommand(const std::string& text, const std::string& argument) {
  if (settings_.logOperatorCommands) RunResult(kLogBlack, text, argument);
}

void Log::RunResult(LogColour colour, const std::string& text, const std::string& argument) {
  const std::string line = Format("%s;%s %s", LogTime(), text, HidePasswords(argument));
  AppendLine(line);
  WindowAppend(colour, line);
}

bool Log::AppendLine(const std::string& line) {
  if (!settings_.logFileEnabled) return true;
  const std::filesystem::path path = File();
  return !path.empty() && AppendToFile(path, line);
}

void Log::DeleteFile() {
  const std::filesystem::path path = File();
  std::error_code ignored;
  if (std::filesystem::is_regular_file(path, ignored)) std::filesystem::remove(path, ignored);
}

std::filesystem::path Log::File() const {
  if (settings_.workspace.empty() || settings_.logFileName.empty()) return {};
  return PathFromUtf8(settings_.workspace + "/" + settings_.logFileName);
}

void Log::WindowAppend(LogColour colour, const std::string& line) {
  if (window_) window_(colour, line);
}

}  // namespace qz
