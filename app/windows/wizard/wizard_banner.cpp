/*
 * Paints the head of a wizard window: a shaded box, a row of numbered dots at the right, and the
 * label's own text over it. SetStep stores the step and asks for a repaint, and paintEvent derives
 * the look of each dot from it.
 */
#include "app/windows/wizard/wizard_banner.h"

#include <QPainter>

namespace qz {
namespace {

constexpr int kSteps = 3;
constexpr int kDot = 24, kGap = 14, kMargin = 16;
constexpr int kStepsWidth = kSteps * kDot + (kSteps - 1) * kGap;

}  // namespace

WizardBanner::WizardBanner(QWidget* parent) : QLabel(parent) {
  setMinimumHeight(54);
  setWordWrap(true);
  // The dots take 3 * 24 + 2 * 14 = 100 pixels, so the right padding is 132 and wrapped text stays
  // clear of them.
  setStyleSheet(QString("color: white; font-weight: bold; padding: 8px %1px 8px %2px;")
                    .arg(2 * kMargin + kStepsWidth)
                    .arg(kMargin));
}

void WizardBanner::SetStep(int step) {
  step_ = step;
  update();
}

void WizardBanner::paintEvent(QPaintEvent* event) {
  {
    QPainter painter(this);
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient shade(0, 0, width(), 0);
    shade.setColorAt(0, QColor("#1767a8"));
    shade.setColorAt(1, QColor("#123a5c"));
    painter.setPen(Qt::NoPen);
    painter.setBrush(shade);
    painter.drawRoundedRect(rect(), 6, 6);

    const qreal middle = height() / 2.0;
    qreal left = width() - kMargin - kStepsWidth;
    for (int step = 1; step <= kSteps; ++step, left += kDot + kGap) {
      // Steps up to the current one are drawn in full white, later ones faintly.
      const QColor line(255, 255, 255, step <= step_ ? 255 : 120);
      if (step > 1) {
        painter.setPen(QPen(line, 1.5));
        painter.drawLine(QPointF(left - kGap, middle), QPointF(left, middle));
      }
      const QRectF dot(left, middle - kDot / 2.0, kDot, kDot);
      painter.setPen(QPen(line, 1.5));
      painter.setBrush(step == step_ ? QBrush(Qt::white) : Qt::NoBrush);
      painter.drawEllipse(dot);
      painter.setPen(step == step_ ? QColor("#123a5c") : line);
      painter.drawText(dot, Qt::AlignCenter, QString::number(step));
    }
  }
  // The block above has ended its painter: QLabel opens another on this widget, and two can't be
  // active at once.
  QLabel::paintEvent(event);
}

}  // namespace qz
