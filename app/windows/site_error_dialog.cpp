#include "app/windows/site_error_dialog.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTabBar>

#include "app/core/run/site_errors.h"
#include "app/core/state/project_state.h"
#include "app/windows/dialog_texts.h"
#include "common/format.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_site_error_dialog.h"

namespace qz {

CQZ_SiteErrDlg::CQZ_SiteErrDlg(const ProjectState& state, Comm& instrument, int site,
                               QWidget* parent)
    : QDialog(parent), state_(state), ui_(std::make_unique<::Ui::SiteErrorDialog>()) {
  ui_->setupUi(this);
  if (site == 0) setWindowTitle("Project Execution Error");
  DialogTexts(*this).Apply(state);
  ui_->errors->setStyleSheet(CurrentTheme() == Theme::Dark
                                 ? "QPlainTextEdit { color: #ffc9c9; background: #3a2326; }"
                                 : "QPlainTextEdit { color: #600000; background: #ffdcdc; }");
  ui_->errors->setFont(FixedFont());  // after the sheet, which sets the font back

  versions_ = DescribeVersions(instrument, state.project.driverModule);
  ui_->sites->setVisible(site > 0);
  for (int number = 1; site > 0 && number <= kMaxSites; ++number) {
    const Site& shown = state.sites[static_cast<std::size_t>(number - 1)];
    if (!shown.enabled || !shown.HasError()) continue;
    const int tab = ui_->sites->addTab(ToQString(Format("Site%d", number)));
    ui_->sites->setTabData(tab, number);
    if (number == site) ui_->sites->setCurrentIndex(tab);
  }
  ShowSite(site);

  connect(ui_->sites, &QTabBar::currentChanged, this,
          [this](int tab) { ShowSite(ui_->sites->tabData(tab).toInt()); });
  connect(ui_->copy, &QPushButton::clicked, this,
          [this] { QGuiApplication::clipboard()->setText(ui_->errors->toPlainText()); });
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
}

CQZ_SiteErrDlg::~CQZ_SiteErrDlg() = default;

void CQZ_SiteErrDlg::ShowSite(int site) {
  // An error of the whole project stands with every site.
  const Site& shown = state_.sites[site > 0 ? static_cast<std::size_t>(site - 1) : 0];
  ui_->errors->setPlainText(ToQString(DescribeErrors(shown.error, site) + "\n\n" + versions_));
}

}  // namespace qz
