// Edit fields that hold one number text or an address.
#pragma once

#include <QString>
#include <cstdint>
#include <functional>

class QLineEdit;

namespace qz {

enum class NumberForm { Hexadecimal, Decimal };

// Limits the field to the length of the maximum and shows the value: "H00FF" or "255".
void SetNumberField(QLineEdit& edit, std::uint32_t value, std::uint32_t maximum, NumberForm form);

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
