/*
 * Builds the main window from the command table: one action for each command, shared by menus,
 * toolbars, buttons and keys. A triggered action runs its command on context_, which holds the
 * state, and then calls Refresh(), which derives what is shown and enabled from that state.
 * ApplyUiTexts() sets the wording separately. The log window is created and destroyed on demand,
 * and its place and visibility are kept in the settings.
 */
#include "app/windows/main_window.h"

#include <QApplication>
#include <QCloseEvent>
#include <QGuiApplication>
#include <QLabel>
#include <QMenu>
#include <QScreen>
#include <QToolBar>
#include <QToolButton>

#include "app/commands/commands.h"
#include "app/core/programmer/programmer_model.h"
#include "app/core/state/main_view.h"
#include "app/core/state/settings_store.h"
#include "app/core/text/branding.h"
#include "app/core/text/translation.h"
#include "app/windows/log_window.h"
#include "app/windows/messages.h"
#include "common/windows/busy.h"
#include "common/windows/icons.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "devsel/core/model_tables.h"
#include "ui_main_window.h"

// Must stand outside every namespace; a static library's resources are not found otherwise.
static void InitResources() {
  Q_INIT_RESOURCE(app);
}

namespace qz {
namespace {

constexpr char kProjectToolbar[] = "projectToolbar";

// The first width is reserved beside the main window when that is placed for the first time; the
// second is the least a newly placed log window gets.
constexpr int kNarrowLog = 340, kNarrowestLog = 260;

struct MenuRow {
  Menu menu;
  const char* title;
  Menu parent = Menu::None;
};

// The order is that of the menu bar. Every menu that a command names needs a row here, and every
// submenu row at least one command, since BuildMenus() relies on both.
constexpr MenuRow kMenus[] = {{Menu::File, "&File"},
                              {Menu::Settings, "&Settings"},
                              {Menu::Project, "&Project"},
                              {Menu::Tools, "&Tools"},
                              {Menu::LogWindow, "Log Window", Menu::Tools},
                              {Menu::Help, "&Help"}};

QIcon AppIcon(const char* name) {
  return LoadIcon(QString(":/app/%1.svg").arg(name));
}

// Where the contents of a window can stand, inside its frame.
QRect RoomOn(const QScreen& screen) {
  // The larger margin at the top leaves room for the title bar, as geometry() doesn't include the
  // frame.
  return screen.availableGeometry().adjusted(4, 32, -4, -4);
}

// Returns the stored place if its centre is on a screen and its size fits there. Otherwise the
// window is shrunk as needed and centred: a width of 3000 on a screen with 1920 available becomes
// 1920 - 8 = 1912.
QRect OnScreen(const WindowPlace& stored) {
  QRect place(QPoint(stored.left, stored.top), QPoint(stored.right, stored.bottom));
  const QScreen* screen = QGuiApplication::screenAt(place.center());
  const QRect room = RoomOn(screen ? *screen : *QGuiApplication::primaryScreen());
  const QSize size = place.size().boundedTo(room.size());
  if (!screen || size != place.size()) {  // that screen is gone, or smaller now
    place.setSize(size);
    place.moveCenter(room.center());
  }
  return place;
}

WindowPlace PlaceOf(const QWidget& window) {
  // A maximized window gives the place it would return to, so that the full screen size isn't
  // stored as its normal one.
  const QRect place = window.isMaximized() ? window.normalGeometry() : window.geometry();
  // QRect's right and bottom are inclusive; OnScreen() builds its rectangle from the same two
  // corners, so the size survives storing.
  return {place.left(), place.top(), place.right(), place.bottom()};
}

// The submenu's texts stay English, as the commands of the log have one name in every language.
bool IsTranslated(const Command& command) {
  return command.menu != Menu::LogWindow;
}

}  // namespace

CQZ_ProjGenDlg::CQZ_ProjGenDlg(ProjectState& state, SettingsStore& store, DriverHost& drivers,
                               Comm& instrument, Log& log)
    : ui_(std::make_unique<::Ui::MainWindow>()), context_{state, store, drivers, instrument,
                                                          log,   *this, *this} {
  InitResources();
  ui_->setupUi(this);
  setWindowIcon(QIcon(":/app/QZ_ProjGen.svg"));
  texts_ = std::make_unique<DialogTexts>(*this);

  // Comes before anything is built, because the state decides which commands are offered and which
  // languages there are.
  LoadSettings(store, state);

  // Menus, toolbars, the prompt and the connections below look actions up by command, so these
  // must exist first.
  BuildActions();
  actions_[CommandId::LogWindow]->setCheckable(true);
  BuildMenus();
  BuildToolbar(Qt::TopToolBarArea, ProjectToolbar(), kProjectToolbar);
  BuildToolbar(Qt::LeftToolBarArea, ProgrammerToolbar(), "programmerToolbar");

  BuildPrompt();
  // A long path is cut at the window's edge; it must not widen the window.
  ui_->labelProject->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
  ui_->statusBar->addWidget(ui_->labelProject, 1);
  ui_->statusBar->addPermanentWidget(ui_->labelLink);
  ui_->statusBar->setContentsMargins(8, 0, 0, 0);
  Status({});
  HideProgress();

  connect(ui_->sites, &SitesPanel::InfoRequested, this,
          [this](int site) { ShowSiteInfo(context_, site); });
  connect(ui_->labelLink, &QLabel::linkActivated, actions_[CommandId::HardwareModel],
          &QAction::trigger);
  connect(ui_->reset, &QPushButton::clicked, actions_[CommandId::ResetStatistics],
          &QAction::trigger);
  // The index is -1 while the list is empty; the state then gets channel 0.
  connect(ui_->demux, &QComboBox::currentIndexChanged, this,
          [this](int channel) { context_.state.demuxChannel = std::max(channel, 0); });

  // Barcode scanners type here, too: a blank or Enter would press the button that has the focus.
  for (auto* button : findChildren<QAbstractButton*>()) button->setFocusPolicy(Qt::NoFocus);

  ApplyUiTexts();  // may raise the smallest size
  PlaceWindow();
  Refresh();
}

CQZ_ProjGenDlg::~CQZ_ProjGenDlg() = default;

void CQZ_ProjGenDlg::BuildActions() {
  for (const Command& command : CommandTable()) {
    if (command.id == CommandId::Separator) continue;
    auto* action = new QAction(this);
    action->setObjectName(QString("command%1").arg(static_cast<int>(command.id)));
    if (command.icon) action->setIcon(AppIcon(command.icon));
    // The key comes from the English text, so it stays the same in every language.
    const auto [text, key] = SplitMenuText(command.text);
    action->setShortcut(QKeySequence(ToQString(key)));
    action->setShortcutContext(Qt::ApplicationShortcut);  // from the log window too
    // Keeps Qt on macOS from moving entries to the application menu because of their text.
    action->setMenuRole(QAction::NoRole);
    // An action works by its key even where the edition has no menu entry for it.
    addAction(action);
    // The handler keeps a reference to the table's entry, so the table must outlive the window.
    // The refresh here follows every command started by its action.
    connect(action, &QAction::triggered, this, [this, &command] {
      RunCommand(command, context_);
      Refresh();
    });
    actions_[command.id] = action;
  }
}

// Top menus are created first, in the order of kMenus. Submenus follow when the pass over the
// commands reaches their first entry, which also fixes their position.
void CQZ_ProjGenDlg::BuildMenus() {
  std::map<Menu, QMenu*> menus;
  for (const auto& [menu, title, parent] : kMenus) {
    if (parent == Menu::None) menus[menu] = ui_->menus->addMenu(title);
  }
  for (const Command& command : CommandTable()) {
    if (command.menu == Menu::None) continue;
    // A reference into the map: a missing submenu is stored through it below. Looking up the
    // parent in between is harmless, as std::map doesn't move its elements.
    QMenu*& menu = menus[command.menu];
    if (!menu) {  // a submenu stands where its first command does
      const auto* row = std::find_if(std::begin(kMenus), std::end(kMenus),
                                     [&](const MenuRow& r) { return r.menu == command.menu; });
      menu = menus[row->parent]->addMenu(row->title);
    }
    if (command.id == CommandId::Separator) {
      menu->addSeparator();
    } else if (CommandOffered(command, context_.state)) {
      menu->addAction(actions_[command.id]);
    }
  }
  for (const auto& row : kMenus) submenus_.emplace_back(row.title, menus[row.menu]->menuAction());
  BuildLanguageMenu();
}

void CQZ_ProjGenDlg::BuildLanguageMenu() {
  const auto names = LanguageNames(context_.state);
  if (names.empty()) return;
  QMenu* menu = ui_->menus->addMenu("&Language");
  submenus_.emplace_back("&Language", menu->menuAction());
  for (std::size_t i = 0; i < names.size(); ++i) {
    QAction* action = menu->addAction(ToQString(names[i]));
    action->setCheckable(true);
    // Refresh() compares this name with the language of the settings to set the check mark.
    action->setData(ToQString(names[i]));
    connect(action, &QAction::triggered, this,
            [this, name = names[i]] { SelectLanguage(context_, name); });
    languages_.push_back(action);
  }
}

void CQZ_ProjGenDlg::BuildToolbar(Qt::ToolBarArea area, std::span<const CommandId> commands,
                                  const QString& name) {
  auto* toolbar = new QToolBar(this);
  toolbar->setObjectName(name);
  toolbar->setMovable(false);
  // Otherwise the main window's own context menu would let the user hide the toolbar.
  toolbar->setContextMenuPolicy(Qt::PreventContextMenu);
  toolbar->setIconSize(QSize(28, 28));
  toolbar->setToolButtonStyle(Qt::ToolButtonTextUnderIcon);
  for (const CommandId id : commands) {
    if (id == CommandId::Separator) {
      toolbar->addSeparator();
    } else if (!CommandOffered(FindCommand(id), context_.state)) {
      // A command that isn't offered still gets a button, but a grey one with an action of its
      // own. The real action can't be used for it, since Refresh() may enable that one.
      auto* help = new QAction(actions_[id]->icon(), FindCommand(id).caption, toolbar);
      help->setEnabled(false);
      // ApplyUiTexts() changes only the real action; this passes its new caption on.
      connect(actions_[id], &QAction::changed, help,
              [this, id, help] { help->setText(actions_[id]->iconText()); });
      toolbar->addAction(help);
    } else {
      toolbar->addAction(actions_[id]);
    }
  }
  addToolBar(area, toolbar);
  // Buttons of one toolbar have one width, whatever the length of their texts.
  toolbar->setStyleSheet("QToolButton { padding: 4px 1px; }");
  for (auto* button : toolbar->findChildren<QToolButton*>()) {
    // Leaves out the toolbar's own extension button, which has no default action.
    if (button->defaultAction()) {
      button->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Preferred);
    }
  }
}

// Without a project, its place offers the two ways to one.
void CQZ_ProjGenDlg::BuildPrompt() {
  QFont font = ui_->labelOr->font();
  font.setPixelSize(16);
  ui_->labelOr->setFont(font);
  QPalette faded = ui_->labelOr->palette();
  faded.setColor(QPalette::WindowText, MutedColor());
  ui_->labelOr->setPalette(faded);
  for (const auto& [button, id] : {std::pair(ui_->promptOpen, CommandId::OpenProject),
                                   std::pair(ui_->promptNew, CommandId::NewProject)}) {
    QAction* action = actions_[id];
    button->setFont(font);
    button->setIcon(action->icon());
    button->setIconSize(QSize(24, 24));
    button->setMinimumSize(280, 52);
    // The buttons start the same actions as the menu and mirror their enabled state, so no
    // separate handling is needed in Refresh().
    connect(button, &QPushButton::clicked, action, &QAction::trigger);
    connect(action, &QAction::enabledChanged, button, &QPushButton::setEnabled);
  }
}

void CQZ_ProjGenDlg::ApplyUiTexts() {
  const ProjectState& state = context_.state;
  const Wording wording = state;
  const Translation translate(wording);
  texts_->Apply(wording);
  setWindowTitle(ToQString(BrandText(kProgramTitle, wording) + " - " + kVersionText));
  ui_->picture->SetProduct(ToQString(BrandText("Quazel!", wording)),
                           FindModel(wording.model).sites);

  // The stored titles are English, so a second change of language translates from the source again
  // and not from the previous translation.
  for (const auto& [title, action] : submenus_) action->setText(ToQString(translate(title)));
  for (const Command& command : CommandTable()) {
    if (command.id == CommandId::Separator) continue;
    QAction* action = actions_[command.id];
    const std::string text = IsTranslated(command) ? translate(command.text) : command.text;
    // Only the text is used; the shortcut was set once in BuildActions().
    action->setText(ToQString(SplitMenuText(BrandText(text, wording)).first));
    if (command.caption) action->setIconText(ToQString(translate(command.caption)));
    const auto [english, key] = SplitMenuText(command.text);
    // Tips are branded but not translated. Without a tip of its own, a command "&Save" with the
    // key "Ctrl+S" gets "Save (Ctrl+S)".
    std::string tip = command.tip ? command.tip : english;
    std::erase(tip, '&');
    if (!key.empty()) tip += " (" + key + ")";
    action->setToolTip(ToQString(BrandText(tip, wording)));
  }
  // The toolbar is never cut off, however long the language's words are.
  const auto* toolbar = findChild<QToolBar*>(kProjectToolbar);
  // A toolbar 900 wide gives a smallest size of 900 x 600, a short one 750 x 600. The screen
  // limits both, so that the window can't be forced beyond its edges.
  const QSize needed(std::max(750, toolbar->sizeHint().width()), 600);
  setMinimumSize(needed.boundedTo(RoomOn(*screen()).size()));
}

// Takes everything from the state and keeps nothing of its own, so it can be called after any
// change, however often.
void CQZ_ProjGenDlg::Refresh() {
  const ProjectState& state = context_.state;
  const MainView view = MakeMainView(state);

  for (const Command& command : CommandTable()) {
    if (command.id != CommandId::Separator)
      actions_[command.id]->setEnabled(CommandEnabled(command, state));
  }
  actions_[CommandId::LogWindow]->setChecked(logWindow_ != nullptr);
  for (auto* action : languages_) {
    action->setChecked(action->data().toString().toStdString() == state.settings.language);
  }

  ui_->pages->setCurrentWidget(state.project.present ? static_cast<QWidget*>(ui_->script)
                                                     : ui_->pagePrompt);
  ui_->script->ShowLines(state.project.lines);

  const bool ready = state.ProjectReady();
  ui_->groupSites->setEnabled(ready);
  ui_->sites->ShowSites(view.sites);
  ShowDemux(view);

  ui_->groupStatistics->setEnabled(ready);
  ui_->reset->setEnabled(actions_[CommandId::ResetStatistics]->isEnabled());
  ui_->valueTotal->setText(ToQString(view.total));
  ui_->valueSuccess->setText(ToQString(view.success));
  ui_->valueFailure->setText(ToQString(view.failure));

  ui_->labelProject->setText(ToQString(view.projectText));
  // The label may cut a long path; the tip shows all of it.
  ui_->labelProject->setToolTip(ToQString(view.projectText));
  // Without a programmer most commands are grey: the text that says so leads to one.
  const QString link = ToQString(view.linkText).toHtmlEscaped();
  const bool canChoose = !state.LinkConfigured() && actions_[CommandId::HardwareModel]->isEnabled();
  ui_->labelLink->setTextFormat(Qt::RichText);
  ui_->labelLink->setText(canChoose ? "<a href=\"model\">" + link + "</a>" : link);
}

void CQZ_ProjGenDlg::ShowDemux(const MainView& view) {
  for (QWidget* widget :
       {static_cast<QWidget*>(ui_->labelDemux), static_cast<QWidget*>(ui_->demux)}) {
    widget->setVisible(view.showDemux);
    widget->setEnabled(view.demuxChannels > 0);
  }
  // An unchanged count keeps the list, and with it the user's choice. Rebuilding it on every
  // refresh would set the channel in the state back in between.
  if (ui_->demux->count() == view.demuxChannels) return;
  // clear() and the first addItem() change the current index, so it must be read before them.
  // Index 2 survives a change from 4 channels to 8, but with 2 channels the first is chosen.
  const int chosen = ui_->demux->currentIndex();
  ui_->demux->clear();
  for (int channel = 1; channel <= view.demuxChannels; ++channel) {
    ui_->demux->addItem(QString::number(channel));
  }
  if (chosen > 0 && chosen < view.demuxChannels) ui_->demux->setCurrentIndex(chosen);
}

// A message stands over the dialog that it is about.
QWidget* CQZ_ProjGenDlg::MessageParent() {
  QWidget* const dialog = QApplication::activeModalWidget();
  return dialog ? dialog : this;
}

void CQZ_ProjGenDlg::Show(const std::string& text, const std::string& title, MessageIcon icon) {
  ShowMessage(MessageParent(), text, title, icon);
}

bool CQZ_ProjGenDlg::Ask(const std::string& text, const std::string& title, MessageIcon icon) {
  return AskYesNo(MessageParent(), text, title, icon);
}

bool CQZ_ProjGenDlg::AskBeforeLoss(const std::string& text, const std::string& title) {
  // The qualifier is needed: the member of the same name hides the free function.
  return qz::AskBeforeLoss(MessageParent(), text, title);
}

void CQZ_ProjGenDlg::Status(const std::string& text) {
  ui_->labelStatus->setText(ToQString(text));
  ui_->labelStatus->setVisible(!text.empty());
}

void CQZ_ProjGenDlg::Waiting(const std::string& text) {
  // A temporary message covers the project label, which returns when the message is cleared. The
  // link label is permanent and stays visible.
  text.empty() ? ui_->statusBar->clearMessage() : ui_->statusBar->showMessage(ToQString(text));
}

void CQZ_ProjGenDlg::Progress(int percent) {
  ui_->progress->setValue(percent);
  ui_->progress->show();
}

void CQZ_ProjGenDlg::HideProgress() {
  ui_->progress->hide();
}

void CQZ_ProjGenDlg::KeepAlive() {
  BusyScope::Pump();
}

void CQZ_ProjGenDlg::ShowSiteErrors(int site) {
  qz::ShowSiteErrors(context_, site);
}

void CQZ_ProjGenDlg::PlaceWindow() {
  const Settings& settings = context_.state.settings;
  if (settings.window.IsSet()) {
    setGeometry(OnScreen(settings.window));
  } else {
    // In the middle, together with the log window that opens beside it.
    const QRect room = RoomOn(*QGuiApplication::primaryScreen());
    const int log = settings.logShowWindow ? kNarrowLog : 0;
    // With a room 1912 wide and the log shown, up to 1912 - 340 = 1572 is available, so the width
    // stays 1120. The centre then moves 170 to the left, half the log's width.
    QRect place(QPoint(), QSize(1120, 760).boundedTo(room.size() - QSize(log, 0)));
    place.moveCenter(room.center() - QPoint(log / 2, 0));
    setGeometry(place);
  }
  // Comes after the geometry, which thereby remains the size to return to.
  if (settings.windowMaximized) setWindowState(Qt::WindowMaximized);
}

// Spontaneous events come from the window system, as when a minimized window is restored; they
// must not open the log again.
void CQZ_ProjGenDlg::showEvent(QShowEvent* event) {
  QMainWindow::showEvent(event);
  // Beside this window, which has its place only now.
  if (!event->spontaneous() && !logWindow_ && context_.state.settings.logShowWindow) {
    OpenLogWindow();
    Refresh();
  }
}

void CQZ_ProjGenDlg::OpenLogWindow() {
  Settings& settings = context_.state.settings;
  // Owned by the pointer, although this window is its parent too. Deleting it also takes it off
  // the parent's list, so it isn't deleted twice.
  logWindow_ = std::make_unique<CQZ_LogWindow>(context_.state, context_.log, this);
  if (!settings.logWindow.IsSet()) {
    // Beside the sites, so that their results stay in view.
    const QRect picture(ui_->picture->mapToGlobal(QPoint()), ui_->picture->size());
    const int right = screen()->availableGeometry().right();
    int width = 2 * picture.width();
    int left = picture.left() - width;
    // Beside a maximized window there is no room, so the log then covers the part left of the
    // picture, at twice its width.
    if (!isMaximized()) {
      // With the screen's right edge at 1919, the frame's at 1500 and a picture 300 wide, 417 is
      // free and lies between 260 and 600. With the frame ending at 1800 only 117 is free: the log
      // gets 260 and overlaps the window from 1659 on. The picture must be at least 130 wide, as
      // the upper limit may not be below the lower.
      width = std::clamp(right - frameGeometry().right() - 2, kNarrowestLog, width);
      left = std::min(frameGeometry().right() + 2, right - width);
    }
    settings.logWindow = {left, geometry().top(), left + width, geometry().bottom()};
  }
  logWindow_->setGeometry(OnScreen(settings.logWindow));
  connect(
      logWindow_.get(), &QDialog::finished, this,
      [this] {
        // By the time this runs, the window may be gone already or a new one be visible. Toggling
        // would then open or close the wrong one.
        if (logWindow_ && !logWindow_->isVisible()) ToggleLogWindow();
      },
      Qt::QueuedConnection);  // it goes only after it has closed
  logWindow_->show();
  // Keys and scanner input go on to the main window.
  activateWindow();
}

void CQZ_ProjGenDlg::ToggleLogWindow() {
  Settings& settings = context_.state.settings;
  if (logWindow_) {
    // The place must be read before the window is destroyed.
    settings.logWindow = PlaceOf(*logWindow_);
    logWindow_.reset();
  } else {
    OpenLogWindow();
  }
  settings.logShowWindow = logWindow_ != nullptr;
  Refresh();
}

void CQZ_ProjGenDlg::SaveSettings() {
  Settings& settings = context_.state.settings;
  settings.window = PlaceOf(*this);
  if (logWindow_) settings.logWindow = PlaceOf(*logWindow_);
  settings.windowMaximized = isMaximized();
  qz::SaveSettings(context_.state, context_.store);
  // A failure is reported, but doesn't keep the window from closing.
  if (!context_.store.Store()) Error(kSettingsNotStored);
}

void CQZ_ProjGenDlg::closeEvent(QCloseEvent* event) {
  if (context_.state.running) {
    // A running job can't be left by closing the window.
    event->ignore();
    return;
  }
  SaveSettings();
  // Only after saving, which reads the log window's place. ToggleLogWindow() would be wrong here:
  // it clears logShowWindow, and the log wouldn't open at the next start.
  logWindow_.reset();
  event->accept();
}

}  // namespace qz
