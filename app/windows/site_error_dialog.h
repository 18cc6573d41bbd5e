#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class SiteErrorDialog;
}

namespace qz {

class Comm;
struct ProjectState;

// What went wrong in the last run: of the whole project (site 0), or with a tab for each failed
// site.
class CQZ_SiteErrDlg : public QDialog {
  Q_OBJECT

 public:
  // Asks for versions over the open link; they are left out without one.
  CQZ_SiteErrDlg(const ProjectState& state, Comm& instrument, int site, QWidget* parent = nullptr);
  ~CQZ_SiteErrDlg() override;

 private:
  void ShowSite(int site);

  const ProjectState& state_;
  std::unique_ptr<::Ui::SiteErrorDialog> ui_;
  std::string versions_;
};

}  // namespace qz
