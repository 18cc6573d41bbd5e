#include "app/windows/sites_panel.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include "app/windows/site_tile.h"

namespace qz {
namespace {

constexpr int kRows = kMaxSites / 2;
constexpr int kColumns = 3;

}  // namespace

SitesPanel::SitesPanel(QWidget* parent) : QWidget(parent) {
  auto* grid = new QGridLayout(this);
  grid->setContentsMargins(0, 0, 0, 0);
  grid->setHorizontalSpacing(8);
  grid->setVerticalSpacing(5);
  for (int half = 0; half < 2; ++half) {
    const int left = half * (kColumns + 1);
    int column = left;
    for (const char* text : {"Site", "Status", "Error"}) {
      grid->addWidget(new QLabel(text), 0, column++, Qt::AlignHCenter);
    }
    for (int row = 0; row < kRows; ++row) {
      const int site = half * kRows + row;
      auto* tile = new SiteTile(site + 1);
      tile->setObjectName(QString("sign%1").arg(site + 1));
      auto* info = new QPushButton("Info");
      info->setObjectName(QString("info%1").arg(site + 1));
      connect(info, &QPushButton::clicked, this, [this, site] { emit InfoRequested(site + 1); });
      grid->addWidget(tile, row + 1, left, 1, 2);
      grid->addWidget(info, row + 1, left + 2);
      rows_[static_cast<std::size_t>(site)] = {tile, info};
    }
  }
  grid->setColumnMinimumWidth(kColumns, 6);
  for (int row = 1; row <= kRows; ++row) grid->setRowStretch(row, 1);  // all but the headers
}

void SitesPanel::ShowSites(const std::array<SiteView, kMaxSites>& sites) {
  for (std::size_t i = 0; i < sites.size(); ++i) {
    const auto& [tile, info] = rows_[i];
    tile->ShowSite(sites[i]);
    info->setEnabled(sites[i].hasDetails());
  }
}

}  // namespace qz
