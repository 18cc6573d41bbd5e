#pragma once

#include <deque>
#include <string>
#include <vector>

#include "app/core/state/ui.h"

namespace qz {

// Answers questions from a list (No when it is empty) and keeps what it was told.
class ScriptedUi : public Ui {
 public:
  std::deque<bool> answers;
  std::vector<std::string> messages;  // texts, questions included, in their order
  std::vector<std::string> waits;
  std::vector<int> siteErrors;
  int refreshes = 0;

  void Show(const std::string& text, const std::string&, MessageIcon) override {
    messages.push_back(text);
  }
  bool Ask(const std::string& text, const std::string&, MessageIcon) override {
    messages.push_back(text);
    if (answers.empty()) return false;
    const bool answer = answers.front();
    answers.pop_front();
    return answer;
  }
  bool AskBeforeLoss(const std::string& text, const std::string& title) override {
    return Ask(text, title, MessageIcon::Warning);
  }
  void Status(const std::string&) override {}
  void Waiting(const std::string& text) override { waits.push_back(text); }
  void Progress(int) override {}
  void HideProgress() override {}
  void Refresh() override { ++refreshes; }
  void KeepAlive() override {}
  void ShowSiteErrors(int site) override { siteErrors.push_back(site); }
};

}  // namespace qz
