// The look that every window of the suite shares, in a light and a dark form.
#pragma once

#include <QColor>
#include <QFont>
#include <QString>

class QApplication;
class QWidget;

namespace qz {

enum class Theme { Light, Dark };

// Called once at start, before the first window: takes the system's light or dark theme over.
void ApplyStyle(QApplication& application);
void ApplyStyle(QApplication& application, Theme theme);
Theme CurrentTheme();

// Colours with a meaning; each is readable as text on a window and with white text on it.
QColor AccentColor();
QColor GoodColor();     // passed, connected
QColor BadColor();      // failed, error
QColor WarningColor();  // attention, running
QColor MutedColor();    // secondary text, disabled

void MakeBold(QWidget& widget);
// The window keeps its shape when the widget hides.
void KeepPlaceWhenHidden(QWidget& widget);

// Style sheet of a read-only text that stands out as information.
QString NoteSheet();

// For columns of numbers, memory dumps and programmer commands.
QFont FixedFont();

}  // namespace qz
