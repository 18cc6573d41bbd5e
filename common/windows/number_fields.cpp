#include "common/windows/number_fields.h"

#include <QKeyEvent>
#include <QLineEdit>
#include <QRegularExpression>
#include <QValidator>
#include <algorithm>

#include "common/format.h"
#include "common/number_text.h"
#include "common/windows/qt_text.h"

namespace qz {
namespace {

// As in the address fields of other programs, "." goes on to the next number, which is typed over.
// Blanks around a copied address don't matter.
class IpAddressValidator : public QValidator {
 public:
  using QValidator::QValidator;

  State validate(QString& text, int&) const override {
    static const QString kField = R"((25[0-5]|2[0-4]\d|[01]?\d?\d))";
    static const QRegularExpression kWhole("^" + kField + "(\\." + kField + "){3}\\z");
    // A field that is typed anew is empty for a while. One above 255 stays for who confirms it.
    static const QRegularExpression kUnfinished(R"(^\d{0,3}(\.\d{0,3}){0,3}\z)");
    text = text.trimmed();
    if (kWhole.match(text).hasMatch()) return Acceptable;
    return kUnfinished.match(text).hasMatch() ? Intermediate : Invalid;
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() != QEvent::KeyPress || static_cast<QKeyEvent*>(event)->text() != ".") {
      return false;
    }
    auto* const edit = static_cast<QLineEdit*>(object);
    const QString text = edit->text();
    const auto next = text.indexOf('.', edit->cursorPosition()) + 1;
    if (next == 0 || text.count('.') < 3 || edit->selectedText() == text) return false;
    const auto end = text.indexOf('.', next);
    edit->setSelection(next, (end < 0 ? text.size() : end) - next);
    return true;
  }
};

constexpr char kMaximum[] = "numberMaximum", kForm[] = "numberForm";

// True: it was typed in the other form, and has other digits now.
bool ShowTypedNumber(QLineEdit& edit) {
  const std::string text = edit.text().toStdString();
  const auto number = ParseNumberText(text);
  const std::uint32_t maximum = edit.property(kMaximum).toUInt();
  if (!edit.property(kForm).isValid() || IsLeftOut(text) || !number || *number > maximum) {
    return false;
  }
  const auto form = static_cast<NumberForm>(edit.property(kForm).toInt());
  SetNumberField(edit, *number, maximum, form);
  const NumberForm typed =
      HexDigit(text.front()) < 10 ? NumberForm::Decimal : NumberForm::Hexadecimal;
  return typed != form && *number > 9;
}

}  // namespace

void SetNumberField(QLineEdit& edit, std::uint32_t value, std::uint32_t maximum, NumberForm form) {
  if (!edit.property(kForm).isValid()) {
    const auto show = [&edit] {
      // Enter and another program's window don't leave the field.
      if (edit.window()->focusWidget() != &edit) ShowTypedNumber(edit);
    };
    // When the focus has moved.
    QObject::connect(&edit, &QLineEdit::editingFinished, &edit, show, Qt::QueuedConnection);
  }
  edit.setProperty(kForm, static_cast<int>(form));
  edit.setProperty(kMaximum, maximum);
  const auto hexadecimalLength = static_cast<int>(Format("H%lX", maximum).size());
  const auto decimalLength = static_cast<int>(Format("%lu", maximum).size());
  // The value is set first: one above the maximum still shows all its digits.
  edit.setMaxLength(32767);
  edit.setText(ToQString(form == NumberForm::Hexadecimal
                             ? Format("H%0*lX", hexadecimalLength - 1, value)
                             : Format("%lu", value)));
  const int limit = form == NumberForm::Hexadecimal ? hexadecimalLength
                                                    : std::max(hexadecimalLength, decimalLength);
  edit.setMaxLength(std::max(limit, static_cast<int>(edit.text().size())));
}

bool ShowTypedNumbers(const QWidget& window) {
  QLineEdit* first = nullptr;
  for (QLineEdit* const edit : window.findChildren<QLineEdit*>()) {
    if (ShowTypedNumber(*edit) && !first) first = edit;
  }
  if (!first) return false;
  first->setFocus();
  first->selectAll();
  return true;
}

bool ReadNumberField(QLineEdit& edit, std::uint32_t& value, std::uint32_t minimum,
                     std::uint32_t maximum, const NumberFieldMessages& messages,
                     const MessageReport& report) {
  const auto number = ParseNumberText(edit.text().toStdString());
  if (number && *number >= minimum && *number <= maximum) {
    value = *number;
    return true;
  }
  report(number ? ToQString(Format(messages.outOfRange.toStdString().c_str(), minimum, maximum))
                : messages.invalid);
  edit.setFocus();
  return false;
}

void LimitToIpAddress(QLineEdit& edit) {
  auto* const validator = new IpAddressValidator(&edit);
  edit.setValidator(validator);
  edit.installEventFilter(validator);
}

}  // namespace qz
