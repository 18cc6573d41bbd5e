#pragma once

#include <QWidget>

#include "app/core/self_test/board_prompt.h"

namespace qz {

// Where the test board goes: the programmer with its connectors, or the external module on it.
class TestBoardPicture : public QWidget {
  Q_OBJECT

 public:
  explicit TestBoardPicture(QWidget* parent = nullptr);
  void SetPlace(const BoardPrompt& place);

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  BoardPrompt place_;
};

}  // namespace qz
