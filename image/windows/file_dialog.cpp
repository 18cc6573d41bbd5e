#include "image/windows/file_dialog.h"

#include <QFileDialog>
#include <QPushButton>
#include <algorithm>

#include "common/text.h"
#include "common/windows/qt_text.h"
#include "image/formats/format_table.h"
#include "ui_file_dialog.h"

namespace qz {

QString FileDialogFilter(std::string_view filter) {
  const auto parts = Tokens(filter, "|");
  QStringList entries;
  for (std::size_t i = 0; i + 1 < parts.size(); i += 2) {
    const std::string_view label = Trim(parts[i].substr(0, parts[i].rfind('(')));
    const std::string_view pattern = parts[i + 1] == "*.*" ? "*" : parts[i + 1];
    entries += ToQString(label) + " (" + ToQString(pattern) + ')';
  }
  return entries.join(";;");
}

CAddFileDlg::CAddFileDlg(const std::string& formatCode, QWidget* parent)
    : QDialog(parent), ui_(std::make_unique<Ui::FileDialog>()) {
  ui_->setupUi(this);
  for (const FormatRow& row : kFormatTable)
    if (row.offered) ui_->format->addItem(ToQString(row.description));
  const std::string_view description = FormatCodeToDescription(formatCode);
  ui_->format->setCurrentIndex(
      std::max(0, ui_->format->findText(ToQString(description), Qt::MatchFixedString)));
  ShowHelp();
  ui_->buttons->button(QDialogButtonBox::Ok)->setEnabled(false);
  connect(ui_->format, &QComboBox::currentIndexChanged, this, &CAddFileDlg::ShowHelp);
  connect(ui_->browse, &QPushButton::clicked, this, &CAddFileDlg::Browse);
}

CAddFileDlg::~CAddFileDlg() = default;

std::string CAddFileDlg::FormatCode() const {
  return std::string(FormatDescriptionToCode(ui_->format->currentText().toStdString()));
}

std::string CAddFileDlg::Path() const {
  return ui_->fileName->text().toStdString();
}

void CAddFileDlg::ShowHelp() {
  const FormatRow* const row = FindFormat(FormatCode());
  ui_->help->setPlainText("** " + ui_->format->currentText() + " format **" +
                          (row ? ToQString(row->help) : QString()));
}

void CAddFileDlg::Browse() {
  const FormatRow* const row = FindFormat(FormatCode());
  const QString path =
      QFileDialog::getOpenFileName(this, {}, {}, row ? FileDialogFilter(row->filter) : QString());
  if (path.isEmpty()) return;
  ui_->fileName->setText(path);
  QPushButton* const ok = ui_->buttons->button(QDialogButtonBox::Ok);
  ok->setEnabled(true);
  ok->setFocus();
}

}  // namespace qz
