#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "app/windows/main_window.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

using State = const ProjectState&;
using Id = CommandId;

bool LinkConfigured(State state) {
  return state.LinkConfigured();
}
bool ProjectReady(State state) {
  return state.ProjectReady();
}

template <Right right>
bool Granted(State state) {
  return state.rights[right];
}

template <ProjectStep step, Right right>
bool StepReady(State state) {
  return state.ProjectReady() && state.project.HasStep(step) && state.rights[right];
}

template <ProjectStep step>
void RunStep(CommandContext& context) {
  RunProjectStep(context, step);
}

bool WizardReady(State state) {
  return state.project.present && !state.project.wizardDisabled;
}

constexpr Command Separator(Menu menu) {
  return {.id = Id::Separator, .menu = menu, .text = ""};
}

// clang-format off
const Command kCommands[] = {
    {.id = Id::NewProject, .menu = Menu::File, .text = "&New Project\tCtrl+N", .icon = "new",
     .caption = "New", .enabled = Granted<UI_NEW_PROJECT>, .changesProject = true,
     .run = NewProject},
    {.id = Id::OpenProject, .menu = Menu::File, .text = "&Open Project\tCtrl+O", .icon = "open",
     .caption = "Open", .tip = "Load Project", .enabled = Granted<UI_OPEN_PROJECT>,
     .changesProject = true, .run = OpenProjectFile},
    Separator(Menu::File),
    {.id = Id::Exit, .menu = Menu::File, .text = "E&xit\tCtrl+Q", .icon = "exit", .log = "Exit",
     .run = [](CommandContext& context) { context.window.close(); }},

    {.id = Id::HardwareModel, .menu = Menu::Settings, .text = "Select Hardware Model", .icon = "model",
     .caption = "HW Model", .enabled = Granted<UI_HW_MODEL>, .changesProject = true,
     .run = SelectHardwareModel},
    {.id = Id::HardwareSettings, .menu = Menu::Settings, .text = "&Hardware Settings\tF2", .icon = "hardware",
     .caption = "HW Settings",
     .enabled = [](State state) {
       const Rights& rights = state.rights;
       return state.LinkConfigured() && (rights[UI_OS_FIRMWARE] || rights[UI_HARDWARE_TEST] ||
                                         rights[UI_STANDALONE_PRJ] || rights[UI_HW_MODEL]);
     },
     .log = "Edit Hardware Settings", .link = LinkNeed::PingAndClock,
     .run = EditHardwareSettings},
    {.id = Id::MiscSettings, .menu = Menu::Settings, .text = "&Miscellaneous Settings", .icon = "options",
     .caption = "Options",
     .enabled = [](State state) {
       return state.rights[UI_WORKSPACE] || state.rights[UI_PROGRAMMING_SITE];
     },
     .log = "Open Miscellaneous Settings Window", .changesProject = true, .run = EditMiscSettings},

    {.id = Id::EditProject, .menu = Menu::Project, .text = "Project &Wizard\tF3", .icon = "wizard",
     .caption = "Edit", .tip = "Project Settings Wizard",
     .enabled = [](State state) { return WizardReady(state) && state.rights[UI_EDIT_PROJECT]; },
     .log = "Edit Project Settings:", .logsProject = true, .changesProject = true,
     .run = EditProject},
    {.id = Id::MemoryMap, .menu = Menu::Project, .text = "&Memory Maps Analysis", .icon = "analysis",
     .caption = "Analysis", .enabled = WizardReady, .log = "Open Memory Map Analysis Window",
     .run = AnalyseMemoryMaps},
    {.id = Id::Connections, .menu = Menu::Project, .text = "Show &ISP Connections", .icon = "connections",
     .caption = "Connections",
     .enabled = [](State state) {
       return state.ProjectReady() && WizardReady(state) && !FindModel(state.settings.model).sockets;
     },
     .run = ShowIspConnections},
    Separator(Menu::Project),
    {.id = Id::RunProject, .menu = Menu::Project, .text = "&Run Project\tF5", .icon = "run",
     .caption = "Run(Auto)", .enabled = ProjectReady, .log = "Start Run Project Execution: ",
     .logsProject = true, .logsEnd = true, .run = RunProjectFile},
    {.id = Id::Connect, .menu = Menu::Project, .text = "&Check Communication\tF6", .icon = "connect",
     .caption = "Connect", .enabled = StepReady<ProjectStep::Connect, UI_CONNECT>,
     .log = "Start Connect Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Connect>},
    {.id = Id::Erase, .menu = Menu::Project, .text = "&Erase\tF7", .icon = "erase",
     .caption = "Erase", .enabled = StepReady<ProjectStep::Erase, UI_ERASE>,
     .log = "Start Erase Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Erase>},
    {.id = Id::BlankCheck, .menu = Menu::Project, .text = "&Blank Check\tF8", .icon = "blank",
     .caption = "Blank", .enabled = StepReady<ProjectStep::BlankCheck, UI_BLANKCHECK>,
     .log = "Start Blank Check Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::BlankCheck>},
    {.id = Id::Program, .menu = Menu::Project, .text = "&Program\tF9", .icon = "program",
     .caption = "Program", .enabled = StepReady<ProjectStep::Program, UI_PROGRAM>,
     .log = "Start Program Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Program>},
    {.id = Id::Verify, .menu = Menu::Project, .text = "&Verify\tF10", .icon = "verify",
     .caption = "Verify", .enabled = StepReady<ProjectStep::Verify, UI_VERIFY>,
     .log = "Start Verify Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Verify>},
    {.id = Id::Read, .menu = Menu::Project, .text = "Read\tF11", .icon = "read",
     .caption = "Read", .enabled = StepReady<ProjectStep::Read, UI_READ>,
     .log = "Start Read Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Read>},

    {.id = Id::Terminal, .menu = Menu::Tools, .text = "Quazel! &Terminal\tCtrl+T", .icon = "terminal",
     .caption = "Terminal",
     .enabled = [](State state) {
       return state.LinkConfigured() && state.rights[UI_OPEN_TERMINAL];
     },
     .log = "Open Terminal Window", .link = LinkNeed::Ping, .run = OpenTerminal},
    {.id = Id::FileManager, .menu = Menu::Tools, .text = "Quazel! &File Manager\tCtrl+F", .icon = "files",
     .caption = "File Manager",
     .enabled = [](State state) {
       return state.LinkConfigured() && (state.rights[UI_DOWNLOAD] || state.rights[UI_UPLOAD]);
     },
     .log = "Open File Manager Window", .link = LinkNeed::PingAndClock, .run = ManageFiles},
    {.id = Id::VolatileMemory, .menu = Menu::Tools, .text = "Quazel! Volatile Memory", .icon = "memory",
     .caption = "Volatile Area",
     .enabled = [](State state) {
       return state.LinkConfigured() && state.rights[UI_VOLATILE_MEMORY];
     },
     .log = "Open Volatile Memory Window", .link = LinkNeed::Ping, .run = ShowVolatileMemory},
    {.id = Id::LogWindow, .menu = Menu::LogWindow, .text = "Show Log Window", .enabled = Granted<UI_LOG>,
     .run = ToggleLogWindow},
    {.id = Id::LogSettings, .menu = Menu::LogWindow, .text = "Settings", .enabled = Granted<UI_LOG>,
     .run = EditLogSettings},
    {.id = Id::ClearLog, .menu = Menu::LogWindow, .text = "Clear Window", .enabled = Granted<UI_LOG>,
     .run = ClearLogWindow},
    {.id = Id::StressTest, .menu = Menu::Tools, .text = "Intensive ExecutionTests", .icon = "stress",
     .enabled = Granted<UI_INTENSIVE_TEST>, .log = "Open Intensive Execution Tests Window",
     .run = RunStressTest},
    Separator(Menu::Tools),
    {.id = Id::ProtectedMode, .menu = Menu::Tools, .text = "&Protected Mode", .icon = "protect",
     .link = LinkNeed::Ping, .run = SwitchProtectedModeCommand},
    {.id = Id::AccessMode, .menu = Menu::Tools, .text = "&UI Access Mode", .icon = "access",
     .run = ToggleUiAccessMode},

    {.id = Id::UsersManual, .menu = Menu::Help, .text = "Quazel! User's &Manual\tF1", .icon = "help",
     .caption = "Help", .offered = [](State state) { return state.edition != 3; },
     .run = OpenUsersManual},
    {.id = Id::ProgrammersManual, .menu = Menu::Help, .text = "Programmer's Manual",
     .offered = [](State state) { return state.edition != 1 && state.edition != 3; },
     .run = OpenProgrammersManual},
    {.id = Id::About, .menu = Menu::Help, .text = "&About", .icon = "about", .run = ShowAbout},

    {.id = Id::Ping, .menu = Menu::None, .text = "Ping", .icon = "ping", .caption = "Ping",
     .enabled = LinkConfigured, .log = "Ping Command", .run = PingInstrument},
    {.id = Id::ResetStatistics, .menu = Menu::None, .text = "Reset",
     .enabled = [](State state) { return state.ProjectReady() && state.rights[UI_RES_STATS]; },
     .log = "Reset Statistics", .run = [](CommandContext& context) { context.state.statistics = {}; }},
};
// clang-format on

constexpr Id kProjectToolbar[] = {Id::NewProject, Id::OpenProject, Id::EditProject, Id::Separator,
                                  Id::MemoryMap,  Id::Connections, Id::Separator,   Id::Connect,
                                  Id::Erase,      Id::BlankCheck,  Id::Program,     Id::Verify,
                                  Id::Read,       Id::RunProject};
constexpr Id kProgrammerToolbar[] = {Id::HardwareModel,  Id::HardwareSettings, Id::MiscSettings,
                                     Id::Ping,           Id::Terminal,         Id::FileManager,
                                     Id::VolatileMemory, Id::UsersManual};

}  // namespace

std::span<const Command> CommandTable() {
  return kCommands;
}
std::span<const CommandId> ProjectToolbar() {
  return kProjectToolbar;
}
std::span<const CommandId> ProgrammerToolbar() {
  return kProgrammerToolbar;
}

}  // namespace qz
