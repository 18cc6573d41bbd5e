/*
 * Holds the command templates of the terminal and its history of sent commands. Add puts a command
 * in front and sets the cursor back to it; Take reads at the cursor and then moves it by a step,
 * modulo the count.
 */
#include "app/core/programmer/terminal.h"

#include "common/text.h"

namespace qz {

const std::array<CommandTemplate, 11> kCommandTemplates = {{
    {"Ping", "#status -o ping"},
    {"List Files", "#fs -o dir -d <directory>"},
    {"Execute Project", "#exec -o prj -f projects\\<myprj.qzp> -s <sites> --dmux <channel>"},
    {"Get System Errors", "#status -o get -p err -l 3 -v 0"},
    {"Get Site Errors", "#status -o get -p err -l 3 -v <site>"},
    {"Set Protection", "#sys -o set -p protection --password <password> --enable <yes/no>"},
    {"Set User", "#sys -o set -p user --name <admin/operator> --password <password>"},
    {"Decrypt/Encrypt", "#fs -o <dec/enc> --if <src_file> --of <dst_file>"},
    {"Get Volatile Memory", "#volatile -o read -s <site> -a <start address> -l <len>"},
    {"View Hex File", "#fs -o dump -f <filename> -a <offset> -l <len>"},
    {"Get File Checksum", "#fs -o get -f <filename> -p calc -r <MD5/CRC32>"},
}};

void CommandHistory::Add(std::string command) {
  constexpr std::string_view kPassword = "--password";
  // Everything behind the option goes, later options included: "--password abc --enable yes" is
  // kept as "--password ".
  if (const auto at = FindIgnoreCase(command, kPassword); at != command.npos)
    command.replace(at + kPassword.size(), command.npos, " ");
  commands_.push_front(std::move(command));
  if (commands_.size() > kMaximum) commands_.pop_back();
  cursor_ = 0;
}

std::string CommandHistory::Take(std::size_t step) {
  if (commands_.empty()) return {};
  const std::string command = commands_[cursor_];
  // With three commands, older steps by 1 (0, 1, 2, 0) and newer by 2 (0, 2, 1, 0).
  cursor_ = (cursor_ + step) % commands_.size();
  return command;
}

}  // namespace qz
