#include "image/windows/creation_dialog.h"

#include <QFileDialog>
#include <QMessageBox>
#include <QRegularExpression>
#include <map>
#include <set>

#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "common/windows/number_fields.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "image/core/image_context.h"
#include "image/core/writers.h"
#include "image/formats/format_table.h"
#include "image/windows/file_dialog.h"
#include "image/windows/progress_scope.h"
#include "image/windows/range_dialogs.h"
#include "image/windows/record_dialog.h"
#include "ui_creation_dialog.h"

namespace qz {
namespace {

struct OutputFormat {
  const char* code;
  const char* filter;
};
constexpr OutputFormat kOutputFormats[] = {
    {"BIN", "Binary file (*.bin)|*.bin|All files (*.*)|*.*||"},
    {"DUMP", "ASCII-HEX file (*.asc)|*.asc|All files (*.*)|*.*||"},
    {"QZI", "Quazel! Image file (*.qzi)|*.qzi|All files (*.*)|*.*||"},
};

constexpr char kAnyFormatFilter[] =
    "Binary file (*.bin)|*.bin|Motorola S-Rec file (*.s19)|*.s19|Intel-Hex file (*.hex)|*.hex|"
    "ASCII-HEX file (*.asc)|*.asc|Quazel! Image file (*.qzi)|*.qzi|All files (*.*)|*.*||";

struct ItemTexts {
  std::string parameters, range;
};

ItemTexts Describe(const DATAITEM& item) {
  const auto outEnd = static_cast<std::uint32_t>(item.OutputEnd());
  ItemTexts texts{"N/A", Format("%08lX-%08lX", item.outStart, outEnd)};
  if (item.kind == ItemKind::File) {
    texts.parameters = Format("%s, %s, %08lX-%08lX", LastPathComponent(item.filePath),
                              item.formatCode, item.srcStart, item.srcEnd);
  } else if (item.kind == ItemKind::Variable) {
    texts.parameters = Format("%08lX", item.srcStart);
  } else if (item.kind == ItemKind::Constant) {
    texts.parameters = item.patternText;
  }
  return texts;
}

// A word as a shell takes it: single quotes keep every character but themselves.
QString ShellWord(QString text) {
  static const QRegularExpression kPlain("\\A[\\w/.-]+\\z");
  return text.contains(kPlain) ? text : '\'' + text.replace('\'', "'\\''") + '\'';
}

// The converter's command line.
QString ShellCommand(const std::string& recipe) {
  QStringList words = {ShellWord(QCoreApplication::applicationDirPath() + "/qzimgcli")};
  const QStringList parts = ToQString(recipe).split('"');  // every second one stood in quotes
  for (qsizetype i = 0; i < parts.size(); ++i) {
    for (const QString& word :
         i % 2 != 0 ? QStringList{parts[i]} : parts[i].split(' ', Qt::SkipEmptyParts))
      words += ShellWord(word);
  }
  return words.join(' ');
}

// What a recipe may replace unasked, as long as the program runs: the files that the user agreed
// to, and those that it made itself.
std::set<std::string>& ReplaceableFiles(const std::string& recipe) {
  static std::map<std::string, std::set<std::string>> files;
  return files[recipe];
}

}  // namespace

CFFMdlg::CFFMdlg(ImageContext& context, const std::string& recipe, const std::string& information,
                 QWidget* parent)
    : QDialog(parent),
      context_(context),
      recipe_(recipe),
      ui_(std::make_unique<Ui::CreationDialog>()) {
  ui_->setupUi(this);
  if (recipe.empty()) ReplaceableFiles(recipe).clear();  // each new image is another one
  ui_->items->setColumnWidth(0, 100);
  ui_->items->setColumnWidth(1, 300);
  ui_->information->setPlainText(ToQString(information));
  ui_->information->setVisible(!information.empty());
  ui_->information->setStyleSheet("QPlainTextEdit { " + NoteSheet() + " }");
  ui_->information->setFont(FixedFont());  // after the sheet, which sets the font back
  for (const OutputFormat& format : kOutputFormats)
    ui_->format->addItem(ToQString(FormatCodeToDescription(format.code)));

  RecipeSettings& settings = context_.settings;
  // First, so that no failing item leaves the output file of an earlier recipe here.
  context_.ReadOutputGroup(recipe);
  {
    const ProgressScope progress(context_, parent);
    if (!context_.ParseImageRecipe(recipe)) context_.FreeAllItems();
  }
  ui_->fileName->setText(ToQString(settings.fileOut));
  if (settings.formatOut.empty()) settings.formatOut = "QZI";
  ui_->format->setCurrentIndex(ui_->format->findText(
      ToQString(FormatCodeToDescription(settings.formatOut)), Qt::MatchStartsWith));
  ui_->report->setChecked(EqualsIgnoreCase(settings.report, "on"));
  ui_->fillMode->setChecked(EqualsIgnoreCase(settings.fillMode, "enable"));
  SetNumberField(*ui_->fillByte, 0xFF, 0xFF, NumberForm::Hexadecimal);
  if (!settings.fillOut.empty()) {
    ui_->fillByte->setMaxLength(32767);
    ui_->fillByte->setText(ToQString(settings.fillOut));  // whole, so that a wrong one is seen
  }
  RefreshItemList();

  connect(ui_->add, &QPushButton::clicked, this, &CFFMdlg::Add);
  connect(ui_->edit, &QPushButton::clicked, this, &CFFMdlg::Edit);
  connect(ui_->remove, &QPushButton::clicked, this, &CFFMdlg::Remove);
  connect(ui_->browse, &QPushButton::clicked, this, &CFFMdlg::Browse);
  connect(ui_->items, &QTableWidget::itemSelectionChanged, this, &CFFMdlg::RefreshOutputSettings);
  connect(ui_->format, &QComboBox::currentIndexChanged, this, &CFFMdlg::RefreshOutputSettings);
  connect(ui_->report, &QCheckBox::clicked, this, &CFFMdlg::RefreshOutputSettings);
  connect(ui_->fillMode, &QCheckBox::clicked, this, &CFFMdlg::RefreshOutputSettings);
}

CFFMdlg::~CFFMdlg() {
  context_.FreeAllItems();
}

DATAITEM* CFFMdlg::SelectedItem() const {
  const QModelIndexList rows = ui_->items->selectionModel()->selectedRows();
  return rows.isEmpty() ? nullptr
                        : context_.Items()[static_cast<std::size_t>(rows.front().row())].get();
}

void CFFMdlg::RefreshItemList() {
  {
    const QSignalBlocker quiet(ui_->items);
    ui_->items->clearContents();
    ui_->items->setRowCount(static_cast<int>(context_.Items().size()));
    int row = 0;
    for (const auto& item : context_.Items()) {
      const ItemTexts texts = Describe(*item);
      int column = 0;
      for (const std::string& text :
           {std::string(KindName(item->kind)), texts.parameters, texts.range})
        ui_->items->setItem(row, column++, new QTableWidgetItem(ToQString(text)));
      ++row;
    }
    ui_->items->clearSelection();
  }
  RefreshOutputSettings();
}

void CFFMdlg::RefreshOutputSettings() {
  const bool anyItem = !context_.Items().empty();
  ui_->buttons->button(QDialogButtonBox::Ok)
      ->setEnabled(anyItem && !ui_->fileName->text().isEmpty() && ui_->format->currentIndex() >= 0);
  const bool selected = anyItem && SelectedItem();
  ui_->edit->setEnabled(selected);
  ui_->remove->setEnabled(selected);

  RecipeSettings& settings = context_.settings;
  settings.fileOut = ui_->fileName->text().toStdString();
  settings.formatOut = FormatDescriptionToCode(ui_->format->currentText().toStdString());
  if (std::uint8_t fillByte = 0; ReadFillByte(fillByte))
    settings.fillOut = Format("H%02X", fillByte);
  ui_->fillByte->setEnabled(ui_->fillMode->isChecked());
  settings.fillMode = ui_->fillMode->isChecked() ? "enable" : "disable";
  settings.report = ui_->report->isChecked() ? "on" : "off";

  const std::string recipe = context_.BuildImageRecipe();
  ui_->commandLine->setPlainText(recipe.empty() ? QString() : ShellCommand(recipe));
}

bool CFFMdlg::ReadFillByte(std::uint8_t& fillByte) {
  std::uint32_t value = 0;
  if (!GetHexField(context_, *ui_->fillByte, value, 0, 0xFF)) return false;
  fillByte = static_cast<std::uint8_t>(value);
  return true;
}

void CFFMdlg::Add() {
  CAddRecordDlg kinds(this);
  if (kinds.exec() != QDialog::Accepted) return;
  const auto add = [this](ItemKind kind, auto&& dialog) {
    if (dialog.exec() != QDialog::Accepted) return;
    DATAITEM& item = *context_.CreateDataItem(kind);
    if (!dialog.Apply(item)) context_.FreeDataItem(&item);
  };
  constexpr ItemRange kFirst = {0, 1};
  switch (kinds.Kind()) {
    case ItemKind::File:
      AddFile();
      break;
    case ItemKind::Constant:
      add(ItemKind::Constant, CAddConstDlg(context_, kFirst, "HFF", this));
      break;
    case ItemKind::Exclude:
      add(ItemKind::Exclude, CAddExcludeDlg(context_, kFirst, this));
      break;
    case ItemKind::Variable:
      add(ItemKind::Variable, CAddVarDlg(context_, kFirst, 0, this));
      break;
  }
  RefreshItemList();
}

void CFFMdlg::AddFile() {
  static std::string lastFormat = "IHEX";
  CAddFileDlg dialog(lastFormat, this);
  if (dialog.exec() != QDialog::Accepted) return;
  lastFormat = dialog.FormatCode();
  if (!mayUse(dialog.Path(), false)) return;
  const ProgressScope progress(context_, this);
  context_.LoadSourceFile(dialog.FormatCode(), dialog.Path());
}

void CFFMdlg::Edit() {
  DATAITEM* const item = SelectedItem();
  if (!item) return;
  const ItemRange output{item->outStart, item->outEnd};
  const auto edit = [this, item](auto&& dialog) {
    if (dialog.exec() != QDialog::Accepted) return;
    dialog.Apply(*item);
    const int row = ui_->items->selectionModel()->selectedRows().front().row();
    RefreshItemList();
    ui_->items->selectRow(row);
  };
  if (item->kind == ItemKind::Constant) {
    edit(CAddConstDlg(context_, output, item->patternText, this));
  } else if (item->kind == ItemKind::Variable) {
    edit(CAddVarDlg(context_, output, item->srcStart, this));
  } else if (item->kind == ItemKind::Exclude) {
    edit(CAddExcludeDlg(context_, output, this));
  } else {
    edit(CEditFileDlg(context_, *item, this));
  }
}

void CFFMdlg::Remove() {
  if (const DATAITEM* const item = SelectedItem()) {
    context_.FreeDataItem(item);
    RefreshItemList();
  }
}

void CFFMdlg::Browse() {
  QString filter = FileDialogFilter(kAnyFormatFilter);
  for (const OutputFormat& format : kOutputFormats)
    if (format.code == context_.settings.formatOut) filter = FileDialogFilter(format.filter);
  // It would ask about the name without the suffix.
  const QString path =
      QFileDialog::getSaveFileName(this, {}, ToQString(context_.defaultImagePath), filter, nullptr,
                                   QFileDialog::DontConfirmOverwrite);
  if (path.isEmpty()) return;
  std::string text = path.toStdString();
  // Projects take their images by it.
  if (context_.settings.formatOut == "QZI" && !path.endsWith(".qzi", Qt::CaseInsensitive))
    text += ".qzi";
  if (text.find_first_of("|?*,;<>\"") != std::string::npos ||
      LastPathComponent(text).find(' ') != std::string_view::npos) {
    QMessageBox::critical(this, windowTitle(), "The filename contains invalid characters.");
    return;
  }
  if (!AskToReplace(text)) return;
  ui_->fileName->setText(ToQString(text));
  ReplaceableFiles(recipe_).insert(text);
  RefreshOutputSettings();
}

bool CFFMdlg::AskToReplace(const std::string& file) {
  std::error_code error;
  return !std::filesystem::exists(PathFromUtf8(file), error) ||
         QMessageBox::warning(
             this, windowTitle(), ToQString(file) + " already exists.\nDo you want to replace it?",
             QMessageBox::Yes | QMessageBox::No, QMessageBox::No) == QMessageBox::Yes;
}

// The recipe may come from somebody else and name any file of the user.
bool CFFMdlg::MayReplace(const OutputOptions& options) {
  std::vector<std::string> files = {options.path};
  if (options.report) files.push_back(ReportPath(options.path));
  std::set<std::string>& replaceable = ReplaceableFiles(recipe_);
  for (const std::string& file : files) {
    if (!replaceable.contains(file) &&
        !LiesIn(PathFromUtf8(file), PathFromUtf8(context_.defaultImagePath)) && !AskToReplace(file))
      return false;
    replaceable.insert(file);
  }
  return true;
}

void CFFMdlg::accept() {
  OutputOptions options;
  if (!ReadFillByte(options.fillByte)) return;
  RefreshOutputSettings();
  options.format = context_.settings.formatOut;
  options.path = context_.settings.fileOut;
  options.fillMode = ui_->fillMode->isChecked();
  options.report = ui_->report->isChecked();
  if (!mayUse(options.path, true) || !MayReplace(options)) return;
  {
    const ProgressScope progress(context_, this);
    if (!context_.GenerateOutput(options)) return;
  }
  const std::set<std::string>& replaceable = ReplaceableFiles(recipe_);
  recipe_ = context_.BuildImageRecipe();
  ReplaceableFiles(recipe_) = replaceable;
  QDialog::accept();
}

}  // namespace qz
