#include "app/windows/password_check.h"

#include <QLineEdit>

#include "app/windows/messages.h"

namespace qz {

bool CheckPassword(const QLineEdit& password, PasswordUse use) {
  if (IsValidPassword(password.text().toStdString(), use)) return true;
  ShowError(password.window(), "Invalid password");
  return false;
}

bool CheckNewPassword(const QLineEdit& password, const QLineEdit& confirmation, PasswordUse use) {
  const bool bothTyped = !password.text().isEmpty() && !confirmation.text().isEmpty();
  if (bothTyped && password.text() != confirmation.text()) {
    ShowError(password.window(), "Passwords are not matching");
    return false;
  }
  return CheckPassword(bothTyped ? password : (password.text().isEmpty() ? password : confirmation),
                       use);
}

}  // namespace qz
