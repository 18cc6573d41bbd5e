#include "app/tools/test_board_picture.h"

#include <QPainter>

#include "common/windows/style.h"

namespace qz {
namespace {

constexpr qreal kLeft = 12, kGap = 16, kProgrammerHeight = 64, kLayerHeight = 34, kBoardHeight = 30;

void DrawBox(QPainter& painter, const QRectF& box, const QColor& color, const QString& text = {}) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawRoundedRect(box, 5, 5);
  painter.setPen(Qt::white);
  painter.drawText(box, Qt::AlignCenter, text);
}

}  // namespace

TestBoardPicture::TestBoardPicture(QWidget* parent) : QWidget(parent) {
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void TestBoardPicture::SetPlace(const BoardPrompt& place) {
  place_ = place;
  setFixedHeight(
      static_cast<int>(kProgrammerHeight + kLayerHeight * place.layers + kBoardHeight + 2 * kGap));
  setAccessibleName(QString::fromStdString(place.text));
  update();
}

// Seen from the front: the programmer below, the layers of the module on it, the board on top of
// its connector or beside its layer.
void TestBoardPicture::paintEvent(QPaintEvent*) {
  const QColor housing("#3a4550"), layerColor("#5b6874"), socketColor("#171c21");
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  QFont bold = font();
  bold.setBold(true);
  painter.setFont(bold);

  const QRectF programmer(kLeft, height() - kProgrammerHeight - 4, width() - 2 * kLeft,
                          kProgrammerHeight);
  DrawBox(painter, programmer, housing);

  const qreal column = programmer.width() / place_.connectors;
  for (int connector = 0; connector < place_.connectors; ++connector) {
    const qreal left = programmer.left() + connector * column + kGap;
    const qreal span = column - 2 * kGap;
    const bool here = connector == place_.connector;
    const QString name = place_.connectors > 1 ? QString(QChar('A' + connector)) : QString();
    DrawBox(painter, {left, programmer.top() + 18, span, 28}, socketColor, name);

    qreal top = programmer.top();
    for (int layer = 0; layer < place_.layers; ++layer) {
      top -= kLayerHeight;
      const bool chosen = here && layer == place_.layer;
      const QString number = place_.layers > 1 ? QString::number(layer + 1) : QString();
      DrawBox(painter, {left, top + 3, span, kLayerHeight - 6}, chosen ? AccentColor() : layerColor,
              number);
    }
    if (here) {
      DrawBox(painter, {left, top - kBoardHeight - 4, span, kBoardHeight}, GoodColor(), "TEST");
    }
  }
}

}  // namespace qz
