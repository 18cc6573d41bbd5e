#pragma once

#include <QObject>

namespace qz {

// Event filter for windows: none is larger than its screen, which would hide its buttons. What has
// no room scrolls, in a dialog above the last row.
class ScreenFit : public QObject {
 public:
  bool eventFilter(QObject* object, QEvent* event) override;
};

}  // namespace qz
