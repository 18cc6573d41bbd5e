// The form of a project's lines: what its writer and its readers share.
#pragma once

#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace qz {

// Why a project can't be written or read back; the text is for the user.
class ProjectError : public std::runtime_error {
 public:
  using std::runtime_error::runtime_error;
};

inline constexpr std::string_view kLoadLine = "#load";
inline constexpr std::string_view kImageInputLine = "#data -o set -c in -t file";
inline constexpr std::string_view kConfSetLine = "#conf -o set";
inline constexpr std::string_view kConfEndLine = "#conf -o end";
inline constexpr std::string_view kCommandLine = "#prog -o cmd";

// Lines for the wizard alone: "/! -W <word> ...". The programmer takes them for comments.
inline constexpr std::string_view kTagStart = "/!";
inline constexpr std::string_view kWizardComment = "/!/";
inline constexpr std::string_view kCommandTag = "PROGCMD";
inline constexpr std::string_view kAreaTag = "MEMAREA";
inline constexpr std::string_view kRecipeTag = "CMDLINE";
inline constexpr std::string_view kDisplayDeviceTag = "DEVII";
inline constexpr std::string_view kSocketAdapterTag = "SA";
inline constexpr std::string_view kCheckLine = "/! -W CHK: ";

// Users indent the lines of a project; the programmer doesn't mind.
std::string_view WithoutIndent(std::string_view line);

// The value of an option such as "-l": up to the next blank, or to the closing bracket or quote
// when it begins with one; these belong to the value. Nothing when the line has no such option.
std::optional<std::string> GetOptionValue(std::string_view line, std::string_view option);

// Collects the lines of a project file.
class ScriptLines {
 public:
  // A text of several lines becomes as many lines.
  void Add(std::string_view text);
  void Comment(std::string_view text);  // each line of it
  void Banner(const std::vector<std::string>& comments);

  // Whether a line switched the target's supply on.
  bool PowerOn() const { return powerOn_; }
  std::vector<std::string> Take() { return std::move(lines_); }

 private:
  std::vector<std::string> lines_;
  bool powerOn_ = false;
};

}  // namespace qz
