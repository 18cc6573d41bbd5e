// Plays the conversations in golden/ with the drivers: "> " starts a question, the lines below it
// are the answer that the driver must give. Blank lines and lines that begin with "## " are kept.
// golden/README.md tells the questions.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <functional>
#include <map>

#include "common/dynamic_library.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "drivers/framework/driver_exports.h"

namespace qz {
namespace {

// Gives the function's pointer and doesn't call it, so that callers can test for an export that
// may be missing. It works inside Conversation, as it uses library_.
#define FIND(function) library_.Find<decltype(function)>(#function)

// ReceiveLine gets nothing but the line, so the place to collect in is passed through this
// pointer. Emitted sets it before each call to the driver.
std::string* receivedLines;

// An empty line and blanks at a line's end would not be seen: such a line stands in quotes.
std::string Visible(const std::string& line) {
  // A line of "ab" and a blank is shown with quotes around it, "ab" alone without them. An empty
  // line becomes two quotes.
  return line.empty() || line.back() == ' ' ? '"' + line + '"' : line;
}

int QZ_DRV_CALL ReceiveLine(const char16_t* line) {
  *receivedLines += Visible(ToUtf8(line)) + '\n';
  return 1;
}

class Conversation {
 public:
  explicit Conversation(const std::filesystem::path& library) : library_(library) {}

  bool IsOpen() const { return static_cast<bool>(library_); }

  // The word before the first blank picks the member, the rest is its argument: "set a=b c" calls
  // Set with "a=b c". State that a question leaves in the driver, such as a loaded device, is
  // there for the next one.
  std::string Ask(const std::string& question) {
    static const std::map<std::string, std::string (Conversation::*)(const std::string&)> kAnswers{
        {"ask", &Conversation::Info},          {"check", &Conversation::Check},
        {"commands", &Conversation::Commands}, {"connector", &Conversation::Connector},
        {"controls", &Conversation::Controls}, {"devices", &Conversation::Devices},
        {"exports", &Conversation::Exports},   {"get", &Conversation::Get},
        {"lines", &Conversation::Lines},       {"load", &Conversation::Load},
        {"memories", &Conversation::Memories}, {"operation", &Conversation::Operation},
        {"memory", &Conversation::Memory},     {"requirements", &Conversation::Requirements},
        {"set", &Conversation::Set},           {"settings", &Conversation::Settings},
        {"signal", &Conversation::Signal},     {"signals", &Conversation::Signals}};
    // Without a blank, find gives npos, which min turns into the question's size. For "load" both
    // blank and the start below become 4, and substr returns an empty argument; a start past the
    // end would throw.
    const std::size_t blank = std::min(question.find(' '), question.size());
    const auto answer = kAnswers.find(question.substr(0, blank));
    if (answer == kAnswers.end()) return "no such question\n";
    return (this->*answer->second)(question.substr(std::min(blank + 1, question.size())));
  }

 private:
  using Text = std::array<char16_t, kDriverAnswerSize>;

  // Any result but 0 counts as success. For 0 the driver is asked for its last message, so this
  // must run before another call to the driver can replace it. Callers that already know of the
  // failure pass 0 themselves.
  std::string Result(int result) {
    Text error{};
    if (result != 0) return "ok\n";
    FIND(QZ_DRV_GetLastErrorMessage)(error.data(), int(error.size()));
    return error[0] == 0 ? "refused without a message\n" : "error: " + ToUtf8(error.data()) + '\n';
  }

  // Texts with the indexes 0, 1, ... until the first empty one.
  template <typename Read>
  static std::vector<std::string> List(Read read) {
    std::vector<std::string> texts;
    for (int i = 0; i < 1000; ++i) {
      // A new zeroed buffer for each index: a call that writes nothing then ends the list instead
      // of repeating the text before. The limit of 1000 stops a list that never comes to an empty
      // text.
      Text out{};
      read(i, out.data());
      if (out[0] == 0) break;
      texts.push_back(ToUtf8(out.data()));
    }
    return texts;
  }

  static std::string Join(const std::vector<std::string>& texts, const char* separator) {
    std::string joined;
    for (const std::string& text : texts) joined += (joined.empty() ? "" : separator) + text;
    return joined;
  }

  // Splits at the first separator: "a=b=c" gives "a" and "b=c". Without one, the whole text is the
  // first half and the second is empty.
  static std::pair<std::string, std::string> Halves(const std::string& text, char separator) {
    const std::size_t at = std::min(text.find(separator), text.size());
    return {text.substr(0, at), text.substr(std::min(at + 1, text.size()))};
  }

  std::string Devices(const std::string&) {
    std::string lines;
    DeviceListRecord device{};
    for (int i = 0; FIND(QZ_DRV_GetDeviceList)(i, device.manufacturer, device.deviceCode,
                                               device.reserved, device.library, device.deviceType);
         ++i) {
      lines += Format("%s %s, %s, %s\n", ToUtf8(device.manufacturer), ToUtf8(device.deviceCode),
                      ToUtf8(device.library), ToUtf8(device.deviceType));
    }
    return lines;
  }

  std::string Exports(const std::string&) {
    std::string names;
    for (const char* name : {"QZ_DRV_DEV_GetMemoryInfo", "QZ_DRV_PROG_CMD_GetDeviceInfo",
                             "QZ_DRV_CNT_GetLayout", "QZ_DRV_CNT_GetMaxSites"}) {
      // The type void() serves just to ask whether the name is there; nothing is called through
      // it.
      if (library_.Find<void()>(name)) names += std::string(name) + '\n';
    }
    return names;
  }

  std::string Load(const std::string& device) {
    const auto [manufacturer, code] = Halves(device, ' ');
    return Result(
        FIND(QZ_DRV_LoadDevice)(ToUtf16(manufacturer).c_str(), ToUtf16(code).c_str(), u""));
  }

  std::string Controls(const std::string&) {
    std::string lines;
    for (const std::string& group :
         List([&](int i, char16_t*out) { return FIND(QZ_DRV_CONF_GetGroupName)(i, out); })) {
      const std::u16string key = ToUtf16(group);
      Text notes{};
      FIND(QZ_DRV_CONF_GetGroupNotes)(key.c_str(), notes.data());
      lines += Format("[%s]%s\n", group,
                      ToUtf8(notes.data()) == group ? "" : " " + ToUtf8(notes.data()));
      for (const std::string& name : List([&](int i, char16_t*out) {
             return FIND(QZ_DRV_CONF_GetGroupValueList)(key.c_str(), i, out);
           })) {
        lines += Control(ToUtf16(name));
      }
    }
    return lines;
  }

  std::string Control(const std::u16string& name) {
    Text caption{}, value{}, notes{};
    // -1 marks a number that the driver didn't write. The tests below treat it as not 0, so an
    // unwritten freeText reads as free text.
    int type = -1, freeText = -1;
    FIND(QZ_DRV_CONF_GetCaption)(name.c_str(), caption.data());
    FIND(QZ_DRV_CONF_GetValue)(name.c_str(), value.data());
    FIND(QZ_DRV_CONF_GetNotes)(name.c_str(), notes.data());
    FIND(QZ_DRV_CONF_GetControlType)(name.c_str(), &type);
    // Each call passes &freeText along with the text, so the list must be read before the lines
    // that use freeText.
    const std::vector<std::string> values = List([&](int i, char16_t* out) {
      return FIND(QZ_DRV_CONF_GetControlList)(name.c_str(), i, out, &freeText);
    });
    std::string lines =
        Format("%s = %s | %s", ToUtf8(name), ToUtf8(value.data()), ToUtf8(caption.data()));
    // Types other than 0 show "free text" or, if that isn't allowed, the values to choose from.
    // For type 0 free text is taken as normal, and just its lack is told.
    if (type != 0) lines += " | " + (freeText ? "free text" : Join(values, ", "));
    if (type == 0 && !freeText) lines += " | no free text";
    lines += '\n';
    const std::string noteText = ToUtf8(notes.data());
    if (!noteText.empty()) {
      for (std::string_view line : Split(noteText, '\n'))
        lines += "    " + std::string(line) + '\n';
    }
    return lines;
  }

  std::string Set(const std::string& assignment) {
    const auto [name, value] = Halves(assignment, '=');
    return Result(FIND(QZ_DRV_CONF_SetValue)(ToUtf16(name).c_str(), ToUtf16(value).c_str()));
  }

  std::string Get(const std::string& name) {
    Text value{};
    const int result = FIND(QZ_DRV_CONF_GetValue)(ToUtf16(name).c_str(), value.data());
    // An empty value is shown as two quotes, a refused name as the driver's error.
    return result ? Visible(ToUtf8(value.data())) + '\n' : Result(0);
  }

  std::string Settings(const std::string&) {
    return Emitted([&] { return FIND(QZ_DRV_DEV_GetPrjSettingStrings)(ReceiveLine); });
  }

  std::string Lines(const std::string&) {
    return Emitted([&] { return FIND(QZ_DRV_PROG_CMD_GetPrjCommandStrings)(ReceiveLine); });
  }

  template <typename Emit>
  std::string Emitted(Emit emit) {
    std::string lines;
    // This points to a local variable: the driver must call ReceiveLine before emit returns, not
    // later. Lines that came before a failure stay in front of the error.
    receivedLines = &lines;
    return emit() ? lines : lines + Result(0);
  }

  std::vector<std::string> Names(const std::string& operation) {
    const std::u16string group = ToUtf16(operation);
    return List([&](int i, char16_t* out) {
      return FIND(QZ_DRV_PROG_CMD_GetCmdListFromOpGroup)(group.c_str(), i, out);
    });
  }

  std::string Operation(const std::string& operation) { return Join(Names(operation), " ") + '\n'; }

  std::string Memory(const std::string& memory) {
    const std::u16string group = ToUtf16(memory);
    return Join(List([&](int i, char16_t* out) {
                  return FIND(QZ_DRV_PROG_CMD_GetCmdListFromMemGroup)(group.c_str(), i, out);
                }),
                " ") +
           '\n';
  }

  std::string Commands(const std::string&) {
    std::string lines;
    for (const std::string& name : Names("")) {
      Text caption{};
      int checked = 0;
      FIND(QZ_DRV_PROG_CMD_GetCaption)(ToUtf16(name).c_str(), caption.data());
      FIND(QZ_DRV_PROG_CMD_GetCheck)(ToUtf16(name).c_str(), &checked);
      lines += Format("%s %s | %s", checked ? "[x]" : "[ ]", name, ToUtf8(caption.data()));
      // A driver without the export gives an empty tag, and the column is left out.
      const std::string tag = Query("GET_TAG_PROGCMD", name);
      lines += (tag.empty() ? "" : " | " + tag) + '\n';
    }
    return lines;
  }

  // "CONNECT" ticks one command, "-CONNECT" takes the tick away, "" ticks all.
  std::string Check(const std::string& command) {
    const bool off = command.starts_with('-');
    int result = 1;
    for (const std::string& name :
         command.empty() ? Names("") : std::vector{command.substr(off ? 1 : 0)}) {
      // With & one refusal makes the whole result 0, yet the loop still goes on with the remaining
      // commands.
      result &= FIND(QZ_DRV_PROG_CMD_SetCheck)(ToUtf16(name).c_str(), off ? 0 : 1);
    }
    return Result(result);
  }

  // Three outcomes come back as one text: nothing if the driver doesn't export the function, the
  // answer, or the text of Result, which ends with a line break.
  std::string Query(const std::string& query, const std::string& argument) {
    const auto ask = FIND(QZ_DRV_PROG_CMD_GetDeviceInfo);
    if (!ask) return "";
    Text answer{};
    const int result = ask(ToUtf16(query).c_str(), ToUtf16(argument).c_str(), answer.data());
    return result ? ToUtf8(answer.data()) : Result(0);
  }

  std::string Info(const std::string& question) {
    const auto [query, argument] = Halves(question, ' ');
    const std::string answer = Query(query, argument);
    // An answer that already ends its line, as the error text from Query does, is taken as it is.
    return answer.ends_with('\n') ? answer : Visible(answer) + '\n';
  }

  std::string Memories(const std::string&) {
    const std::string names = Query("GET_MEM_AREA_NAME", "");
    std::string lines = Visible(names) + '\n';
    // For each name between the ";" the details are asked in a fixed order. An empty answer gives
    // no line, so a transcript lists just the details that the driver has.
    for (std::string_view area : Tokens(names, ";")) {
      for (const char* query :
           {"DESCRIPTION", "SECTOR_RANGE", "SOURCE_ADDRESS", "BITSIZE", "CHECKSUM"}) {
        const std::string answer = Query(std::string("GET_MEM_AREA_") + query, std::string(area));
        if (!answer.empty()) lines += Format("%s %s: %s\n", area, query, Visible(answer));
      }
    }
    return lines;
  }

  std::string Requirements(const std::string&) {
    std::array<char16_t, 10000> text{};
    const int result = FIND(QZ_DRV_DEV_GetMemoryInfo)(text.data(), int(text.size()));
    std::string lines = ToUtf8(text.data());
    // Transcripts have plain line breaks, so the carriage returns go. The last line break goes
    // too, or an empty piece after it could be shown as a quoted empty line.
    std::erase(lines, '\r');
    if (lines.ends_with('\n')) lines.pop_back();
    std::string shown;
    for (std::string_view line : Split(lines, '\n')) shown += Visible(std::string(line)) + '\n';
    return result ? shown : Result(0);
  }

  std::string Signals(const std::string&) {
    std::string lines;
    for (const char* signal : {"SxL01", "SxL02", "SxL03", "SxL04", "SxL05", "SxL06", "SxL07",
                               "SxPPS", "SxGND", "SxRLY"}) {
      lines += Signal(signal);
    }
    return lines;
  }

  std::string Signal(const std::string& signal) {
    Text name{}, description{};
    FIND(QZ_DRV_CNT_GetSignal)(ToUtf16(signal).c_str(), name.data(), description.data());
    const std::string text = ToUtf8(description.data());
    return signal + ": " + ToUtf8(name.data()) + (text.empty() ? "" : " | " + text) + '\n';
  }

  std::string Connector(const std::string&) {
    int layout = -1, sites = -1;
    // Both exports are tested first, since a call through a null pointer would crash the test.
    if (!FIND(QZ_DRV_CNT_GetLayout) || !FIND(QZ_DRV_CNT_GetMaxSites)) return "not exported\n";
    FIND(QZ_DRV_CNT_GetLayout)(&layout);
    FIND(QZ_DRV_CNT_GetMaxSites)(&sites);
    return Format("layout %d, %d sites\n", layout, sites);
  }

  DynamicLibrary library_;
};

class Transcript : public testing::TestWithParam<std::filesystem::path> {};

// The driver that a transcript is about: its folder has the driver's name. With a database of the
// same name beside it, the driver has the devices of that database.
std::filesystem::path DriverOf(const std::filesystem::path& transcript) {
  const std::string driver = transcript.parent_path().filename().string();
  const std::string suffix = DynamicLibrary::Suffix();
  // For x/y.txt with y.ini beside it, the library is x_y in QZ_MADE_UP_FOLDER, otherwise x in
  // QZ_DRIVER_FOLDER.
  if (std::filesystem::exists(std::filesystem::path(transcript).replace_extension("ini"))) {
    return std::filesystem::path(QZ_MADE_UP_FOLDER) /
           (driver + "_" + transcript.stem().string() + suffix);
  }
  return std::filesystem::path(QZ_DRIVER_FOLDER) / (driver + suffix);
}

// Writes the transcript anew: it copies the questions, blank lines and headings, puts the driver's
// present answers behind the questions and drops the recorded ones. Comparing the whole text then
// also finds answers with lines missing or too many.
TEST_P(Transcript, MatchesTheDriver) {
  Conversation conversation(DriverOf(GetParam()));
  ASSERT_TRUE(conversation.IsOpen()) << DriverOf(GetParam());
  const std::string expected = ReadFile(GetParam()).value();
  std::string actual;
  // The last line break is cut off, as each kept line gets one back below; an empty piece after it
  // would add a blank line too many.
  for (std::string_view line :
       Split(std::string_view(expected).substr(0, expected.rfind('\n')), '\n')) {
    const bool question = line.starts_with("> ");
    if (question || line.empty() || line.starts_with("## ")) actual += std::string(line) + '\n';
    if (question) actual += conversation.Ask(std::string(line.substr(2)));
  }
  EXPECT_EQ(actual, expected);
}

std::vector<std::filesystem::path> Transcripts() {
  std::vector<std::filesystem::path> files;
  for (const auto& entry : std::filesystem::recursive_directory_iterator(QZ_GOLDEN_FOLDER)) {
    if (entry.path().extension() == ".txt") files.push_back(entry.path());
  }
  // The directory gives its files in no fixed order; sorting keeps the order of the tests the same
  // from run to run.
  std::ranges::sort(files);
  return files;
}

INSTANTIATE_TEST_SUITE_P(Golden, Transcript, testing::ValuesIn(Transcripts()),
                         [](const auto& file) {
                           std::string name = file.param.parent_path().filename().string() + "_" +
                                              file.param.stem().string();
                           // GoogleTest takes just letters, digits and underscores in a test's
                           // name: x/a-b.txt becomes x_a_b. Names must differ, so x/a-b.txt and
                           // x/a_b.txt can't stand together. The unsigned char keeps negative
                           // values from isalnum.
                           std::ranges::replace_if(
                               name, [](unsigned char c) { return !std::isalnum(c); }, '_');
                           return name;
                         });

}  // namespace
}  // namespace qz
