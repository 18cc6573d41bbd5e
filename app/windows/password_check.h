#pragma once

#include "app/core/state/access_rights.h"

class QLineEdit;

namespace qz {

// The passwords typed into a dialog; what is wrong with them is told.
bool CheckPassword(const QLineEdit& password, PasswordUse use);
bool CheckNewPassword(const QLineEdit& password, const QLineEdit& confirmation, PasswordUse use);

}  // namespace qz
