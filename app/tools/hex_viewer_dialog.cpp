#include "app/tools/hex_viewer_dialog.h"

#include <QKeyEvent>

#include "app/windows/dialog_texts.h"
#include "app/windows/messages.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "ui_hex_viewer_dialog.h"

namespace qz {
namespace {

constexpr int kPageRows = kHexPage / kHexRow;

}  // namespace

// The scroll bar counts rows.
CQZ_FileHexViewer::CQZ_FileHexViewer(const Wording& wording, HexSource source, QWidget* parent)
    : QDialog(parent), source_(std::move(source)), ui_(std::make_unique<::Ui::HexViewerDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  ui_->dump->AddCharacters();
  ui_->dump->setFixedSize(ui_->dump->SizeForRows(kPageRows));
  const QString file = ToQString(source_.file);
  ui_->file->setText(
      ui_->file->fontMetrics().elidedText(file, Qt::ElideMiddle, ui_->dump->width()));
  ui_->file->setToolTip(file);
  ui_->dump->installEventFilter(this);
  ui_->dump->viewport()->installEventFilter(this);
  ui_->position->setRange(0, static_cast<int>((source_.length ? source_.length - 1 : 0) / kHexRow));
  ui_->position->setPageStep(kPageRows);

  connect(ui_->position, &QScrollBar::valueChanged, this,
          [this] { ShowPage(ui_->dump->SelectedRow()); });
  connect(ui_->dump, &HexTable::itemSelectionChanged, this, &CQZ_FileHexViewer::ShowAddress);
  connect(ui_->goTo, &QPushButton::clicked, this, &CQZ_FileHexViewer::GoToAddress);
  connect(ui_->address, &QLineEdit::returnPressed, this, &CQZ_FileHexViewer::GoToAddress);
  ShowPage(0);
  ui_->dump->setFocus();
}

CQZ_FileHexViewer::~CQZ_FileHexViewer() = default;

void CQZ_FileHexViewer::ShowPage(int selectedRow) {
  const std::uint32_t offset = static_cast<std::uint32_t>(ui_->position->value()) * kHexRow;
  std::vector<std::uint8_t> page;
  {
    BusyScope busy;
    page = source_.readPage(offset);
  }
  // The file may go on behind the last address that has 32 bits.
  const std::uint32_t address = source_.base + offset;
  page.resize(std::min(page.size(), std::size_t{0xFFFFFFFF} - address + 1));
  ui_->dump->ShowBytes(address, page);
  ui_->dump->selectRow(std::min(selectedRow, ui_->dump->rowCount() - 1));
  ShowAddress();
}

void CQZ_FileHexViewer::ShowAddress() {
  const int row = ui_->position->value() + ui_->dump->SelectedRow();
  SetNumberField(*ui_->address, source_.base + static_cast<std::uint32_t>(row) * kHexRow,
                 source_.base + source_.length, NumberForm::Hexadecimal);
}

void CQZ_FileHexViewer::GoToAddress() {
  std::uint32_t address = 0;
  if (source_.length == 0 ||
      !ValidateNumberField(*ui_->address, address, source_.base, source_.base + source_.length - 1,
                           NumberForm::Hexadecimal)) {
    return;
  }
  const QSignalBlocker quiet(ui_->position);
  ui_->position->setValue(static_cast<int>((address - source_.base) / kHexRow));
  ShowPage(0);
  ui_->dump->setFocus();
}

void CQZ_FileHexViewer::ScrollRows(int rows) {
  ui_->position->setValue(ui_->position->value() + rows);
}

// The list shows one page only: at its ends the keys move the page.
bool CQZ_FileHexViewer::HandleKey(int key) {
  const int row = ui_->dump->SelectedRow();
  if (key == Qt::Key_PageUp) {
    ScrollRows(-kPageRows);
  } else if (key == Qt::Key_PageDown) {
    ScrollRows(kPageRows);
  } else if (key == Qt::Key_Up && row == 0) {
    ScrollRows(-1);
  } else if (key == Qt::Key_Down && row + 1 >= ui_->dump->rowCount()) {
    ScrollRows(1);
  } else {
    return false;
  }
  return true;
}

bool CQZ_FileHexViewer::eventFilter(QObject* object, QEvent* event) {
  if (event->type() == QEvent::KeyPress && HandleKey(static_cast<QKeyEvent*>(event)->key()))
    return true;
  if (event->type() == QEvent::Wheel && object == ui_->dump->viewport())
    return QCoreApplication::sendEvent(ui_->position, event);
  return QDialog::eventFilter(object, event);
}

}  // namespace qz
