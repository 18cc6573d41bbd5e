#include "image/windows/range_dialogs.h"

#include <QDialogButtonBox>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QMessageBox>
#include <limits>

#include "common/number_text.h"
#include "common/windows/number_fields.h"
#include "common/windows/qt_text.h"
#include "image/core/image_context.h"

namespace qz {
namespace {

constexpr std::uint32_t kLastAddress = std::numeric_limits<std::uint32_t>::max();
constexpr std::uint32_t kLargestOffset = 256;
constexpr std::size_t kLongestPattern = 1000;
constexpr char kInvalidNumber[] = "Invalid number";

}  // namespace

bool GetHexField(ImageContext& context, QLineEdit& edit, std::uint32_t& value,
                 std::uint32_t minimum, std::uint32_t maximum) {
  return ReadNumberField(
      edit, value, minimum, maximum,
      {kInvalidNumber, "Out of range. Please enter a value between %lX and %lX."},
      [&context](const QString& text) { context.ReportCreationError(text.toStdString()); });
}

ItemDialog::ItemDialog(ImageContext& context, const char* title, const char* explanation,
                       QWidget* parent)
    : QDialog(parent), context_(context), fields_(new QFormLayout) {
  setWindowTitle(title);
  auto* const layout = new QVBoxLayout(this);
  auto* const text = new QLabel(explanation, this);
  text->setWordWrap(true);
  text->setMinimumWidth(380);
  layout->addWidget(text);
  layout->addSpacing(6);
  layout->addLayout(fields_);
  auto* const buttons = new QDialogButtonBox(QDialogButtonBox::Ok | QDialogButtonBox::Cancel, this);
  connect(buttons, &QDialogButtonBox::accepted, this, &QDialog::accept);
  connect(buttons, &QDialogButtonBox::rejected, this, &QDialog::reject);
  layout->addSpacing(6);
  layout->addWidget(buttons);
}

ItemDialog::RangeFields ItemDialog::AddRange(const char* label, ItemRange range) {
  const RangeFields fields{new QLineEdit(this), new QLineEdit(this)};
  SetNumberField(*fields.start, range.start, kLastAddress, NumberForm::Hexadecimal);
  SetNumberField(*fields.end, range.end, kLastAddress, NumberForm::Hexadecimal);
  auto* const row = new QHBoxLayout;
  row->addWidget(fields.start);
  row->addWidget(new QLabel("-", this));
  row->addWidget(fields.end);
  fields_->addRow(label, row);
  return fields;
}

QLineEdit* ItemDialog::AddField(const char* label) {
  auto* const field = new QLineEdit(this);
  fields_->addRow(label, field);
  return field;
}

bool ItemDialog::ReadRange(const RangeFields& fields, ItemRange& range, const RangeRules& rules) {
  constexpr char kInvalidRange[] = "Invalid start/end address range.";
  const ItemRange& bounds = rules.bounds;
  ItemRange read;
  // An emptied end doesn't count as 0: of a file that begins there, a single byte would be left.
  if (!rules.openEnd && IsLeftOut(fields.end->text().toStdString())) {
    context_.ReportCreationError(kInvalidNumber);
    fields.end->setFocus();
    return false;
  }
  if (!GetHexField(context_, *fields.start, read.start, bounds.start, bounds.end) ||
      !GetHexField(context_, *fields.end, read.end, bounds.start, bounds.end))
    return false;
  if (read.end < read.start && !(rules.openEnd && read.end == 0)) {
    context_.ReportCreationError(kInvalidRange);
    if (rules.warnToo) QMessageBox::warning(this, windowTitle(), kInvalidRange);
    return false;
  }
  range = read;
  return true;
}

CAddExcludeDlg::CAddExcludeDlg(ImageContext& context, ItemRange range, QWidget* parent)
    : ItemDialog(context, "Exclude Range",
                 "Specify a buffer address range that will not be programmed.", parent),
      rangeFields_(AddRange("Buffer range:", range)) {}

void CAddExcludeDlg::accept() {
  if (ReadRange(rangeFields_, range_, {})) QDialog::accept();
}

bool CAddExcludeDlg::Apply(DATAITEM& item) const {
  return context_.SetItemOutputRange(item, range_.start, range_.end);
}

CAddConstDlg::CAddConstDlg(ImageContext& context, ItemRange range, const std::string& pattern,
                           QWidget* parent)
    : ItemDialog(context, "Add Constant Data Pattern",
                 "Specify the data pattern to be used to repeatedly fill the specified buffer "
                 "address range.",
                 parent),
      rangeFields_(AddRange("Buffer range:", range)),
      patternField_(AddField("Data pattern:")) {
  patternField_->setText(ToQString(pattern));
}

void CAddConstDlg::accept() {
  pattern_ = patternField_->text().toStdString();
  if (ReadRange(rangeFields_, range_, {.warnToo = true}) &&
      !context_.ParseDataPattern(pattern_, kLongestPattern).empty())
    QDialog::accept();
}

bool CAddConstDlg::Apply(DATAITEM& item) const {
  return context_.SetConstItemRange(item, range_.start, range_.end) &&
         context_.SetConstItemData(item, pattern_);
}

CAddVarDlg::CAddVarDlg(ImageContext& context, ItemRange range, std::uint32_t offset,
                       QWidget* parent)
    : ItemDialog(context, "Add Variable Data",
                 "At run-time, fills the specified buffer range with data taken from the specified "
                 "volatile memory offset.",
                 parent),
      rangeFields_(AddRange("Buffer range:", range)),
      offsetField_(AddField("Volatile memory offset:")) {
  SetNumberField(*offsetField_, offset, kLargestOffset, NumberForm::Hexadecimal);
}

void CAddVarDlg::accept() {
  if (ReadRange(rangeFields_, range_, {.warnToo = true}) &&
      GetHexField(context_, *offsetField_, offset_, 0, kLargestOffset))
    QDialog::accept();
}

bool CAddVarDlg::Apply(DATAITEM& item) const {
  return context_.SetVarItemOffset(item, offset_) &&
         context_.SetItemOutputRange(item, range_.start, range_.end);
}

CEditFileDlg::CEditFileDlg(ImageContext& context, const DATAITEM& item, QWidget* parent)
    : ItemDialog(context, "Edit File/Buffer Address Range",
                 "Copies data from a specified file range to a specified buffer range.", parent),
      item_(item) {
  const RangeFields original = AddRange("Original file range:", {item.firstAddr, item.lastAddr});
  original.start->setReadOnly(true);
  original.end->setReadOnly(true);
  fileFields_ = AddRange("New file range:", {item.srcStart, item.srcEnd});
  bufferFields_ = AddRange("Buffer range:", {item.outStart, item.outEnd});
}

void CEditFileDlg::accept() {
  ItemRange file, buffer;
  if (!ReadRange(fileFields_, file, {.bounds = {item_.firstAddr, item_.lastAddr}}) ||
      !ReadRange(bufferFields_, buffer, {.openEnd = true}))
    return;
  // An end of 0 stands for "as long as the file range", also after the start 0.
  if (context_.SetItemSourceRange(item_, file.start, file.end) &&
      (buffer.end == 0 ? context_.SetItemOutputOffset(item_, buffer.start)
                       : context_.SetItemOutputRange(item_, buffer.start, buffer.end)) &&
      context_.CheckOutputRange(item_))
    QDialog::accept();
}

}  // namespace qz
