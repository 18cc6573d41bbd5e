#include "common/windows/icons.h"

#include <QApplication>
#include <QFile>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QSvgRenderer>

#include "common/windows/style.h"

namespace qz {
namespace {

class DrawingEngine : public QIconEngine {
 public:
  explicit DrawingEngine(QByteArray drawing) : drawing_(std::move(drawing)) {}

  QIconEngine* clone() const override { return new DrawingEngine(drawing_); }

  void paint(QPainter* painter, const QRect& area, QIcon::Mode mode, QIcon::State) override {
    QByteArray drawing = drawing_;
    const std::pair<const char*, QColor> colors[] = {
        {"\"currentColor\"", QApplication::palette().color(QPalette::WindowText)},
        {"\"accent\"", AccentColor()},
        {"\"good\"", GoodColor()},
        {"\"bad\"", BadColor()},
        {"\"warning\"", WarningColor()}};
    const QColor selected = QApplication::palette().color(QPalette::HighlightedText);
    for (const auto& [name, color] : colors) {
      const QColor& shown = mode == QIcon::Selected ? selected : color;
      drawing.replace(name, '"' + shown.name().toLatin1() + '"');
    }
    painter->save();
    painter->setRenderHint(QPainter::Antialiasing);
    if (mode == QIcon::Disabled) painter->setOpacity(0.35);
    const int side = qMin(area.width(), area.height());
    QRect square(0, 0, side, side);
    square.moveCenter(area.center());
    QSvgRenderer(drawing).render(painter, square);
    painter->restore();
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    return scaledPixmap(size, mode, state, 1);
  }

  QPixmap scaledPixmap(const QSize& size, QIcon::Mode mode, QIcon::State state, qreal) override {
    QPixmap pixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    paint(&painter, pixmap.rect(), mode, state);
    return pixmap;
  }

 private:
  QByteArray drawing_;
};

}  // namespace

QIcon LoadIcon(const QString& file) {
  QFile source(file);
  if (!source.open(QIODevice::ReadOnly)) return {};
  return QIcon(new DrawingEngine(source.readAll()));
}

}  // namespace qz
