#include "app/windows/wizard/driver_settings_dialog.h"

#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QWheelEvent>

#include "app/core/text/translation.h"
#include "app/windows/messages.h"
#include "common/number_text.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_driver_settings_dialog.h"

namespace qz {
namespace {

constexpr int kLongestValue = 999;
constexpr int kCaptionWidth = 320;  // a longer caption takes more lines, and leaves room for values

// Scrolling through the values must not change one.
class ValueList : public QComboBox {
 protected:
  void wheelEvent(QWheelEvent* event) override { event->ignore(); }
};

// The first word that the group's name holds decides.
bool IsEditable(const std::string& group, const Rights& rights) {
  constexpr std::pair<const char*, Right> kRights[] = {{"I/O", UI_TARGET_IO},
                                                       {"Power Supply", UI_TARGET_PPS},
                                                       {"Communication", UI_TARGET_COMM},
                                                       {"", UI_TARGET_AUX}};
  for (const auto& [word, right] : kRights) {
    if (group.find(word) != std::string::npos) return rights[right];
  }
  return false;
}

// The field that the user is in keeps its cursor; a long text in any other shows its beginning.
void ShowText(QLineEdit& edit, const QString& text) {
  if (edit.text() != text) edit.setText(text);
  if (!edit.hasFocus()) edit.setCursorPosition(0);
}

}  // namespace

QWidget* CQZ_ISPSettingsDlg::Row::Field() const {
  return list->isHidden() ? static_cast<QWidget*>(edit) : list;
}

QString CQZ_ISPSettingsDlg::Row::Text() const {
  return list->isHidden() ? edit->text() : list->currentText();
}

CQZ_ISPSettingsDlg::CQZ_ISPSettingsDlg(const ProjectState& state, const DriverHost& drivers,
                                       QWidget* parent)
    : WizardPage(parent),
      state_(state),
      drivers_(drivers),
      ui_(std::make_unique<::Ui::DriverSettingsDialog>()) {
  ui_->setupUi(this);
  Prepare(state, *ui_->banner, 2);
  ui_->tabs->setExpanding(false);
  ui_->notes->setStyleSheet("color: " + MutedColor().name());

  for (int i = 0;; ++i) {
    const std::string name = drivers.ConfGetGroupName(i).value_or("");
    if (name.empty()) break;
    groups_.push_back(name);
    ui_->tabs->addTab(ToQString(name).replace("&", "&&"));
  }
  GiveRoom(*ui_->tabs, ui_->tabs->sizeHint().width());
  ShowGroup();

  connect(ui_->tabs, &QTabBar::currentChanged, this, &CQZ_ISPSettingsDlg::ChangeTab);
  connect(ui_->next, &QPushButton::clicked, this, [this] { Leave(WizardResult::Next); });
  connect(ui_->previous, &QPushButton::clicked, this, [this] { Leave(WizardResult::Previous); });
  connect(ui_->cancel, &QPushButton::clicked, this, &QDialog::reject);
}

CQZ_ISPSettingsDlg::~CQZ_ISPSettingsDlg() = default;

void CQZ_ISPSettingsDlg::ShowGroup() {
  const std::string group = groups_.empty() ? "" : groups_[static_cast<std::size_t>(tab_)];
  ui_->notes->setText(ToQString(
      TranslateText(group.empty() ? "" : drivers_.ConfGetGroupNotes(group).value_or(""), state_)));

  std::size_t count = 0;
  while (!group.empty()) {
    const std::string name =
        drivers_.ConfGetGroupValueList(group, static_cast<int>(count)).value_or("");
    if (name.empty()) break;
    if (count == rows_.size()) AddRow();
    rows_[count]->name = name;
    ShowRow(*rows_[count++], IsEditable(group, state_.rights));
  }
  for (std::size_t i = count; i < rows_.size(); ++i) {
    const Row& row = *rows_[i];
    for (QWidget* const widget :
         std::initializer_list<QWidget*>{row.caption, row.edit, row.list, row.showNotes}) {
      widget->hide();
    }
    rows_[i]->name.clear();
  }
}

void CQZ_ISPSettingsDlg::AddRow() {
  auto* const row = rows_.emplace_back(std::make_unique<Row>()).get();
  row->caption = new QLabel;
  row->edit = new QLineEdit;
  row->list = new ValueList;
  row->showNotes = new QPushButton(ToQString(TranslateText("Show Notes", state_)));
  row->caption->setMaximumWidth(kCaptionWidth);
  row->edit->setMaxLength(kLongestValue);
  row->list->setInsertPolicy(QComboBox::NoInsert);
  row->list->setFocusPolicy(Qt::StrongFocus);
  row->showNotes->setAutoDefault(false);
  row->showNotes->setFocusPolicy(Qt::TabFocus);

  const int line = static_cast<int>(rows_.size()) - 1;
  ui_->layoutRows->addWidget(row->caption, line, 0);
  ui_->layoutRows->addWidget(row->edit, line, 1);
  ui_->layoutRows->addWidget(row->list, line, 1);
  ui_->layoutRows->addWidget(row->showNotes, line, 2, Qt::AlignLeft);
  // The row comes after the others, before the buttons of the window.
  setTabOrder(row->showNotes, ui_->previous);
  setTabOrder(ui_->previous, ui_->next);
  setTabOrder(ui_->next, ui_->cancel);

  // After the focus has moved: a message in the middle of that would confuse the next field.
  connect(row->edit, &QLineEdit::editingFinished, this, &CQZ_ISPSettingsDlg::Commit,
          Qt::QueuedConnection);
  connect(row->list, &QComboBox::activated, this, &CQZ_ISPSettingsDlg::Commit,
          Qt::QueuedConnection);
  connect(row->showNotes, &QPushButton::clicked, this, [this, row] { ShowNotes(*row); });
}

void CQZ_ISPSettingsDlg::ShowRow(Row& row, bool editable) {
  const std::string caption = drivers_.ConfGetCaption(row.name).value_or("");
  row.caption->setText(ToQString(TranslateText(caption, state_)) + ":");
  row.caption->setWordWrap(false);
  row.caption->setWordWrap(row.caption->sizeHint().width() > kCaptionWidth);
  row.caption->show();
  row.notes = drivers_.ConfGetNotes(row.name).value_or("");
  row.showNotes->setVisible(!row.notes.empty());

  const QString value = ToQString(drivers_.ConfGetValue(row.name).value_or(""));
  QStringList values;
  bool freeText = false;
  if (drivers_.ConfGetControlType(row.name) == DriverHost::ControlType::List) {
    while (true) {
      const auto item = drivers_.ConfGetControlList(row.name, static_cast<int>(values.size()));
      if (!item || item->text.empty()) break;
      values += ToQString(item->text);
      freeText = item->freeText;
    }
  }
  const bool onlyValue = values.size() == 1 && !freeText;
  const bool isList = !values.empty() && !onlyValue;
  row.edit->setVisible(!isList);
  row.edit->setEnabled(editable && !onlyValue);
  row.list->setVisible(isList);
  row.list->setEnabled(editable);
  if (!isList) {
    ShowText(*row.edit, onlyValue ? values.front() : value);
  } else {
    if (row.list->isEditable() != freeText) {
      row.list->setEditable(freeText);
      if (freeText) {
        row.list->lineEdit()->setMaxLength(kLongestValue);
        row.list->setCompleter(nullptr);  // it would turn "1" into a listed "10"
        connect(row.list->lineEdit(), &QLineEdit::editingFinished, this,
                &CQZ_ISPSettingsDlg::Commit, Qt::QueuedConnection);
      }
    }
    QStringList listed;
    for (int i = 0; i < row.list->count(); ++i) listed += row.list->itemText(i);
    if (listed != values) {  // else the list may be open just now
      row.list->clear();
      row.list->addItems(values);
    }
    // The driver takes values in any letter case, and keeps them so.
    row.list->setCurrentIndex(row.list->findText(value, Qt::MatchExactly | Qt::MatchCaseSensitive));
    row.list->setPlaceholderText(value);
    if (freeText) ShowText(*row.list->lineEdit(), value);
  }
  row.shown = row.Text();
}

void CQZ_ISPSettingsDlg::ShowNotes(const Row& row) {
  ShowMessage(this, row.notes, drivers_.ConfGetCaption(row.name).value_or(""),
              MessageIcon::Information);
}

bool CQZ_ISPSettingsDlg::Commit() {
  Row* refused = nullptr;
  std::string reason;
  bool changed = false;
  for (const auto& row : rows_) {
    const QString text = row->Text();
    if (row->name.empty() || text == row->shown) continue;
    changed = true;
    row->shown = text;  // a message lets events in: nothing is committed twice
    // Drivers take an emptied number for 0, as older projects may have it. That would protect the
    // device with a password that nobody has typed.
    const bool noPassword =
        IsLeftOut(text.toStdString()) &&
        drivers_.ConfGetCaption(row->name).value_or("").find("assword") != std::string::npos;
    if ((noPassword || !drivers_.ConfSetValue(row->name, text.toStdString())) && !refused) {
      refused = row.get();
      reason = noPassword ? "The password is missing." : drivers_.GetLastErrorMessage();
    }
  }
  if (!changed) return true;
  if (refused) {
    if (QWidget* const popup = QApplication::activePopupWidget()) popup->close();
    if (!reason.empty()) {
      ShowMessage(this, reason, "Parameter out of range", MessageIcon::Warning);
    }
  }
  ShowGroup();  // captions and lists may follow other values
  if (refused) refused->Field()->setFocus();
  return !refused;
}

void CQZ_ISPSettingsDlg::ChangeTab(int tab) {
  if (tab == tab_) return;
  if (!Commit()) {
    ui_->tabs->setCurrentIndex(tab_);
    return;
  }
  tab_ = tab;
  ShowGroup();
  ui_->scroll->ensureVisible(0, 0);
}

void CQZ_ISPSettingsDlg::Leave(WizardResult result) {
  if (Commit()) End(result);
}

}  // namespace qz
