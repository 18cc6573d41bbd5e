#pragma once

#include <QDialog>

#include "image/core/item.h"

class QButtonGroup;

namespace qz {

// Asks which kind of item to add.
class CAddRecordDlg : public QDialog {
 public:
  explicit CAddRecordDlg(QWidget* parent);
  ItemKind Kind() const;

 private:
  QButtonGroup* kinds_;
};

}  // namespace qz
