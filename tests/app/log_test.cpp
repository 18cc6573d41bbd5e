/*
 * Checks the capped log kept in memory, the log that feeds a window and a file, and the hiding of
 * passwords in command texts. The capped log counts characters plus two for each line end and
 * gives up its oldest lines when the limit is passed. The Log object reads its settings at the
 * time of each call, so the tests change them while it is in use. Window and file are compared
 * separately, because a setting can silence one and not the other.
 */
#include "app/core/log/log.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "common/files.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::ElementsAre;
using testing::MatchesRegex;

TEST(CappedLog, DropsItsOldestLines) {
  CappedLog log;
  log.Append(kLogBlack, std::string(98, 'a'));  // 100 with the line end
  log.Append(kLogBlack, std::string(98, 'b'));
  // 100 + 100 + 29800 fills the log to exactly 30000, and nothing is dropped yet. Append answers
  // how many old lines had to go.
  EXPECT_EQ(log.Append(kLogNavy, std::string(29798, 'c')), 0u);
  EXPECT_EQ(log.Size(), CappedLog::kMaximumSize);
  EXPECT_EQ(log.Append(kLogPass, "\u00E9"), 1u);
  EXPECT_EQ(log.Lines().front().text.front(), 'b');
  // 30000 - 100 + 3: the accented letter counts as one character, not as its two UTF-8 bytes, plus
  // two for the line end.
  EXPECT_EQ(log.Size(), 29903u);
}

TEST(CappedLog, KeepsTheEndOfATextThatIsTooLong) {
  CappedLog log;
  log.Append(kLogBlack, "old");
  // The 1 is the line "old"; what is cut from the front of the new text itself is not counted.
  EXPECT_EQ(log.Append(kLogBlack, std::string(60000, 'a') + "end"), 1u);
  ASSERT_EQ(log.Lines().size(), 1u);
  EXPECT_EQ(log.Size(), CappedLog::kMaximumSize);
  EXPECT_TRUE(log.Lines()[0].text.ends_with("aend"));

  std::string lines;
  for (int i = 0; i < 20000; ++i) lines += "a\r\n";
  EXPECT_EQ(log.Append(kLogBlack, lines), 1u);
  EXPECT_LE(log.Size(), CappedLog::kMaximumSize);
  // The text is split at its line ends, and the cut leaves a whole line at the front, not a piece
  // of one.
  EXPECT_EQ(log.Lines()[0].text, "a");
}

TEST(Log, WritesWhatTheSettingsAskFor) {
  const TestFolder folder;
  Settings settings;
  settings.workspace = PathToUtf8(folder.Path());
  settings.logFileEnabled = true;
  Log log(settings);
  std::vector<std::string> shown;
  std::vector<LogColour> colours;
  log.SetWindow([&](LogColour colour, const std::string& line) {
    shown.push_back(line);
    colours.push_back(colour);
  });

  log.CommOperation("SendCommand", "#sys -o get -p model");
  log.CommReply('>', "h10004\n");
  log.CommReply('!', "");
  // The code 0 stands for a reply without a closing character. It is shown as it came, in the
  // colour of a failure.
  log.CommReply(0, "wait*");
  log.OperatorCommand("Ping Command");
  log.RunResult(kLogPass, "SITE #1:", "PASS");
  const std::string time = "[0-9]+-[0-9]+-[0-9]+ [0-9]+:[0-9]+:[0-9]+;";
  EXPECT_THAT(shown, ElementsAre(MatchesRegex(time + "SendCommand\\(#sys -o get -p model\\)"),
                                 "h10004\n>", "!", "wait*", MatchesRegex(time + "Ping Command "),
                                 MatchesRegex(time + "SITE #1: PASS")));
  EXPECT_THAT(colours,
              ElementsAre(kLogGrey, kLogDone, kLogFailure, kLogFailure, kLogBlack, kLogPass));
  std::string expected;
  for (const std::string& line : shown) {
    // Inside a reply a bare line feed becomes CR LF in the file, while the window gets it
    // unchanged.
    expected += (line == "h10004\n>" ? "h10004\r\n>" : line) + "\r\n";
  }
  EXPECT_EQ(ReadFile(folder / "mylog.txt"), expected);
  EXPECT_TRUE(CanBecomeLog(folder / "mylog.txt") && CanBecomeLog(folder / "new.txt"));
  ASSERT_TRUE(WriteFile(folder / "empty.txt", ""));
  EXPECT_TRUE(CanBecomeLog(folder / "empty.txt"));
  // A file with other contents is refused, as is a folder, so that choosing a log file by mistake
  // cannot spoil them.
  ASSERT_TRUE(WriteFile(folder / "a.hex", ":00000001FF\n"));
  EXPECT_FALSE(CanBecomeLog(folder / "a.hex") || CanBecomeLog(folder.Path()));

  log.DeleteFile();
  shown.clear();
  settings.logSerialCommands = settings.logOperatorCommands = false;
  log.CommOperation("SendCommand", "a");
  log.CommReply('>', "answer");
  log.OperatorCommand("b");
  // With both settings off the reply still reaches the file, but nothing reaches the window.
  EXPECT_EQ(ReadFile(folder / "mylog.txt"), "answer>\r\n");
  EXPECT_THAT(shown, ElementsAre());

  // Without a name the path would be the workspace folder itself, which must survive the deletion.
  settings.logFileName.clear();
  log.DeleteFile();  // not the workspace
  EXPECT_FALSE(log.AppendLine("dropped"));
  EXPECT_TRUE(std::filesystem::exists(folder.Path()));
}

TEST(Log, LineBehindACutOneStandsAlone) {
  const TestFolder folder;
  ASSERT_TRUE(WriteFile(folder / "log.txt", "first\r\ncut off"));
  // The missing line end is added before the new line; a new file gets no empty line at its start.
  EXPECT_TRUE(AppendToFile(folder / "log.txt", "next") && AppendToFile(folder / "new.txt", "a"));
  EXPECT_EQ(ReadFile(folder / "log.txt"), "first\r\ncut off\r\nnext\r\n");
  EXPECT_EQ(ReadFile(folder / "new.txt"), "a\r\n");
}

TEST(Log, HidesPasswords) {
  EXPECT_EQ(HidePasswords("#sys -o set -p protection --password secret --enable yes"),
            "#sys -o set -p protection --password **** --enable yes");
  EXPECT_EQ(HidePasswords("#sys -o set -p user --name admin --password secret"),
            "#sys -o set -p user --name admin --password ****");
  // A quoted value is hidden as a whole, including its space, and the blanks before a value are
  // kept.
  EXPECT_EQ(HidePasswords("--password \"two words\" -x --password  a"),
            "--password **** -x --password  ****");
  // Text directly behind the closing quote still belongs to the value, so the b must disappear as
  // well.
  EXPECT_EQ(HidePasswords("--password \"a\"b -x --password =a"),
            "--password **** -x --password ****");
  EXPECT_EQ(HidePasswords("--password"), "--password");
}

}  // namespace
}  // namespace qz
