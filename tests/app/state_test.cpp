/*
 * Checks the application's state layer without hardware: profile settings and rights read from an
 * in-memory store, the main view computed from a ProjectState, and talks with a programmer that a
 * script plays. The state tests fill a ProjectState, call one function and compare what comes out.
 * The session and protection tests use a ScriptedInstrument, whose Comm opens links to one
 * scripted programmer; they judge by the commands that arrived there and by the messages and waits
 * that ScriptedUi collected.
 */
#include <gmock/gmock.h>

#include <filesystem>

#include "app/core/log/log.h"
#include "app/core/programmer/comm.h"
#include "app/core/programmer/instrument.h"
#include "app/core/programmer/programmer_model.h"
#include "app/core/programmer/protected_mode.h"
#include "app/core/state/edition.h"
#include "app/core/state/main_view.h"
#include "common/files.h"
#include "tests/app/memory_settings_store.h"
#include "tests/app/scripted_link.h"
#include "tests/app/scripted_ui.h"
#include "tests/support/test_folder.h"

namespace qz {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// LoadSettings falls back to the program folder when the profile names no workspace, so the tests
// need a known folder here.
ProjectState FreshState() {
  ProjectState state;
  state.folders.program = "/opt/program";
  return state;
}

// The key counts only inside the General section. Section and key match in any letter case, and
// blanks around key and value are ignored.
TEST(Edition, ReadFromTheFileBesideTheProgram) {
  const TestFolder folder;
  // The folder has no ProjGen.cfg yet, and a missing file gives edition 0 just as a key outside
  // its section or a value that is no number does.
  EXPECT_EQ(ReadEdition(folder.Path()), 0);
  const std::pair<const char*, int> cases[] = {
      {"[General]\r\niProduct=3\r\n", 3},
      {"; line\n[Other]\niProduct=1\n[GENERAL]\n iproduct = 7 \n", 7},
      {"iProduct=2\n", 0},
      {"[General]\niProduct=x", 0}};
  for (const auto& [text, edition] : cases) {
    // Each case overwrites the same file, so ReadEdition has to read it anew on each call.
    ASSERT_TRUE(WriteFile(folder / "ProjGen.cfg", text));
    EXPECT_EQ(ReadEdition(folder.Path()), edition) << text;
  }
  EXPECT_STREQ(CompanyOfEdition(0), "Velmora");
  EXPECT_STREQ(CompanyOfEdition(1), "Dorlin Engineering");
  EXPECT_STREQ(CompanyOfEdition(7), "Pentrel Works");
}

// With an empty store each value comes from the fallbacks in LoadSettings. All sites start present
// and enabled and all rights are granted, so a first start is not locked down.
TEST(Settings, FreshProfileHasTheDefaults) {
  ProjectState state = FreshState();
  LoadSettings(MemorySettingsStore(), state);
  EXPECT_EQ(state.settings.workspace, "/opt/program");
  EXPECT_EQ(state.settings.logFileName, "mylog.txt");
  EXPECT_TRUE(state.settings.logShowWindow);
  EXPECT_FALSE(state.settings.logFileEnabled);
  EXPECT_FALSE(state.settings.window.IsSet());
  for (const auto& site : state.sites) EXPECT_TRUE(site.present && site.enabled);
  EXPECT_EQ(state.rights, AllRights());
}

// The key names are the format of existing profiles, odd spaces and underscores included. Changing
// one would lose the value a user has stored under it.
TEST(Settings, KeysOfTheProfileStandAsStored) {
  MemorySettingsStore store;
  store.SetText("Data", "Comm Port", "COM");
  store.SetText("Data", "Def_LAN Settings", "10.0.0.5:3000");
  store.SetNumber("Data", "SiteEnabled3", 0);
  store.SetNumber("Data", "Log_WindowBottom", 500);
  ProjectState state = FreshState();
  LoadSettings(store, state);
  EXPECT_EQ(state.settings.commPort, "COM");
  EXPECT_EQ(state.settings.defaultLan, "10.0.0.5:3000");
  // Keys count sites from 1 and the array from 0, so SiteEnabled3 lands in sites[2].
  EXPECT_FALSE(state.sites[2].enabled);
  EXPECT_EQ(state.settings.logWindow.bottom, 500);

  state.settings.logFileName = "";
  state.settings.windowMaximized = true;
  SaveSettings(state, store);
  // The fallback "x" would come back if the key were not written, so an emptied name has to be
  // saved as an empty text. Otherwise the next load would bring the default name back.
  EXPECT_EQ(store.Text("Data", "Log_FileName", "x"), "");
  EXPECT_EQ(store.Number("Data", "WindowMaximized", 0), 1);
  EXPECT_EQ(store.Number("Data", "SiteEnabled3", 1), 0);
  // Getting the fallback back shows that SaveSettings did not create the interface password's key.
  // Saving ordinary settings must leave that key alone.
  EXPECT_EQ(store.Text("UI_Access", "UI_PSW", "untouched"), "untouched");
}

// UI_ERASE is stored from the start, yet the first load still grants UI_PROGRAM because restricted
// mode is off. Once UI_RESTRICT_MODE is 1 the stored rights apply, and a right without a key
// counts as refused.
TEST(AccessRights, OnlyRestrictedModeTakesTheStoredRights) {
  MemorySettingsStore store;
  store.SetNumber("UI_Access", "UI_ERASE", 1);
  ProjectState state = FreshState();
  LoadSettings(store, state);
  EXPECT_TRUE(state.rights[UI_PROGRAM]);

  store.SetNumber("UI_Access", "UI_RESTRICT_MODE", 1);
  LoadSettings(store, state);
  EXPECT_TRUE(state.rights[UI_ERASE]);
  EXPECT_FALSE(state.rights[UI_PROGRAM]);
}

// Empty passwords and those with a blank, #, @ or ! fail even under the looser interface rule. The
// programmer rule also refuses double quotes and line breaks.
TEST(AccessRights, PasswordRule) {
  for (const char* bad : {"", "a b", "a#", "@a", "a!"}) {
    EXPECT_FALSE(IsValidPassword(bad, PasswordUse::Interface)) << bad;
  }
  EXPECT_TRUE(IsValidPassword("0123456789abcdef", PasswordUse::Programmer));
  // Only a programmer's password gets into a command line.
  EXPECT_TRUE(IsValidPassword("a\"b", PasswordUse::Interface));
  EXPECT_FALSE(IsValidPassword("a\"b", PasswordUse::Programmer));
  EXPECT_FALSE(IsValidPassword("a\nb", PasswordUse::Programmer));
}

// Since each digest has its own salt, two digests of one password differ. Comparing digests for
// equality therefore proves nothing; a check has to go through PasswordMatches.
TEST(AccessRights, DigestIsSaltedAndHidesThePassword) {
  const std::string first = MakePasswordDigest("secret"), second = MakePasswordDigest("secret");
  EXPECT_NE(first, second);
  EXPECT_THAT(first, Not(HasSubstr("secret")));
  EXPECT_TRUE(IsPasswordDigest(first));
  EXPECT_TRUE(PasswordMatches("secret", first));
  EXPECT_FALSE(PasswordMatches("Secret", first));
  // The digest itself, typed as a password, must not match. A value recognised as a digest is thus
  // never compared as plain text.
  EXPECT_FALSE(PasswordMatches(first, first));
  // Old profiles hold the password itself.
  EXPECT_FALSE(IsPasswordDigest("secret"));
  EXPECT_TRUE(PasswordMatches("secret", "secret"));
}

// The same number gives different names by edition: 0x10008 is QZ-PRG08A in edition 0 and
// VXC_GP_08 in edition 1. A name in the third argument wins in edition 0 but is ignored in edition
// 1. A number the edition does not know gives an empty model.
TEST(ProgrammerModel, AnswerIsReadByEdition) {
  EXPECT_EQ(ModelFromAnswer(0x10008, 0, ""), "QZ-PRG08A");
  EXPECT_EQ(ModelFromAnswer(0x20001, 0, ""), "Nimbo1");
  EXPECT_EQ(ModelFromAnswer(0x10003, 0, ""), "");
  EXPECT_EQ(ModelFromAnswer(0x10008, 0, "TF-808B"), "TF-808B");
  EXPECT_EQ(ModelFromAnswer(0x10008, 1, "TF-808B"), "VXC_GP_08");
  EXPECT_EQ(ModelFromAnswer(0x20001, 1, ""), "");
  EXPECT_EQ(ModelFromAnswer(0x10001, 2, ""), "");
}

TEST(ProgrammerModel, SmallerModelDisablesTheSitesItLacks) {
  ProjectState state;
  for (auto& site : state.sites) site.present = site.enabled = true;
  // Stands for a site switched off by hand; a change of model must not switch it on again.
  state.sites[0].enabled = false;
  state.settings.model = "QZ-PRG02A";
  SetSitesOfModel(state);
  EXPECT_FALSE(state.sites[0].enabled);
  EXPECT_TRUE(state.sites[1].enabled);
  EXPECT_FALSE(state.sites[2].present || state.sites[2].enabled);
  state.settings.model = "QZ-PRG08A";
  // Going back to the larger model makes the third site present again but leaves it disabled,
  // because its earlier enabled flag was cleared and is not remembered.
  SetSitesOfModel(state);
  EXPECT_TRUE(state.sites[2].present);
  EXPECT_FALSE(state.sites[2].enabled);
}

// The sign is chosen by rank: without a project a site shows as Absent, a disabled site stays
// Disabled even during a run, and Running hides the result of the run before.
TEST(MainView, SitesFollowRunAndFlags) {
  ProjectState state;
  state.settings.model = "QZ-PRG04A";
  state.settings.commPort = "LAN";
  for (auto& site : state.sites) site = {true, true, RunStatus::None, {}};
  EXPECT_EQ(MakeMainView(state).sites[0].sign, SiteSign::Absent);  // no project yet

  state.project.present = true;
  state.sites[0].status = RunStatus::Passed;
  state.sites[1].status = RunStatus::Failed;
  state.sites[3].enabled = false;
  state.sites[4].present = false;
  auto sites = MakeMainView(state).sites;
  EXPECT_EQ(sites[0].sign, SiteSign::Passed);
  EXPECT_TRUE(sites[1].hasDetails());
  EXPECT_EQ(sites[2].sign, SiteSign::Ready);
  EXPECT_EQ(sites[3].sign, SiteSign::Disabled);
  // A disabled site is still active in the view, while one that is not present is inactive.
  EXPECT_TRUE(sites[3].active);
  EXPECT_FALSE(sites[4].active);

  state.running = true;
  sites = MakeMainView(state).sites;
  EXPECT_EQ(sites[1].sign, SiteSign::Running);
  // Site 1 still holds Failed from before, but its details are withheld while a run is going on.
  EXPECT_FALSE(sites[1].hasDetails());
  EXPECT_EQ(sites[3].sign, SiteSign::Disabled);
}

TEST(MainView, TextsAndDemultiplexer) {
  ProjectState state;
  auto view = MakeMainView(state);
  // Joining the three texts checks in one go that nothing but dashes is shown before the first
  // run.
  EXPECT_EQ(view.total + view.success + view.failure, "------");
  EXPECT_EQ(view.projectText, "No project file");
  EXPECT_EQ(view.linkText, "No Quazel! model selected");

  // The order is total, failures, successes, as the expected texts below show.
  state.statistics = {3, 1, 2};
  state.project.path = "/w/projects/a.qzp";
  state.settings.model = "QZ-PRG02A";
  state.settings.commPort = "USB";
  state.settings.extModule = "QZ-DM2X4A";
  view = MakeMainView(state);
  EXPECT_EQ(view.total, "3       ");
  // Counts are padded to eight characters before the percentage. Two of three is 66.7%, cut to 66,
  // and failures show 34 rather than 33, so the two add up to 100.
  EXPECT_EQ(view.success, "2        (66%)");
  EXPECT_EQ(view.failure, "1        (34%)");
  EXPECT_EQ(view.projectText, "Project file: /w/projects/a.qzp");
  EXPECT_EQ(view.linkText, "QZ-PRG02A | USB");
  EXPECT_EQ(view.demuxChannels, 4);

  // The extension module stays set, but this model shows no demultiplexer. Going back to QZ-PRG02A
  // below shows it again without choosing the module anew.
  state.settings.model = "TF-808B";
  state.settings.commSettings = "COM5";
  view = MakeMainView(state);
  EXPECT_FALSE(view.showDemux);
  // The third part appears only when commSettings is filled; above, with none, the text ended
  // after USB.
  EXPECT_EQ(view.linkText, "TF-808B | USB | COM5");
  state.settings.model = "QZ-PRG02A";
  EXPECT_TRUE(MakeMainView(state).showDemux);
}

// Wires a real Comm to a scripted programmer. Members are built in the order written, so settings
// and log exist before comm receives them. The factory captures this, so an object must not be
// copied or moved. Every link it makes talks to the same programmer, whose command list thus
// outlives a single link.
struct ScriptedInstrument {
  ScriptedProgrammer programmer;
  Settings settings;
  Log log{settings};
  Comm comm{[this] { return std::make_unique<ScriptedLink>(programmer); }, log, {}};
};

TEST(InstrumentSession, ChecksWhatTheCommandNeedsAndCloses) {
  ScriptedInstrument instrument;
  ScriptedProgrammer& programmer = instrument.programmer;
  ScriptedUi ui;
  const auto session = [&](LinkNeed need) {
    programmer.commands.clear();
    // The session is a temporary that ends with this statement, so the check below sees the link
    // after the destructor has run.
    const bool ready =
        static_cast<bool>(InstrumentSession(instrument.comm, instrument.settings, need, ui));
    EXPECT_FALSE(programmer.open);
    return ready;
  };
  EXPECT_TRUE(session(LinkNeed::PingAndClock));
  // The clock takes two #time commands after the ping; with LinkNeed::Ping they are not needed.
  EXPECT_THAT(programmer.commands,
              ElementsAre("#status -o ping", StartsWith("#time"), StartsWith("#time")));
  EXPECT_TRUE(ui.messages.empty());
  EXPECT_THAT(ui.waits, ElementsAre("Connecting to instrument...", ""));

  programmer.refused = "#time";
  EXPECT_FALSE(session(LinkNeed::PingAndClock));
  // This replaces "#time" as the refused command, so now the ping itself fails.
  programmer.refused = "#status";
  EXPECT_FALSE(session(LinkNeed::Ping));
  programmer.connects = false;
  EXPECT_FALSE(session(LinkNeed::Ping));
  // Without a connection no command may be sent. The lambda cleared the list first, so nothing
  // from the earlier sessions is left in it.
  EXPECT_TRUE(programmer.commands.empty());
  // Messages are not cleared between sessions: three failures give one message each, in the order
  // they happened.
  EXPECT_THAT(ui.messages,
              ElementsAre("Could not set the date/time of the instrument.",
                          "Could not communicate with the instrument.",
                          "Could not connect with the instrument. Check communication settings "
                          "and retry."));
}

// These texts key the scripted replies and also serve as refused commands, so they have to match
// what SwitchProtectedMode sends.
constexpr char kGetLevel[] = "#sys -o get -p protection";
constexpr char kGetUser[] = "#sys -o get -p user";

// One talk with the programmer: what it answers or refuses, and what the user, the log and the
// command list should then show.
struct ProtectionCase {
  // Becomes part of the test's name in gtest, so it must be unique and hold only letters, digits
  // or underscores.
  const char* name;
  const char* level;
  // The mode asked for in the dialog: admin if true, operator if false.
  bool admin;
  const char* user;     // that the programmer answers
  const char* refused;  // command that it refuses
  const char* message;
  // What SwitchProtectedMode returns; empty if the protection did not change.
  const char* logged;
  // How many commands arrive, which shows at what step the talk stopped.
  std::size_t commands;
};

class ProtectedMode : public testing::TestWithParam<ProtectionCase> {};

TEST_P(ProtectedMode, TellsWhatTheProgrammerAnswered) {
  const auto& test = GetParam();
  ScriptedInstrument instrument;
  ScriptedProgrammer& programmer = instrument.programmer;
  programmer.replies = {{kGetLevel, {test.level, '>'}}, {kGetUser, {test.user, '>'}}};
  programmer.refused = test.refused;
  // SwitchProtectedMode takes an open Comm; unlike the session test, nothing else here opens it.
  instrument.comm.Open(instrument.settings);
  ScriptedUi ui;
  // Both dialogs answer at once with the same password; no row covers a cancelled dialog.
  const ProtectedModeDialogs dialogs = {[&] {
                                          return ProtectionRequest{"pw", test.admin};
                                        },
                                        [] { return std::optional<std::string>("pw"); }};
  EXPECT_EQ(SwitchProtectedMode(instrument.comm, ui, dialogs), test.logged);
  EXPECT_THAT(ui.messages, ElementsAre(test.message));
  EXPECT_EQ(programmer.commands.size(), test.commands);
}

// Level 00 leads to switching protection on: read the level, set protection, log in if admin is
// wanted, read the user. That makes 4 commands for admin and 3 for operator. Level 02 leads to
// leaving, where the login comes before protection is switched off: wrongPassword stops at 2
// commands with nothing to log. If a later step fails, the log text still tells that protection
// changed, as in noLogin and stillAdmin.
INSTANTIATE_TEST_SUITE_P(
    Cases, ProtectedMode,
    testing::Values(
        ProtectionCase{"admin", "level 00\n", true, "admin\n", "",
                       "The programmer has been set in admin mode",
                       "admin mode (protection enabled)", 4},
        ProtectionCase{"operator", "level 00", false, "Operator", "",
                       "The programmer has been set in operator mode",
                       "operator mode (protection enabled)", 3},
        ProtectionCase{"wrongUser", "level 00", true, "operator", "", "Set Admin Mode Error",
                       "protection enabled", 4},
        ProtectionCase{"noLogin", "level 00", true, "", "#sys -o set -p user",
                       "Set Admin Mode Error", "protection enabled", 3},
        ProtectionCase{"noUser", "level 00", false, "", kGetUser,
                       "Could not communicate with the instrument.", "protection enabled", 3},
        ProtectionCase{"noProtection", "level 00", true, "", "#sys -o set -p protection",
                       "Set Protection Password Error", "", 2},
        ProtectionCase{"leave", "LEVEL 02\n", true, "none", "",
                       "The programmer has been set in normal mode (protection disabled)",
                       "normal mode (protection disabled)", 4},
        ProtectionCase{"stillAdmin", "level 02", true, "admin", "", "Set Protection Password Error",
                       "protection disabled", 4},
        ProtectionCase{"wrongPassword", "level 02", true, "", "#sys -o set -p user",
                       "Set Admin Mode Error", "", 2},
        ProtectionCase{"noAnswer", "", true, "", kGetLevel,
                       "Could not communicate with the instrument.", "", 1}),
    [](const auto& row) { return std::string(row.param.name); });

}  // namespace
}  // namespace qz
