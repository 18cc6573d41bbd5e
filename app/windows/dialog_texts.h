#pragma once

#include <QString>
#include <functional>
#include <string>
#include <vector>

class QWidget;

namespace qz {

struct Wording;

// The English texts of a window as its .ui file has them, shown for the edition, the programmer
// model and the language. A dialog does this once, before it sets texts of its own:
//   ui_->setupUi(this);
//   DialogTexts(*this).Apply(wording);
// A window that stays open keeps the object and applies it again after a change.
class DialogTexts {
 public:
  explicit DialogTexts(QWidget& window);
  void Apply(const Wording& wording) const;

 private:
  struct Text {
    std::string english;
    std::function<void(const QString&)> set;
  };
  std::vector<Text> texts_;
};

}  // namespace qz
