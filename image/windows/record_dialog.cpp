#include "image/windows/record_dialog.h"

#include <QButtonGroup>
#include <QDialogButtonBox>
#include <QLabel>
#include <QRadioButton>
#include <QVBoxLayout>

#include "common/windows/style.h"

namespace qz {
namespace {

struct KindRow {
  ItemKind kind;
  const char* name;
  const char* explanation;
};
constexpr KindRow kKinds[] = {
    {ItemKind::File, "From source file", "(Data comes from a file)"},
    {ItemKind::Constant, "Constant data pattern", "(Manual data insertion--i.e. for Option Bytes)"},
    {ItemKind::Exclude, "Exclude range", "(Used to exclude an address range from programming)"},
    {ItemKind::Variable, "Variable data",
     "(Run-time data specification--i.e. for serial numbering, MAC addresses, etc.)"},
};

}  // namespace

CAddRecordDlg::CAddRecordDlg(QWidget* parent) : QDialog(parent), kinds_(new QButtonGroup(this)) {
  setWindowTitle("Add Data");
  auto* const layout = new QVBoxLayout(this);
  for (const KindRow& row : kKinds) {
    auto* const button = new QRadioButton(row.name, this);
    button->setObjectName(row.name);
    button->setChecked(row.kind == ItemKind::File);
    kinds_->addButton(button, static_cast<int>(row.kind));
    auto* const explanation = new QLabel(row.explanation, this);
    explanation->setIndent(22);
    explanation->setStyleSheet("color: " + MutedColor().name());
    layout->addWidget(button);
    layout->addWidget(explanation);
    layout->addSpacing(6);
  }
  auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
  connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
  layout->addWidget(buttons);
}

ItemKind CAddRecordDlg::Kind() const {
  return static_cast<ItemKind>(kinds_->checkedId());
}

}  // namespace qz
