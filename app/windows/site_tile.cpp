#include "app/windows/site_tile.h"

#include <QPainter>
#include <algorithm>

#include "common/windows/icons.h"
#include "common/windows/style.h"

namespace qz {
namespace {

struct Sign {
  const char* icon;
  const char* name;  // for screen readers and as a tool tip
  QColor (*result)() = nullptr;  // fills the tile
};

// In the order of SiteSign.
constexpr Sign kSigns[] = {{"site_absent", "Not available"},
                           {"site_disabled", "Disabled"},
                           {"site_ready", "Ready"},
                           {"site_running", "Running"},
                           {"site_passed", "Passed", GoodColor},
                           {"site_failed", "Failed", BadColor},
                           {"site_unknown", "Result unknown", WarningColor}};

const Sign& SignOf(const SiteView& site) {
  return kSigns[static_cast<std::size_t>(site.sign)];
}

}  // namespace

SiteTile::SiteTile(int site, QWidget* parent) : QLabel(QString::number(site), parent) {
  setSizePolicy(QSizePolicy::Preferred, QSizePolicy::Expanding);
}

void SiteTile::ShowSite(const SiteView& site) {
  site_ = site;
  const Sign& sign = SignOf(site);
  icon_ = LoadIcon(QString(":/app/%1.svg").arg(sign.icon));
  setToolTip(sign.name);
  setAccessibleName(sign.name);
  update();
}

void SiteTile::paintEvent(QPaintEvent*) {
  QPainter painter(this);
  painter.setRenderHint(QPainter::Antialiasing);
  const Sign& shown = SignOf(site_);
  const bool result = shown.result != nullptr;
  const QColor colour = result         ? shown.result()
                        : site_.active ? AccentColor()
                                       : palette().color(QPalette::Mid);
  const QRect tile = rect().adjusted(1, 1, -1, -1);
  painter.setPen(result ? Qt::NoPen : QPen(colour));
  painter.setBrush(result ? QBrush(colour) : Qt::NoBrush);
  painter.drawRoundedRect(tile, 6, 6);

  const QRect left(tile.left(), tile.top(), tile.width() * 2 / 5, tile.height());
  const QRect right(left.right(), tile.top(), tile.right() - left.right(), tile.height());
  // On its own colour only the mark of the sign is seen: it can be larger than its place.
  const int side =
      std::min(right.width(), right.height() - 4) * (result ? 9 : 4) / (result ? 4 : 5);
  QRect sign(0, 0, side, side);
  sign.moveCenter(right.center());
  painter.save();
  painter.setClipRect(tile.adjusted(3, 0, -3, 0));
  icon_.paint(&painter, sign);
  painter.restore();

  QFont font = this->font();
  font.setBold(site_.active);
  font.setPixelSize(std::clamp(tile.height() / 2, 14, 30));
  painter.setFont(font);
  painter.setPen(result ? QColor(Qt::white) : colour);
  painter.drawText(left.translated(3, 0), Qt::AlignCenter, text());
}

}  // namespace qz
