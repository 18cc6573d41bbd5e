#include "common/windows/style.h"

#include <QApplication>
#include <QDialog>
#include <QKeyEvent>
#include <QLabel>
#include <QMessageBox>
#include <QPalette>
#include <QProxyStyle>
#include <QPushButton>
#include <QScreen>
#include <QStyleOption>

#include "common/windows/icons.h"

// Must stand outside every namespace; a static library's resources are not found otherwise.
static void InitResources() {
  Q_INIT_RESOURCE(windows);
}

namespace qz {
namespace {

struct ThemeColors {
  const char *window, *base, *alternate, *text, *muted, *border, *button, *hover;
  const char *accent, *good, *bad, *warning;
  const char* progress;  // readable under the text of a progress bar
};

constexpr ThemeColors kLight = {"#f3f5f7", "#ffffff", "#f7f9fb", "#1d252d", "#66717c",
                                "#c9d0d7", "#ffffff", "#e8f0f8", "#1767a8", "#1e7b45",
                                "#bf2f2f", "#a35a00", "#a9cdea"};
constexpr ThemeColors kDark = {"#22262b", "#1a1d21", "#1f2327", "#e4e8ec", "#98a3ad",
                               "#454c54", "#2f353b", "#3a434c", "#4a9fe0", "#44ad70",
                               "#e5686a", "#dd9a3c", "#2b5e88"};

const ThemeColors& ColorsOf(Theme theme) {
  return theme == Theme::Dark ? kDark : kLight;
}
// From the application's palette: each library that has these windows has its own copy of this
// code.
const ThemeColors& Colors() {
  return ColorsOf(CurrentTheme());
}

QPalette MakePalette(const ThemeColors& colors) {
  QPalette palette;
  const auto set = [&palette](QPalette::ColorRole role, const char* color) {
    palette.setColor(role, QColor(color));
  };
  set(QPalette::Window, colors.window);
  set(QPalette::Base, colors.base);
  set(QPalette::AlternateBase, colors.alternate);
  set(QPalette::ToolTipBase, colors.base);
  set(QPalette::Button, colors.button);
  set(QPalette::Mid, colors.border);
  set(QPalette::Dark, colors.border);  // lines between parts of a window
  set(QPalette::Light, colors.window);
  for (const auto role :
       {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText})
    set(role, colors.text);
  set(QPalette::PlaceholderText, colors.muted);
  set(QPalette::Highlight, kLight.accent);
  set(QPalette::HighlightedText, "#ffffff");
  set(QPalette::Link, colors.accent);
  for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
    QColor faded(colors.muted);
    faded.setAlphaF(0.65f);
    palette.setColor(QPalette::Disabled, role, faded);
  }
  return palette;
}

constexpr char kSheet[] = R"(
QToolTip { border: 1px solid @border; padding: 3px; }
QPushButton { border: 1px solid @border; border-radius: 4px; padding: 4px 12px;
  min-height: 18px; background: @button; outline: none; }
QPushButton:hover { background: @hover; }
QPushButton:pressed, QPushButton:checked { background: @hover; border-color: @accent; }
QPushButton:focus { border-color: @accent; background: @hover; }
QPushButton:default { border-color: @accent; }
QPushButton:disabled { background: @window; }
QGroupBox { border: 1px solid @border; border-radius: 6px; margin-top: 9px; padding-top: 7px; }
QGroupBox::title { subcontrol-origin: margin; left: 10px; padding: 0 4px; color: @muted; }
QLineEdit, QPlainTextEdit, QTextEdit, QAbstractItemView { border: 1px solid @border;
  border-radius: 4px; background: @base; }
QLineEdit { padding: 3px 5px; }
QLineEdit:focus, QPlainTextEdit:focus, QAbstractItemView:focus { border-color: @accent; }
QLineEdit:disabled, QLineEdit:read-only { background: @window; }
QCheckBox::indicator, QGroupBox::indicator, QAbstractItemView::indicator { width: 14px;
  height: 14px; border: 1px solid @muted; border-radius: 3px; background: @base; }
QCheckBox::indicator:checked, QGroupBox::indicator:checked, QAbstractItemView::indicator:checked {
  border-color: @fill; background: @fill; image: url(:/windows/check.svg); }
QCheckBox::indicator:focus, QRadioButton::indicator:focus { border-color: @accent; }
QRadioButton::indicator { width: 14px; height: 14px; border: 1px solid @muted;
  border-radius: 8px; background: @base; }
QRadioButton::indicator:checked { width: 6px; height: 6px; border: 5px solid @fill;
  background: #ffffff; }
QCheckBox::indicator:disabled, QRadioButton::indicator:disabled { border-color: @border; }
QCheckBox::indicator:checked:disabled, QRadioButton::indicator:checked:disabled {
  border-color: @border; background-color: @border; }
QDialog QTableView::item { border: none; padding: 0 3px; }
QHeaderView { border: none; }
QHeaderView::section { border: none; border-bottom: 1px solid @border; padding: 4px 6px;
  background: @window; color: @muted; }
QToolBar { border: none; spacing: 2px; padding: 3px; }
QToolButton { border: 1px solid transparent; border-radius: 4px; padding: 4px; }
QToolButton:hover { background: @hover; }
QToolButton:pressed, QToolButton:checked { background: @hover; border-color: @accent; }
QTabBar { qproperty-expanding: false; qproperty-drawBase: false; }
QScrollBar { border: none; background: transparent; }
QScrollBar:vertical { width: 12px; }
QScrollBar:horizontal { height: 12px; }
QScrollBar::handle { background: @muted; border-radius: 3px; margin: 3px; }
QScrollBar::handle:vertical { min-height: 30px; }
QScrollBar::handle:horizontal { min-width: 30px; }
QScrollBar::handle:hover { background: @accent; }
QScrollBar::handle:disabled { background: @border; }
QScrollBar::add-line, QScrollBar::sub-line { width: 0; height: 0; }
QScrollBar::add-page, QScrollBar::sub-page { background: transparent; }
QAbstractScrollArea::corner { background: transparent; }
QProgressBar { border: 1px solid @border; border-radius: 4px; text-align: center;
  background: @base; min-height: 16px; }
QProgressBar::chunk { background: @progress; border-radius: 3px; }
)";

QString MakeSheet(const ThemeColors& colors) {
  QString sheet = kSheet;
  const std::pair<const char*, const char*> names[] = {
      {"@border", colors.border}, {"@button", colors.button}, {"@hover", colors.hover},
      {"@accent", colors.accent}, {"@window", colors.window}, {"@muted", colors.muted},
      {"@base", colors.base},     {"@fill", kLight.accent},   {"@progress", colors.progress}};
  for (const auto& [name, color] : names) sheet.replace(name, color);
  return sheet;
}

// Else a dialog's buttons could stand below the screen.
void FitScreen(QDialog& dialog) {
  const QWidget* const owner = dialog.parentWidget();  // whose screen it will be on
  const QSize frame(8, 36);
  const QSize room = (owner ? owner : &dialog)->screen()->availableSize() - frame;
  const QSize size = dialog.size().boundedTo(room);
  if (size != dialog.size() && !dialog.isMaximized()) dialog.resize(size);
}

// Fusion with drawings of the suite's own.
class SuiteStyle : public QProxyStyle {
 public:
  SuiteStyle() : QProxyStyle("Fusion") {}

  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* data) const override {
    if (hint == SH_DialogButtonBox_ButtonsHaveIcons) return 0;
    // On some desktops a click that only selects would open what it hits.
    if (hint == SH_ItemView_ActivateItemOnSingleClick) return 0;
    // A main window moves its parts by animations, which pile up during a long call.
    if (hint == SH_Widget_Animation_Duration) return 0;
    return QProxyStyle::styleHint(hint, option, widget, data);
  }

  using QProxyStyle::polish;
  void polish(QWidget* widget) override {
    QProxyStyle::polish(widget);
    if (qobject_cast<QPushButton*>(widget) || qobject_cast<QDialog*>(widget)) {
      widget->installEventFilter(this);
    }
    // Names of files and texts from others may hold HTML, which could load anything. Tool tips and
    // the texts of message boxes are labels, too; one with HTML of its own says so by its format.
    if (auto* const label = qobject_cast<QLabel*>(widget);
        label && label->textFormat() == Qt::AutoText) {
      label->setTextFormat(Qt::PlainText);
    }
  }

  bool eventFilter(QObject* object, QEvent* event) override {
    if (event->type() == QEvent::Show && !event->spontaneous()) {
      if (auto* const dialog = qobject_cast<QDialog*>(object)) FitScreen(*dialog);
      return false;
    }
    if (event->type() != QEvent::KeyPress) return false;
    const auto* key = static_cast<QKeyEvent*>(event);
    // Barcode scanners type into whatever is open: a letter or blank of a code is no answer.
    if (qobject_cast<QMessageBox*>(static_cast<QWidget*>(object)->window()) &&
        !key->modifiers().testFlag(Qt::AltModifier) && !key->text().isEmpty() &&
        key->text().front().isPrint()) {
      return true;
    }
    // Enter presses the button that has the focus, also one that is never a dialog's default.
    auto* const button = qobject_cast<QPushButton*>(object);
    if (!button || (key->key() != Qt::Key_Return && key->key() != Qt::Key_Enter)) return false;
    if (!key->isAutoRepeat()) button->click();
    return true;
  }

  // An arrow up stands for "from the smallest on"; Qt has it the other way round.
  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override {
    const auto* header = qstyleoption_cast<const QStyleOptionHeader*>(option);
    if (element != PE_IndicatorHeaderArrow || !header) {
      QProxyStyle::drawPrimitive(element, option, painter, widget);
      return;
    }
    QStyleOptionHeader turned(*header);
    turned.sortIndicator = header->sortIndicator == QStyleOptionHeader::SortUp
                               ? QStyleOptionHeader::SortDown
                               : QStyleOptionHeader::SortUp;
    QProxyStyle::drawPrimitive(element, &turned, painter, widget);
  }

  // The chosen entry of a menu is tinted like a button, so that its icon stays visible.
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override {
    const auto* item = qstyleoption_cast<const QStyleOptionMenuItem*>(option);
    if (!item) {
      QProxyStyle::drawControl(element, option, painter, widget);
      return;
    }
    QStyleOptionMenuItem tinted(*item);
    tinted.palette.setColor(QPalette::Highlight, Colors().hover);
    tinted.palette.setColor(QPalette::HighlightedText, tinted.palette.color(QPalette::Text));
    QProxyStyle::drawControl(element, &tinted, painter, widget);
  }

  QIcon standardIcon(StandardPixmap picture, const QStyleOption* option,
                     const QWidget* widget) const override {
    switch (picture) {
      case SP_MessageBoxCritical:
        return LoadIcon(":/windows/error.svg");
      case SP_MessageBoxWarning:
        return LoadIcon(":/windows/warning.svg");
      case SP_MessageBoxInformation:
        return LoadIcon(":/windows/information.svg");
      case SP_MessageBoxQuestion:
        return LoadIcon(":/windows/question.svg");
      default:
        return QProxyStyle::standardIcon(picture, option, widget);
    }
  }
};

}  // namespace

void ApplyStyle(QApplication& application) {
  ApplyStyle(application, CurrentTheme());
}

void ApplyStyle(QApplication& application, Theme theme) {
  InitResources();
  application.setStyle(new SuiteStyle);
  application.setPalette(MakePalette(ColorsOf(theme)));
  application.setStyleSheet(MakeSheet(ColorsOf(theme)));
}

Theme CurrentTheme() {
  return QApplication::palette().color(QPalette::Window).lightness() < 128 ? Theme::Dark
                                                                           : Theme::Light;
}

QColor AccentColor() {
  return Colors().accent;
}
QColor GoodColor() {
  return Colors().good;
}
QColor BadColor() {
  return Colors().bad;
}
QColor WarningColor() {
  return Colors().warning;
}
QColor MutedColor() {
  return Colors().muted;
}

void MakeBold(QWidget& widget) {
  QFont font = widget.font();
  font.setBold(true);
  widget.setFont(font);
}

void KeepPlaceWhenHidden(QWidget& widget) {
  QSizePolicy policy = widget.sizePolicy();
  policy.setRetainSizeWhenHidden(true);
  widget.setSizePolicy(policy);
}

QString NoteSheet() {
  return CurrentTheme() == Theme::Dark ? "color: #dcd68e; background: #302f20;"
                                       : "color: #606000; background: #ffffdc;";
}

QFont FixedFont() {
  QFont font;
  font.setFamilies({"Courier New", "DejaVu Sans Mono", "Liberation Mono"});
  font.setStyleHint(QFont::Monospace);
  font.setFixedPitch(true);
  return font;
}

}  // namespace qz
