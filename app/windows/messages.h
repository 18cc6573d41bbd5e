#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "app/core/state/ui.h"
#include "common/windows/number_fields.h"

class QWidget;

namespace qz {

void ShowMessage(QWidget* parent, const std::string& text, const std::string& title,
                 MessageIcon icon);
bool AskYesNo(QWidget* parent, const std::string& text, const std::string& title, MessageIcon icon);
// The same before something is lost: Enter alone answers No.
bool AskBeforeLoss(QWidget* parent, const std::string& text, const std::string& title);
void ShowError(QWidget* parent, const std::string& text);

// A number typed into a field. A wrong one is reported, and the field gets the focus back.
bool ValidateNumberField(QLineEdit& edit, std::uint32_t& value, std::uint32_t minimum,
                         std::uint32_t maximum, NumberForm form);

// For a field that must not be empty, where a number text may: reports it in the same way.
void ReportInvalidNumber(QLineEdit& edit);

// The bytes of a data pattern: "AB" in quotes, or numbers. Nothing after an error, which is
// reported.
std::optional<std::vector<std::uint8_t>> ParseDataField(QWidget* parent, const std::string& text,
                                                        std::size_t maximum);

}  // namespace qz
