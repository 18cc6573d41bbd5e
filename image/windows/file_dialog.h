#pragma once

#include <QDialog>
#include <memory>
#include <string>
#include <string_view>

namespace Ui {
class FileDialog;
}

namespace qz {

// "Binary file (*.bin)|*.bin|All files (*.*)|*.*||" in the form that the system's dialog takes.
QString FileDialogFilter(std::string_view filter);

// Picks the format and the file of a new item.
class CAddFileDlg : public QDialog {
  Q_OBJECT

 public:
  explicit CAddFileDlg(const std::string& formatCode, QWidget* parent);
  ~CAddFileDlg() override;

  std::string FormatCode() const;
  std::string Path() const;

 private:
  void ShowHelp();
  void Browse();

  std::unique_ptr<Ui::FileDialog> ui_;
};

}  // namespace qz
