/*
 * Draws the programmer into a transparent pixmap, from back to front: a shadow, the housing, the
 * model's code and then a light and a connector for each site. Positions follow from the logical
 * size, so the layout is the same on screens of any pixel ratio.
 */
#include "devsel/windows/programmer_picture.h"

#include <QPainter>

#include "common/windows/style.h"

namespace qz {

QPixmap ProgrammerPicture(const ProgrammerModel& model, QSize size, qreal pixelRatio) {
  // A size of 170 x 112 at a ratio of 2 gives 340 x 224 pixels, while the painter still works in
  // units of 170 x 112.
  QPixmap picture(size * pixelRatio);
  picture.setDevicePixelRatio(pixelRatio);
  picture.fill(Qt::transparent);
  QPainter painter(&picture);
  painter.setRenderHint(QPainter::Antialiasing);

  const QRectF body = QRectF(QPointF(), size).adjusted(4, size.height() * 0.16, -4, -10);
  painter.setPen(Qt::NoPen);
  painter.setBrush(QColor(0, 0, 0, 40));
  painter.drawRoundedRect(body.translated(0, 4), 9, 9);
  QLinearGradient shade(body.topLeft(), body.bottomLeft());
  shade.setColorAt(0, QColor("#46525e"));
  shade.setColorAt(1, QColor("#2b333b"));
  painter.setBrush(shade);
  painter.drawRoundedRect(body, 9, 9);

  painter.setPen(QColor("#e8edf2"));
  QFont font = painter.font();
  font.setPixelSize(12);
  font.setBold(true);
  painter.setFont(font);
  painter.drawText(body.adjusted(10, 7, -10, 0), Qt::AlignTop | Qt::AlignLeft, model.code);

  // Eight sites stand in two rows where each has a socket, else side by side.
  const int rows = model.sockets ? 2 : 1, columns = model.sites / rows;
  const QRectF field = body.adjusted(9, 28, -9, -9);
  // At a width of 170 the field is 144 wide; four columns would get 36 each, are held to 34 and
  // leave a margin of 4 on both sides.
  const qreal width = qMin(field.width() / columns, 34.0), height = field.height() / rows;
  const qreal left = field.left() + (field.width() - width * columns) / 2;
  for (int site = 0; site < model.sites; ++site) {
    const QRectF cell(left + width * (site % columns), field.top() + height * (site / columns),
                      width, height);
    painter.setPen(Qt::NoPen);
    painter.setBrush(QColor("#44ad70"));
    painter.drawEllipse(QPointF(cell.center().x(), cell.top() + 4), 2.2, 2.2);
    painter.setBrush(QColor("#171c21"));
    painter.setPen(QPen(QColor("#8c99a6"), 1));
    painter.drawRoundedRect(cell.adjusted(2.5, 10, -2.5, -2), 2, 2);
  }
  return picture;
}

}  // namespace qz
