#include "app/core/programmer/system_info.h"

#include "app/core/programmer/comm.h"
#include "app/core/text/branding.h"
#include "app/core/text/wording.h"
#include "common/format.h"
#include "common/text.h"

namespace qz {
namespace {

constexpr Milliseconds kTimeout{10000};

}  // namespace

std::string FormatVersionTable(std::string_view answer, bool withNotice) {
  std::string table;
  for (const std::string_view line : Split(answer, '\n')) {
    // The first blank line ends the table; text behind it is ignored.
    if (Trim(line).empty()) break;
    auto fields = Tokens(Trim(line), "\",");
    // Short lines get empty fields, so the indexes 0 to 3 below are valid.
    fields.resize(4);
    const auto field = [&fields](std::size_t i) { return std::string(fields[i]); };
    table += Format("%-15s%-15s%-14s%s\n", field(0), field(2), field(3),
                    withNotice ? field(1) : std::string());
  }
  return table;
}

std::string BuildModelInfoText(Comm& comm, const Wording& wording) {
  const bool withNotice = NamesMaker(wording);
  bool linked = true;  // without an answer to one question, the others would only wait in vain
  const auto ask = [&](const char* command, const auto& show) {
    Reply reply;
    // Once false, `linked` keeps the call from being made again, so a silent programmer costs one
    // timeout, not four.
    linked = linked && comm.ExecuteWithCallback(command, reply, kTimeout);
    return linked && reply.status == '>' ? show(reply.text)
                                         : std::string("Could not retrieve system information.\n");
  };
  const auto value = [](const std::string& answer) { return ToUpper(Trim(answer)) + "\n"; };
  const auto versions = [withNotice](const std::string& answer) {
    return FormatVersionTable(answer, withNotice);
  };

  const std::string rule = Repeat("\u00AF", 128) + "\n";
  std::string text = BrandText("Quazel! Model Information", wording) + "\n" + rule;
  text += "Model code:    " + ask("#sys -o get -p model", value);
  text += "Serial number: " + ask("#sys -o get -p sn", value);
  text += "\nFirmware Versions\n" + rule + ask("#sys -o get -p ver -v sys", versions);
  text += "\nDriver Versions\n" + rule + ask("#sys -o get -p ver -v drivers", versions);
  return text;
}

}  // namespace qz
