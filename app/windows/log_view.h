#pragma once

#include <QPlainTextEdit>

#include "app/core/log/capped_log.h"

namespace qz {

// Coloured lines, the newest at the end. The oldest go when there are too many.
class LogView : public QPlainTextEdit {
  Q_OBJECT

 public:
  explicit LogView(QWidget* parent = nullptr);

  // A colour that couldn't be read on the view's background is made lighter.
  void Append(LogColour colour, const std::string& text);
  void Clear();

 private:
  CappedLog log_;
  bool atEnd_ = true;  // the newest lines are in view, and stay there
};

}  // namespace qz
