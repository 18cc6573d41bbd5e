#pragma once

#include <QDialog>
#include <memory>

#include "app/core/state/access_rights.h"

namespace Ui {
class ExitProtectedModeDialog;
}

namespace qz {

struct Wording;

// Asks for the password that ends an access mode.
class CQZ_ExitProtectedMode : public QDialog {
  Q_OBJECT

 public:
  CQZ_ExitProtectedMode(const Wording& wording, PasswordUse use, QWidget* parent = nullptr);
  ~CQZ_ExitProtectedMode() override;

  std::string Password() const;
  void accept() override;

 private:
  PasswordUse use_;
  std::unique_ptr<::Ui::ExitProtectedModeDialog> ui_;
};

}  // namespace qz
