#pragma once

#include <string>

namespace qz {

enum class MessageIcon { None, Information, Warning, Error, Question };

// What the core tells and asks the user. The main window answers it; tests bring a scripted one.
class Ui {
 public:
  virtual ~Ui() = default;

  virtual void Show(const std::string& text, const std::string& title, MessageIcon icon) = 0;
  virtual bool Ask(const std::string& text, const std::string& title, MessageIcon icon) = 0;  // Yes
  // The same before something is lost or given away: Enter alone answers No.
  virtual bool AskBeforeLoss(const std::string& text, const std::string& title) = 0;

  // The line and the bar of the site panel. An empty text hides the line.
  virtual void Status(const std::string& text) = 0;
  virtual void Progress(int percent) = 0;
  virtual void HideProgress() = 0;

  // What the program waits for before a window can open. An empty text ends it.
  virtual void Waiting(const std::string& text) = 0;

  // Shows the state as it is now: commands, listing, sites, statistics.
  virtual void Refresh() = 0;
  // Keeps the windows painted during a long call; input is thrown away.
  virtual void KeepAlive() = 0;
  // Error details of one site (1 to 8), or of the whole project (0).
  virtual void ShowSiteErrors(int site) = 0;

  void Error(const std::string& text) { Show(text, "Error", MessageIcon::Error); }
  void Info(const std::string& text, const std::string& title) {
    Show(text, title, MessageIcon::Information);
  }
};

}  // namespace qz
