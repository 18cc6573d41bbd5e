#include "app/windows/messages.h"

#include <QApplication>
#include <QLineEdit>
#include <QMessageBox>
#include <QRegularExpression>

#include "common/format.h"
#include "common/number_text.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"

namespace qz {
namespace {

constexpr char kInvalidNumber[] = "Invalid Number";

QMessageBox::Icon BoxIcon(MessageIcon icon) {
  switch (icon) {
    case MessageIcon::Information:
      return QMessageBox::Information;
    case MessageIcon::Warning:
      return QMessageBox::Warning;
    case MessageIcon::Error:
      return QMessageBox::Critical;
    case MessageIcon::Question:
      return QMessageBox::Question;
    case MessageIcon::None:
      break;
  }
  return QMessageBox::NoIcon;
}

// Texts of drivers hold tables with as many tabs between the columns as suited another font. As
// plain text their rows break and the values stand under the wrong heads.
QString WithTables(const QString& text) {
  static const QRegularExpression columns("\\S *\\t+ *\\S");
  if (!text.contains(columns)) return {};
  QString rows;
  for (const QString& line : text.split('\n')) {
    QStringList cells;
    for (const QString& piece : line.split('\t')) {
      if (const QString cell = piece.trimmed(); !cell.isEmpty()) cells += cell.toHtmlEscaped();
    }
    const bool isTableRow = cells.size() > 1;
    if (cells.isEmpty()) cells = {"&nbsp;"};
    rows += "<tr>";
    for (const QString& cell : cells) {
      if (!isTableRow) {
        rows += "<td colspan=\"9\">" + cell + "</td>";
      } else if (cell.startsWith("---")) {  // a rule that belongs under the row
        rows += "</tr><tr><td colspan=\"9\">" + cell + "</td>";
      } else {
        rows += "<td style=\"white-space: pre; padding-right: 16px\">" + cell + "</td>";
      }
    }
    rows += "</tr>";
  }
  return "<table cellspacing=\"0\" cellpadding=\"1\">" + rows + "</table>";
}

int Run(QWidget* parent, const std::string& text, const std::string& title, MessageIcon icon,
        QMessageBox::StandardButtons buttons,
        QMessageBox::StandardButton defaultButton = QMessageBox::NoButton) {
  QMessageBox box(BoxIcon(icon), ToQString(title), ToQString(text), buttons, parent);
  box.setDefaultButton(defaultButton);
  box.setTextFormat(Qt::PlainText);  // names of files and devices may hold "<"
  if (const QString tables = WithTables(box.text()); !tables.isEmpty()) {
    box.setTextFormat(Qt::RichText);
    box.setText(tables);
  }
  const DialogScope scope;
  return box.exec();
}

void ReportEntry(QWidget* parent, const std::string& text) {
  ShowMessage(parent, text, QApplication::applicationName().toStdString(), MessageIcon::Warning);
}

}  // namespace

void ShowMessage(QWidget* parent, const std::string& text, const std::string& title,
                 MessageIcon icon) {
  Run(parent, text, title, icon, QMessageBox::Ok);
}

bool AskYesNo(QWidget* parent, const std::string& text, const std::string& title,
              MessageIcon icon) {
  return Run(parent, text, title, icon, QMessageBox::Yes | QMessageBox::No) == QMessageBox::Yes;
}

bool AskBeforeLoss(QWidget* parent, const std::string& text, const std::string& title) {
  return Run(parent, text, title, MessageIcon::Warning, QMessageBox::Yes | QMessageBox::No,
             QMessageBox::No) == QMessageBox::Yes;
}

void ShowError(QWidget* parent, const std::string& text) {
  ShowMessage(parent, text, "Error", MessageIcon::Error);
}

bool ValidateNumberField(QLineEdit& edit, std::uint32_t& value, std::uint32_t minimum,
                         std::uint32_t maximum, NumberForm form) {
  const bool hexadecimal = form == NumberForm::Hexadecimal;
  return ReadNumberField(
      edit, value, minimum, maximum,
      {kInvalidNumber, hexadecimal ? "Out of range %lX - %lX" : "Out of range %ld - %ld"},
      [&edit](const QString& text) { ReportEntry(edit.window(), text.toStdString()); });
}

void ReportInvalidNumber(QLineEdit& edit) {
  ReportEntry(edit.window(), kInvalidNumber);
  edit.setFocus();
}

std::optional<std::vector<std::uint8_t>> ParseDataField(QWidget* parent, const std::string& text,
                                                        std::size_t maximum) {
  BytePattern pattern = ParseBytePattern(text, maximum);
  switch (pattern.error) {
    case PatternError::None:
      return std::move(pattern.bytes);
    case PatternError::NoData:
      ReportEntry(parent, "The data field doen't contain valid data.");
      break;
    case PatternError::InvalidNumber:
      ReportEntry(parent, kInvalidNumber);
      break;
    case PatternError::OutOfRange:
      ReportEntry(parent, Format("Out of range %lX - %lX", 0u, 255u));
      break;
  }
  return std::nullopt;
}

}  // namespace qz
