#pragma once

#include <QDialog>

class QLabel;

namespace qz {

// Shows which driver is being asked while the device catalogue loads; hidden until there is one.
class CWaitLoading : public QDialog {
 public:
  explicit CWaitLoading(QWidget* parent);
  void ShowDriver(const std::string& fileName);

 private:
  QLabel* text_;
};

}  // namespace qz
