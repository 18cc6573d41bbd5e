/*
 * Tries the application's rules for windows on ordinary Qt widgets: foreign text is not taken as
 * HTML, typed codes do not answer messages, and dialogs stay on the screen. The Style tests switch
 * none of this on themselves, so it has to be in force when they start. Answers to a message box
 * are set up before it opens, as the call returns only once it is closed. The last tests type into
 * an address field key by key.
 */
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QScreen>
#include <QToolTip>
#include <QVBoxLayout>

#include "common/windows/number_fields.h"
#include "tests/support/windows.h"

namespace qz {
namespace {

// As HTML, this name would be a large empty area.
constexpr char kForeignName[] = "<img width=600 height=500>";

TEST(Style, TextsAreNoHtmlUnlessTheySaySo) {
  QWidget window;
  // One label has its text before the window shows, the other gets it afterwards; the rule must
  // hold in both orders. As HTML the image would need 500 pixels, so a height below 100 tells
  // plain text.
  QLabel early(kForeignName, &window);
  QLabel own("<b>bold</b>", &window);
  // A format set on purpose must survive being shown.
  own.setTextFormat(Qt::RichText);
  window.show();
  QLabel late(&window);
  late.show();
  late.setText(kForeignName);
  for (QLabel* const label : {&early, &late}) {
    EXPECT_LT(label->sizeHint().height(), 100);
    EXPECT_EQ(label->textFormat(), Qt::PlainText);
  }
  EXPECT_EQ(own.textFormat(), Qt::RichText);

  int height = 0;
  // The height is taken inside the answer, while the box is still open.
  AnswerDialogs({[&](QWidget& box) {
    height = box.height();
    Press(box, "OK");
  }});
  QMessageBox::information(&window, "Title", kForeignName);
  EXPECT_LT(height, 300);
}

// Scanners type their codes into whatever is open, and end with Enter or Tab.
TEST(Style, NoLetterOfACodeAnswersAMessage) {
  // Sets up one answer, opens a box with the given default button, and returns the button that
  // closed it.
  const auto ask = [](QMessageBox::StandardButton preset, const DialogAnswers::Answer& type) {
    AnswerDialogs({type});
    return QMessageBox::question(nullptr, "Title", "Delete it?", QMessageBox::Yes | QMessageBox::No,
                                 preset);
  };
  const auto press = [](const QWidget& box, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
    QTest::keyClick(box.focusWidget(), key, modifiers);
  };
  for (const auto preset : {QMessageBox::Yes, QMessageBox::No}) {
    const auto answer = ask(preset, [&](QWidget& box) {
      for (const char* const code : {"AB12", "Y N 1", "yes no", " "}) {
        // Keys go to the focused button and to the box, as either could react. A space would
        // normally press the focused button.
        QTest::keyClicks(box.focusWidget(), code);
        QTest::keyClicks(&box, code);
        EXPECT_TRUE(box.isVisible()) << code;
      }
      // The Enter that ends a code takes the default button, so the answer equals the preset for
      // Yes and for No.
      press(box, Qt::Key_Return);
    });
    EXPECT_EQ(answer, preset);
  }
  EXPECT_EQ(ask(QMessageBox::No,
                [&](QWidget& box) {
                  // Tab moves the focus from No to Yes. Enter then takes the focused button, not
                  // the preset one.
                  press(box, Qt::Key_Tab);
                  QTest::keyClicks(box.focusWidget(), "Y N 1");
                  EXPECT_TRUE(box.isVisible());
                  press(box, Qt::Key_Enter);
                }),
            QMessageBox::Yes);
  EXPECT_EQ(ask(QMessageBox::No,
                [&](QWidget& box) {
                  EXPECT_TRUE(QTest::qWaitForWindowActive(&box));  // else it has no shortcuts
                  // With Alt, the letter is meant as a shortcut and still answers.
                  press(box, Qt::Key_Y, Qt::AltModifier);
                }),
            QMessageBox::Yes);
  EXPECT_EQ(ask(QMessageBox::Yes, [&](QWidget& box) { press(box, Qt::Key_Escape); }),
            QMessageBox::No);
}

TEST(Style, DialogsFitTheScreenWithTheirButtons) {
  QDialog dialog;
  auto* const layout = new QVBoxLayout(&dialog);
  layout->addWidget(new QListWidget);
  auto* const ok = new QPushButton("OK");
  layout->addWidget(ok);
  const QSize screen = dialog.screen()->availableSize();
  dialog.resize(2 * screen);
  dialog.show();
  EXPECT_LT(dialog.height(), screen.height());
  EXPECT_LT(dialog.width(), screen.width());
  // A button's geometry is relative to its parent, here the dialog, so it can be compared with the
  // dialog's own rectangle.
  EXPECT_TRUE(dialog.rect().contains(ok->geometry()));
}

TEST(Style, ToolTipsAreNoHtml) {
  QListWidget list;
  list.addItem("a");
  list.item(0)->setToolTip(kForeignName);
  list.show();
  const QPoint place = list.visualItemRect(list.item(0)).center();
  // Asks for the tip directly instead of waiting for a resting mouse. Item views handle it in
  // their viewport, hence the viewport's coordinates.
  QHelpEvent help(QEvent::ToolTip, place, list.viewport()->mapToGlobal(place));
  QApplication::sendEvent(list.viewport(), &help);
  ASSERT_EQ(QToolTip::text(), kForeignName);
  // The tip is a window of its own and not a child of the list, so it is looked up among the
  // top-level windows.
  for (const QWidget* const widget : QApplication::topLevelWidgets()) {
    if (widget->windowType() == Qt::ToolTip) {
      EXPECT_LT(widget->height(), 100);
    }
  }
  // Keeps the tip from staying open into the next test.
  QToolTip::hideText();
}

TEST(IpAddressField, TakesEachFieldAnew) {
  QLineEdit edit;
  LimitToIpAddress(edit);
  edit.setText("192.168.1.10");
  // Position 9 is right behind the third number, so Backspace empties it.
  edit.setCursorPosition(9);
  QTest::keyClick(&edit, Qt::Key_Backspace);
  EXPECT_EQ(edit.text(), "192.168..10");
  EXPECT_FALSE(edit.hasAcceptableInput());
  // The "x" is refused. 256 can be typed but makes the address unacceptable until Backspace turns
  // it into 25.
  QTest::keyClicks(&edit, "x256");
  EXPECT_EQ(edit.text(), "192.168.256.10");
  EXPECT_FALSE(edit.hasAcceptableInput());
  QTest::keyClick(&edit, Qt::Key_Backspace);
  QTest::keyClicks(&edit, ".");
  EXPECT_TRUE(edit.hasAcceptableInput());
  QTest::keyClicks(&edit, "7");  // over the number that "." went to
  EXPECT_EQ(edit.text(), "192.168.25.7");
  edit.setCursorPosition(0);
  // Each point goes on to the next number and the first digit replaces what is there: two points
  // reach the third number, "1" replaces 25, and the last point leads to the 7.
  QTest::keyClicks(&edit, "..1.");
  EXPECT_EQ(edit.text(), "192.168.1.7");
  // An empty field and a fully selected one must take a typed address alike. Leading zeros stay,
  // and the point at the end adds nothing.
  for (const bool empty : {true, false}) {
    empty ? edit.clear() : edit.selectAll();
    QTest::keyClicks(&edit, "192.168.001.020.");
    EXPECT_EQ(edit.text(), "192.168.001.020");
    EXPECT_TRUE(edit.hasAcceptableInput());
  }
}

TEST(IpAddressField, TakesAnAddressAsItWasCopied) {
  QLineEdit edit("192.168.1.10");
  LimitToIpAddress(edit);
  edit.selectAll();
  // insert() replaces the selection like a paste. The blank and the line break around the address
  // must not get in its way.
  edit.insert(" 10.0.0.5\n");
  EXPECT_EQ(edit.text(), "10.0.0.5");
}

}  // namespace
}  // namespace qz
