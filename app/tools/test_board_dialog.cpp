#include "app/tools/test_board_dialog.h"

#include <QStyle>

#include "app/core/self_test/board_prompt.h"
#include "app/windows/dialog_texts.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_test_board_dialog.h"

namespace qz {

CQZ_HwTestMsgDlg::CQZ_HwTestMsgDlg(const BoardPrompt& prompt, const Wording& wording,
                                   QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<::Ui::TestBoardDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  const int size = style()->pixelMetric(QStyle::PM_MessageBoxIconSize, nullptr, this);
  ui_->labelIcon->setPixmap(
      style()->standardIcon(QStyle::SP_MessageBoxInformation, nullptr, this).pixmap(size));
  MakeBold(*ui_->labelPrompt);
  ui_->labelPrompt->setText(ToQString(prompt.text));
  ui_->picture->SetPlace(prompt);
  connect(ui_->buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
}

CQZ_HwTestMsgDlg::~CQZ_HwTestMsgDlg() = default;

}  // namespace qz
