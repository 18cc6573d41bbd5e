#pragma once

#include <QDialog>

class QButtonGroup;

namespace qz {

enum class ItemKind { File, Constant, Exclude, Variable };

// Asks which kind of item to add.
class CAddRecordDlg : public QDialog {
 public:
  explicit CAddRecordDlg(QWidget* parent);
  ItemKind Kind() const;

 private:
  QButtonGroup* kinds_;
};

}  // namespace qz
