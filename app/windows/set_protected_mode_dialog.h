#pragma once

#include <QDialog>
#include <memory>
#include <string>

namespace Ui {
class SetProtectedModeDialog;
}

namespace qz {

struct Wording;

// A new password for the programmer, and who is logged in on it afterwards.
class QZ_SetProtectedMode : public QDialog {
  Q_OBJECT

 public:
  explicit QZ_SetProtectedMode(const Wording& wording, QWidget* parent = nullptr);
  ~QZ_SetProtectedMode() override;

  std::string Password() const;
  bool AdminMode() const;
  void accept() override;

 private:
  std::unique_ptr<::Ui::SetProtectedModeDialog> ui_;
};

}  // namespace qz
