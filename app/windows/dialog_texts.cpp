#include "app/windows/dialog_texts.h"

#include <QAbstractButton>
#include <QGroupBox>
#include <QLabel>
#include <QTabWidget>

#include "app/core/text/branding.h"
#include "app/core/text/translation.h"
#include "common/windows/qt_text.h"

namespace qz {

DialogTexts::DialogTexts(QWidget& window) {
  const auto keep = [this](const QString& text, std::function<void(const QString&)> set) {
    if (!text.isEmpty()) texts_.push_back({text.toStdString(), std::move(set)});
  };
  keep(window.windowTitle(), [&window](const QString& text) { window.setWindowTitle(text); });
  for (auto* widget : window.findChildren<QWidget*>()) {
    if (auto* label = qobject_cast<QLabel*>(widget)) {
      keep(label->text(), [label](const QString& text) { label->setText(text); });
    } else if (auto* button = qobject_cast<QAbstractButton*>(widget)) {
      keep(button->text(), [button](const QString& text) { button->setText(text); });
    } else if (auto* group = qobject_cast<QGroupBox*>(widget)) {
      keep(group->title(), [group](const QString& text) { group->setTitle(text); });
    } else if (auto* tabs = qobject_cast<QTabWidget*>(widget)) {
      for (int i = 0; i < tabs->count(); ++i) {
        keep(tabs->tabText(i), [tabs, i](const QString& text) { tabs->setTabText(i, text); });
      }
    }
  }
}

void DialogTexts::Apply(const Wording& wording) const {
  const Translation translate(wording);
  for (const auto& [english, set] : texts_) {
    set(ToQString(BrandWindowText(translate(english), wording)));
  }
}

}  // namespace qz
