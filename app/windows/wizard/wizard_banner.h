#pragma once

#include <QLabel>

namespace qz {

// The head of each wizard window: what to do there, and how far the project is.
class WizardBanner : public QLabel {
  Q_OBJECT

 public:
  explicit WizardBanner(QWidget* parent = nullptr);
  void SetStep(int step);  // from 1

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  int step_ = 1;
};

}  // namespace qz
