#include "app/tools/edit_volatile_dialog.h"

#include "app/core/programmer/volatile_memory.h"
#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_edit_volatile_dialog.h"

namespace qz {
namespace {

constexpr std::uint32_t kLastAddress = kVolatileSize - 1;

}  // namespace

CQZ_EditVolatileMem::CQZ_EditVolatileMem(const Wording& wording, std::uint32_t start,
                                         std::span<const std::uint8_t> bytes, QWidget* parent)
    : QDialog(parent), start_(start), ui_(std::make_unique<::Ui::EditVolatileDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  const auto end = start + static_cast<std::uint32_t>(bytes.size()) - 1;
  SetNumberField(*ui_->start, start, kLastAddress, NumberForm::Hexadecimal);
  ui_->start->selectAll();  // the field takes no more characters than it has
  SetNumberField(*ui_->end, end, kLastAddress, NumberForm::Hexadecimal);
  ui_->pattern->setFont(FixedFont());
  ui_->pattern->setText(ToQString(DataPatternText(bytes)));
  ui_->pattern->setCursorPosition(0);
}

CQZ_EditVolatileMem::~CQZ_EditVolatileMem() = default;

bool CQZ_EditVolatileMem::AllSites() const {
  return ui_->allSites->isChecked();
}

void CQZ_EditVolatileMem::accept() {
  std::uint32_t end = 0;
  if (!ValidateNumberField(*ui_->start, start_, 0, kLastAddress, NumberForm::Hexadecimal) ||
      !ValidateNumberField(*ui_->end, end, 0, kLastAddress, NumberForm::Hexadecimal)) {
    return;
  }
  if (end < start_) {
    ShowMessage(this, "Invalid start/end address range.", windowTitle().toStdString(),
                MessageIcon::Warning);
    return;
  }
  const std::size_t length = end - start_ + 1;
  const auto pattern = ParseDataField(this, ui_->pattern->text().toStdString(), length);
  if (!pattern) return;
  data_.resize(length);
  for (std::size_t i = 0; i < length; ++i) data_[i] = (*pattern)[i % pattern->size()];
  QDialog::accept();
}

}  // namespace qz
