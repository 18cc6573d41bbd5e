// What the user did and what was exchanged with the programmer, in a file and in the log window.
#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "app/core/log/capped_log.h"
#include "app/core/state/settings.h"

namespace qz {

inline constexpr LogColour kLogGrey{128, 128, 128}, kLogBlack{0, 0, 0}, kLogNavy{0, 0, 128},
    kLogDone{0, 180, 0}, kLogPass{0, 128, 0}, kLogFailure{96, 0, 0};

class Log {
 public:
  using Window = std::function<void(LogColour colour, const std::string& line)>;

  explicit Log(const Settings& settings) : settings_(settings) {}

  // Where lines are shown; an empty function while there is no log window.
  void SetWindow(Window window) { window_ = std::move(window); }

  void CommOperation(const std::string& operation, const std::string& argument);
  void CommReply(char status, const std::string& reply);  // status 0: none
  void OperatorCommand(const std::string& text, const std::string& argument = {});
  void RunResult(LogColour colour, const std::string& text, const std::string& argument = {});

  // The file is closed again after each line; without one, the line is dropped.
  bool AppendLine(const std::string& line);
  void DeleteFile();

 private:
  std::filesystem::path File() const;  // empty when there is none
  void WindowAppend(LogColour colour, const std::string& line);

  const Settings& settings_;
  Window window_;
};

// "2026-12-20 10:15:02", local time.
std::string LogTime();

// Whether nothing is lost when this file is deleted: there is none yet, it is empty, or it begins
// as a log does. One that was written without the commands can begin in any way.
bool CanBecomeLog(const std::filesystem::path& path);

// Adds a line to a text file and closes it again. A line end inside becomes that of the file.
bool AppendToFile(const std::filesystem::path& path, const std::string& line);

// The command with asterisks in place of passwords.
std::string HidePasswords(const std::string& command);

}  // namespace qz
