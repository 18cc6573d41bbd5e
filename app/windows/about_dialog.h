#pragma once

#include <QDialog>
#include <memory>

namespace Ui {
class AboutDialog;
}

namespace qz {

struct Wording;

// Product, version and maker.
class CAboutDlg : public QDialog {
  Q_OBJECT

 public:
  explicit CAboutDlg(const Wording& wording, QWidget* parent = nullptr);
  ~CAboutDlg() override;

 private:
  std::unique_ptr<::Ui::AboutDialog> ui_;
};

}  // namespace qz
