#include "app/tools/test_board_picture.h"

#include <QPainter>

#include "common/windows/qt_text.h"
#include "common/windows/style.h"

namespace qz {
namespace {

constexpr qreal kWidth = 420, kGap = 14, kProgrammerHeight = 64, kLayerHeight = 36;

void DrawBox(QPainter& painter, const QRectF& box, const QColor& color, const QString& text = {}) {
  painter.setPen(Qt::NoPen);
  painter.setBrush(color);
  painter.drawRoundedRect(box, 5, 5);
  painter.setPen(Qt::white);
  painter.drawText(box, Qt::AlignCenter, text);
}

// With the test board in it, or free.
void DrawSlot(QPainter& painter, const QRectF& box, const QColor& color, const QString& name,
              bool hasBoard) {
  if (!hasBoard) return DrawBox(painter, box, color, name);
  DrawBox(painter, box, color);
  QRectF board = box.adjusted(4, 4, -4, -4);
  if (!name.isEmpty()) {
    constexpr qreal kNameWidth = 32;
    painter.drawText(QRectF(box.topLeft(), QSizeF(kNameWidth, box.height())), Qt::AlignCenter,
                     name);
    board.setLeft(box.left() + kNameWidth);
  }
  DrawBox(painter, board, GoodColor(), "TEST");
}

}  // namespace

TestBoardPicture::TestBoardPicture(QWidget* parent) : QWidget(parent) {
  setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
}

void TestBoardPicture::SetPlace(const BoardPrompt& place) {
  place_ = place;
  setFixedHeight(static_cast<int>(kProgrammerHeight + kLayerHeight * place.layers) + 4);
  setAccessibleName(ToQString(place.text));
  update();
}

// Seen from the front: the programmer, and the layers of the external module on its connectors.
void TestBoardPicture::paintEvent(QPaintEvent*) {
  const QColor housing("#3a4550"), layerColor("#5b6874"), socketColor("#171c21");
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  QFont bold = font();
  bold.setBold(true);
  painter.setFont(bold);

  const qreal bodyWidth = qMin<qreal>(kWidth, width());
  const QRectF programmer((width() - bodyWidth) / 2, height() - kProgrammerHeight, bodyWidth,
                          kProgrammerHeight);
  DrawBox(painter, programmer, housing);

  const qreal column = programmer.width() / place_.connectors;
  for (int connector = 0; connector < place_.connectors; ++connector) {
    const bool here = connector == place_.connector;
    const qreal left = programmer.left() + connector * column + kGap, span = column - 2 * kGap;
    const QString name = place_.connectors > 1 ? QString(QChar('A' + connector)) : QString();
    DrawSlot(painter, {left, programmer.top() + 16, span, 32}, socketColor, name,
             here && place_.layers == 0);
    for (int layer = 0; layer < place_.layers; ++layer) {
      const QString number = place_.layers > 1 ? QString::number(layer + 1) : QString();
      DrawSlot(painter,
               {left, programmer.top() - kLayerHeight * (layer + 1) + 2, span, kLayerHeight - 4},
               layerColor, number, here && layer == place_.layer);
    }
  }
}

}  // namespace qz
