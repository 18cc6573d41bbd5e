#pragma once

#include <QWidget>

namespace qz {

// The product line's name on a drawing of its programmer.
class ProductPicture : public QWidget {
 public:
  explicit ProductPicture(QWidget* parent = nullptr);
  void SetProduct(const QString& name, int sites);
  QSize sizeHint() const override;

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  QString name_;
  int sites_ = 4;
};

}  // namespace qz
