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

}  // namespace

void SetNumberField(QLineEdit& edit, std::uint32_t value, std::uint32_t maximum, NumberForm form) {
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
