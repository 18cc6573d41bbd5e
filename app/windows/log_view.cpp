/*
 * Keeps a capped list of coloured lines and a text document in step, one text block for each line.
 * Append() lets the list decide how many old lines go, removes as many blocks from the top, and
 * adds the new ones at the bottom. The view follows the end only while the user has it in view.
 */
#include "app/windows/log_view.h"

#include <QScrollBar>
#include <QTextBlock>
#include <cmath>

#include "common/windows/qt_text.h"
#include "common/windows/style.h"

namespace qz {
namespace {

double Luminance(const QColor& colour) {
  const auto part = [](double value) { return std::pow(value, 2.2); };
  return 0.2126 * part(colour.redF()) + 0.7152 * part(colour.greenF()) +
         0.0722 * part(colour.blueF());
}

// Only dark backgrounds change the colour. On black, with luminance 0, the loop goes on until the
// colour's luminance reaches 5.5 * 0.05 - 0.05 = 0.225.
QColor Readable(LogColour colour, const QColor& background) {
  constexpr double kContrast = 5.5;
  QColor shown(colour.red, colour.green, colour.blue);
  const auto lighter = [](int part) { return part + (255 - part) / 16 + 1; };
  while (background.lightness() < 128 &&
         Luminance(shown) + 0.05 < kContrast * (Luminance(background) + 0.05)) {
    shown.setRgb(lighter(shown.red()), lighter(shown.green()), lighter(shown.blue()));
  }
  return shown;
}

}  // namespace

LogView::LogView(QWidget* parent) : QPlainTextEdit(parent) {
  setReadOnly(true);
  // A history of edits would keep the text of dropped lines in memory.
  setUndoRedoEnabled(false);
  setFont(FixedFont());
  // Lines that wrap anew, as when the scroll bar appears, must not hide the end.
  QScrollBar* const bar = verticalScrollBar();
  connect(bar, &QScrollBar::rangeChanged, this, [this, bar] {
    if (atEnd_) bar->setValue(bar->maximum());
  });
  connect(bar, &QScrollBar::valueChanged, this,
          [this, bar] { atEnd_ = bar->value() == bar->maximum(); });
}

void LogView::Append(LogColour colour, const std::string& text) {
  const std::size_t before = log_.Lines().size();
  const std::size_t dropped = log_.Append(colour, text);
  // Taken before the edits below, which can move the scroll bar and so change atEnd_.
  const bool atEnd = atEnd_;

  QTextCursor cursor(document());
  // When no old line stays, there is no block to select up to, so the whole document goes. This
  // also covers the first call, with 0 and 0.
  if (dropped == before) {
    cursor.select(QTextCursor::Document);
  } else {
    // With two lines dropped, the selection runs from the start to the beginning of the third
    // block, line breaks included.
    cursor.setPosition(document()->findBlockByNumber(static_cast<int>(dropped)).position(),
                       QTextCursor::KeepAnchor);
  }
  cursor.removeSelectedText();

  QTextCharFormat format;
  format.setForeground(Readable(colour, palette().color(QPalette::Base)));
  cursor.movePosition(QTextCursor::End);
  for (std::size_t line = before - dropped; line < log_.Lines().size(); ++line) {
    if (line > 0) cursor.insertBlock();
    cursor.insertText(ToQString(log_.Lines()[line].text), format);
  }
  if (atEnd) verticalScrollBar()->setValue(verticalScrollBar()->maximum());
}

void LogView::Clear() {
  log_.Clear();
  clear();
}

}  // namespace qz
