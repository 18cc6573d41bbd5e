#include "app/windows/product_picture.h"

#include <QPainter>
#include <algorithm>

namespace qz {
namespace {

constexpr QSize kSize(220, 84);
constexpr int kNameCentre = 32;

}  // namespace

ProductPicture::ProductPicture(QWidget* parent) : QWidget(parent) {
  // On low screens it gives way to what stands below it.
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Maximum);
  setMinimumWidth(kSize.width());
}

QSize ProductPicture::sizeHint() const {
  return kSize;
}

void ProductPicture::SetProduct(const QString& name, int sites) {
  name_ = name;
  sites_ = std::max(sites, 1);
  setAccessibleName(name);
  update();
}

void ProductPicture::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);

  const QRectF body(0, std::min(0, height() / 2 - kNameCentre), width(), kSize.height());
  QLinearGradient shade(body.topLeft(), body.bottomRight());
  shade.setColorAt(0, QColor("#1767a8"));
  shade.setColorAt(1, QColor("#123a5c"));
  painter.setPen(Qt::NoPen);
  painter.setBrush(shade);
  painter.drawRoundedRect(body, 6, 6);

  QFont font = painter.font();
  font.setPixelSize(26);
  font.setBold(true);
  painter.setFont(font);
  painter.setPen(Qt::white);
  painter.drawText(body.adjusted(14, 10, -14, -30), Qt::AlignLeft | Qt::AlignVCenter, name_);

  // One connector with its light for each site.
  constexpr qreal kWidth = 18, kGap = 6;
  for (int site = 0; site < sites_; ++site) {
    const qreal left = 14 + site * (kWidth + kGap);
    painter.setPen(QPen(QColor(255, 255, 255, 150), 1.2));
    painter.setBrush(QColor(0, 0, 0, 70));
    painter.drawRoundedRect(QRectF(left, body.bottom() - 22, kWidth, 10), 2, 2);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor("#7fe0a4"));
    painter.drawEllipse(QPointF(left + kWidth / 2, body.bottom() - 28), 1.8, 1.8);
  }
}

}  // namespace qz
