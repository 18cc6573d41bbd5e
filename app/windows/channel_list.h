#pragma once

#include <QComboBox>
#include <QKeyEvent>
#include <QWheelEvent>

namespace qz {

// Only a choice from the open list counts: while it is closed, neither the wheel nor a barcode
// scanner, which types into whatever has the focus, may change the channel of the next run.
class ChannelList : public QComboBox {
 public:
  using QComboBox::QComboBox;

 protected:
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }
  void keyPressEvent(QKeyEvent* event) override {
    event->key() == Qt::Key_Down ? showPopup() : event->ignore();
  }
};

}  // namespace qz
