#include "app/commands/command.h"
#include "app/commands/commands.h"
#include "devsel/core/model_tables.h"

namespace qz {
namespace {

using State = const ProjectState&;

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
  return {.id = 0, .menu = menu, .text = ""};
}

// clang-format off
const Command kCommands[] = {
    {.id = 10002, .menu = Menu::File, .text = "&New Project\tCtrl+N", .icon = "new",
     .caption = "New", .enabled = Granted<UI_NEW_PROJECT>, .changesProject = true,
     .run = NewProject},
    {.id = 32810, .menu = Menu::File, .text = "&Open Project\tCtrl+O", .icon = "open",
     .caption = "Open", .tip = "Load Project", .enabled = Granted<UI_OPEN_PROJECT>,
     .changesProject = true, .run = OpenProjectFile},
    Separator(Menu::File),
    {.id = 32812, .menu = Menu::File, .text = "E&xit\tCtrl+Q", .icon = "exit", .log = "Exit",
     .run = Exit},

    {.id = 10100, .menu = Menu::Settings, .text = "Select Hardware Model", .icon = "model",
     .caption = "HW Model", .enabled = Granted<UI_HW_MODEL>, .changesProject = true,
     .run = SelectHardwareModel},
    {.id = 32818, .menu = Menu::Settings, .text = "&Hardware Settings\tF2", .icon = "hardware",
     .caption = "HW Settings",
     .enabled = [](State state) {
       const Rights& rights = state.rights;
       return state.LinkConfigured() && (rights[UI_OS_FIRMWARE] || rights[UI_HARDWARE_TEST] ||
                                         rights[UI_STANDALONE_PRJ] || rights[UI_HW_MODEL]);
     },
     .log = "Edit Hardware Settings", .link = LinkNeed::PingAndClock,
     .run = EditHardwareSettings},
    {.id = 32807, .menu = Menu::Settings, .text = "&Miscellaneous Settings", .icon = "options",
     .caption = "Options",
     .enabled = [](State state) {
       return state.rights[UI_WORKSPACE] || state.rights[UI_PROGRAMMING_SITE];
     },
     .log = "Open Miscellaneous Settings Window", .changesProject = true, .run = EditMiscSettings},

    {.id = 32806, .menu = Menu::Project, .text = "Project &Wizard\tF3", .icon = "wizard",
     .caption = "Edit", .tip = "Project Settings Wizard",
     .enabled = [](State state) { return WizardReady(state) && state.rights[UI_EDIT_PROJECT]; },
     .log = "Edit Project Settings:", .logsProject = true, .changesProject = true,
     .run = EditProject},
    {.id = 32840, .menu = Menu::Project, .text = "&Memory Maps Analysis", .icon = "analysis",
     .caption = "Analysis", .enabled = WizardReady, .log = "Open Memory Map Analysis Window",
     .run = AnalyseMemoryMaps},
    {.id = 32816, .menu = Menu::Project, .text = "Show &ISP Connections", .icon = "connections",
     .caption = "Connections",
     .enabled = [](State state) {
       return state.ProjectReady() && WizardReady(state) && !FindModel(state.settings.model).sockets;
     },
     .run = ShowIspConnections},
    Separator(Menu::Project),
    {.id = 32808, .menu = Menu::Project, .text = "&Run Project\tF5", .icon = "run",
     .caption = "Run(Auto)", .enabled = ProjectReady, .log = "Start Run Project Execution: ",
     .logsProject = true, .logsEnd = true, .run = RunProjectFile},
    {.id = 32848, .menu = Menu::Project, .text = "&Check Communication\tF6", .icon = "connect",
     .caption = "Connect", .enabled = StepReady<ProjectStep::Connect, UI_CONNECT>,
     .log = "Start Connect Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Connect>},
    {.id = 32855, .menu = Menu::Project, .text = "&Erase\tF7", .icon = "erase",
     .caption = "Erase", .enabled = StepReady<ProjectStep::Erase, UI_ERASE>,
     .log = "Start Erase Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Erase>},
    {.id = 32854, .menu = Menu::Project, .text = "&Blank Check\tF8", .icon = "blank",
     .caption = "Blank", .enabled = StepReady<ProjectStep::BlankCheck, UI_BLANKCHECK>,
     .log = "Start Blank Check Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::BlankCheck>},
    {.id = 32856, .menu = Menu::Project, .text = "&Program\tF9", .icon = "program",
     .caption = "Program", .enabled = StepReady<ProjectStep::Program, UI_PROGRAM>,
     .log = "Start Program Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Program>},
    {.id = 32857, .menu = Menu::Project, .text = "&Verify\tF10", .icon = "verify",
     .caption = "Verify", .enabled = StepReady<ProjectStep::Verify, UI_VERIFY>,
     .log = "Start Verify Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Verify>},
    {.id = 32858, .menu = Menu::Project, .text = "Read\tF11", .icon = "read",
     .caption = "Read", .enabled = StepReady<ProjectStep::Read, UI_READ>,
     .log = "Start Read Command Execution", .logsEnd = true,
     .run = RunStep<ProjectStep::Read>},

    {.id = 32819, .menu = Menu::Tools, .text = "Quazel! &Terminal\tCtrl+T", .icon = "terminal",
     .caption = "Terminal",
     .enabled = [](State state) {
       return state.LinkConfigured() && state.rights[UI_OPEN_TERMINAL];
     },
     .log = "Open Terminal Window", .link = LinkNeed::Ping, .run = OpenTerminal},
    {.id = 32817, .menu = Menu::Tools, .text = "Quazel! &File Manager\tCtrl+F", .icon = "files",
     .caption = "File Manager",
     .enabled = [](State state) {
       return state.LinkConfigured() && (state.rights[UI_DOWNLOAD] || state.rights[UI_UPLOAD]);
     },
     .log = "Open File Manager Window", .link = LinkNeed::PingAndClock, .run = ManageFiles},
    {.id = 32846, .menu = Menu::Tools, .text = "Quazel! Volatile Memory", .icon = "memory",
     .caption = "Volatile Area",
     .enabled = [](State state) {
       return state.LinkConfigured() && state.rights[UI_VOLATILE_MEMORY];
     },
     .log = "Open Volatile Memory Window", .link = LinkNeed::Ping, .run = ShowVolatileMemory},
    {.id = 32871, .menu = Menu::LogWindow, .text = "Show Log Window", .enabled = Granted<UI_LOG>,
     .run = ToggleLogWindow},
    {.id = 32872, .menu = Menu::LogWindow, .text = "Settings", .enabled = Granted<UI_LOG>,
     .run = EditLogSettings},
    {.id = 32873, .menu = Menu::LogWindow, .text = "Clear Window", .enabled = Granted<UI_LOG>,
     .run = ClearLogWindow},
    {.id = 32843, .menu = Menu::Tools, .text = "Intensive ExecutionTests", .icon = "stress",
     .enabled = Granted<UI_INTENSIVE_TEST>, .log = "Open Intensive Execution Tests Window",
     .run = RunStressTest},
    Separator(Menu::Tools),
    {.id = 32838, .menu = Menu::Tools, .text = "&Protected Mode", .icon = "protect",
     .link = LinkNeed::Ping, .run = SwitchProtectedModeCommand},
    {.id = 32877, .menu = Menu::Tools, .text = "&UI Access Mode", .icon = "access",
     .run = ToggleUiAccessMode},

    {.id = 32822, .menu = Menu::Help, .text = "Quazel! User's &Manual\tF1", .icon = "help",
     .caption = "Help", .run = OpenUsersManual},
    {.id = 32863, .menu = Menu::Help, .text = "Programmer's Manual", .run = OpenProgrammersManual},
    {.id = 32809, .menu = Menu::Help, .text = "&About", .icon = "about", .run = ShowAbout},

    {.id = 32821, .menu = Menu::None, .text = "Ping", .icon = "ping", .caption = "Ping",
     .enabled = LinkConfigured, .log = "Ping Command", .run = PingInstrument},
    {.id = 2008, .menu = Menu::None, .text = "Reset",
     .enabled = [](State state) { return state.ProjectReady() && state.rights[UI_RES_STATS]; },
     .log = "Reset Statistics", .run = ResetStatistics},
};
// clang-format on

constexpr int kProjectToolbar[] = {10002, 32810, 32806, 0,     32840, 32816, 0,
                                   32848, 32855, 32854, 32856, 32857, 32858, 32808};
constexpr int kProgrammerToolbar[] = {10100, 32818, 32807, 32821, 32819, 32817, 32846, 32822};

}  // namespace

std::span<const Command> CommandTable() {
  return kCommands;
}
std::span<const int> ProjectToolbar() {
  return kProjectToolbar;
}
std::span<const int> ProgrammerToolbar() {
  return kProgrammerToolbar;
}

}  // namespace qz
