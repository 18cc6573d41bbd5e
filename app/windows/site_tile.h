#pragma once

#include <QIcon>
#include <QLabel>

#include "app/core/state/main_view.h"

namespace qz {

// Number and state of one site. Passed and failed fill it with their colour, so that they can be
// told apart from far away.
class SiteTile : public QLabel {
  Q_OBJECT

 public:
  SiteTile(int site, QWidget* parent = nullptr);
  void ShowSite(const SiteView& site);

  QSize sizeHint() const override { return {80, 30}; }
  QSize minimumSizeHint() const override { return sizeHint(); }

 protected:
  void paintEvent(QPaintEvent* event) override;

 private:
  SiteView site_;
  QIcon icon_;
};

}  // namespace qz
