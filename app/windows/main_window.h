#pragma once

#include <QMainWindow>
#include <map>
#include <memory>

#include "app/commands/command.h"
#include "app/core/state/ui.h"
#include "app/windows/dialog_texts.h"

namespace Ui {
class MainWindow;
}

namespace qz {

class CQZ_LogWindow;
struct MainView;

// The program's window: shows the state, and starts the commands of the command table.
class CQZ_ProjGenDlg : public QMainWindow, public Ui {
  Q_OBJECT

 public:
  // Loads the settings into the state.
  CQZ_ProjGenDlg(ProjectState& state, SettingsStore& store, DriverHost& drivers, Comm& instrument,
                 Log& log);
  ~CQZ_ProjGenDlg() override;

  void SaveSettings();  // with the window's place
  void ToggleLogWindow();
  CQZ_LogWindow* LogWindow() { return logWindow_.get(); }
  // Texts and pictures of edition, model and language.
  void ApplyUiTexts();

  void Show(const std::string& text, const std::string& title, MessageIcon icon) override;
  bool Ask(const std::string& text, const std::string& title, MessageIcon icon) override;
  bool AskBeforeLoss(const std::string& text, const std::string& title) override;
  void Status(const std::string& text) override;
  void Waiting(const std::string& text) override;
  void Progress(int percent) override;
  void HideProgress() override;
  void Refresh() override;
  void KeepAlive() override;
  void ShowSiteErrors(int site) override;

 protected:
  void showEvent(QShowEvent* event) override;
  void closeEvent(QCloseEvent* event) override;

 private:
  void BuildActions();
  void BuildMenus();
  void BuildToolbar(Qt::ToolBarArea area, std::span<const CommandId> commands, const QString& name);
  void BuildLanguageMenu();
  void BuildPrompt();
  void PlaceWindow();
  QWidget* MessageParent();
  void OpenLogWindow();
  void ShowDemux(const MainView& view);

  std::unique_ptr<::Ui::MainWindow> ui_;
  CommandContext context_;
  std::unique_ptr<DialogTexts> texts_;
  std::map<CommandId, QAction*> actions_;                   // by command
  std::vector<std::pair<std::string, QAction*>> submenus_;  // English titles
  std::vector<QAction*> languages_;
  std::unique_ptr<CQZ_LogWindow> logWindow_;
};

}  // namespace qz
