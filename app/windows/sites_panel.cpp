#include "app/windows/sites_panel.h"

#include <QGridLayout>
#include <QLabel>
#include <QPushButton>

#include "common/windows/icons.h"
#include "common/windows/style.h"

namespace qz {
namespace {

constexpr int kRows = kMaxSites / 2;
constexpr int kColumns = 3;
constexpr int kSignSize = 20;

struct Sign {
  const char* icon;
  const char* name;  // for screen readers and as a tool tip
};

// In the order of SiteSign.
constexpr Sign kSigns[] = {{"site_absent", "Not available"}, {"site_disabled", "Disabled"},
                           {"site_ready", "Ready"},          {"site_running", "Running"},
                           {"site_passed", "Passed"},        {"site_failed", "Failed"}};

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
      auto* number = new QLabel(QString::number(site + 1));
      number->setAlignment(Qt::AlignCenter);
      number->setFixedSize(24, 24);
      auto* sign = new QLabel;
      sign->setObjectName(QString("sign%1").arg(site + 1));
      auto* info = new QPushButton("Info");
      info->setObjectName(QString("info%1").arg(site + 1));
      connect(info, &QPushButton::clicked, this, [this, site] { emit InfoRequested(site + 1); });
      grid->addWidget(number, row + 1, left, Qt::AlignCenter);
      grid->addWidget(sign, row + 1, left + 1, Qt::AlignCenter);
      grid->addWidget(info, row + 1, left + 2);
      rows_[static_cast<std::size_t>(site)] = {number, sign, info};
    }
  }
  grid->setColumnMinimumWidth(kColumns, 6);
}

void SitesPanel::ShowSites(const std::array<SiteView, kMaxSites>& sites) {
  for (std::size_t i = 0; i < sites.size(); ++i) {
    const auto& [number, sign, info] = rows_[i];
    const bool active = sites[i].active;
    number->setStyleSheet(QString("border: 1px solid %1; border-radius: 12px; color: %1; "
                                  "font-weight: %2;")
                              .arg((active ? AccentColor() : palette().color(QPalette::Mid)).name(),
                                   active ? "bold" : "normal"));
    const auto& [icon, name] = kSigns[static_cast<std::size_t>(sites[i].sign)];
    sign->setPixmap(LoadIcon(QString(":/app/%1.svg").arg(icon))
                        .pixmap(QSize(kSignSize, kSignSize), devicePixelRatio()));
    sign->setToolTip(name);
    sign->setAccessibleName(name);
    info->setEnabled(sites[i].hasDetails());
  }
}

}  // namespace qz
