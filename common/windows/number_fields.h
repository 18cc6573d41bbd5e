// Edit fields that hold one number text or an address.
#pragma once

#include <QString>
#include <cstdint>
#include <functional>

class QLineEdit;
class QWidget;

namespace qz {

enum class NumberForm { Hexadecimal, Decimal };

// Limits the field to the length of the maximum and shows the value: "H00FF" or "255". A number
// that is typed in the other form is shown in this one when the field is left.
void SetNumberField(QLineEdit& edit, std::uint32_t value, std::uint32_t maximum, NumberForm form);

// For an OK that comes while the cursor is still in such a field: "20000" among hexadecimal numbers
// may be meant as one. True: a number looks different now, and should be confirmed first.
bool ShowTypedNumbers(const QWidget& window);

// Reads the field. A text that is no number or a value outside the bounds is reported with the
// texts below, the field gets the focus back and the answer is false.
struct NumberFieldMessages {
  QString invalid;     // "Invalid Number"
  QString outOfRange;  // "Out of range %lX - %lX", both bounds
};
using MessageReport = std::function<void(const QString&)>;
bool ReadNumberField(QLineEdit& edit, std::uint32_t& value, std::uint32_t minimum,
                     std::uint32_t maximum, const NumberFieldMessages& messages,
                     const MessageReport& report);

// Only the parts of an IPv4 address can be typed; a whole one is acceptable input.
void LimitToIpAddress(QLineEdit& edit);

}  // namespace qz
