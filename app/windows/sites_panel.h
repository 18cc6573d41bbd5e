#pragma once

#include <QWidget>
#include <array>

#include "app/core/state/main_view.h"

class QPushButton;

namespace qz {

class SiteTile;

// Number, state and error button of each site, in two columns of four.
class SitesPanel : public QWidget {
  Q_OBJECT

 public:
  explicit SitesPanel(QWidget* parent = nullptr);
  void ShowSites(const std::array<SiteView, kMaxSites>& sites);

 signals:
  void InfoRequested(int site);  // 1 to 8

 private:
  struct Row {
    SiteTile* tile;
    QPushButton* info;
  };
  std::array<Row, kMaxSites> rows_;
};

}  // namespace qz
