/*
 * Analyses the project's image file once, on construction, and fills the tables from the result.
 * With memory areas it shows how the data is mapped onto sectors, without them the memory
 * requirements as text. The analysis is kept in map_, because a selected block is later looked up
 * there and passed to the viewData callback.
 */
#include "app/windows/memory_map_dialog.h"

#include <QTableWidget>

#include "app/core/project/project.h"
#include "app/windows/dialog_texts.h"
#include "common/files.h"
#include "common/format.h"
#include "common/text.h"
#include "common/windows/busy.h"
#include "common/windows/qt_text.h"
#include "common/windows/style.h"
#include "ui_memory_map_dialog.h"

namespace qz {
namespace {

// Appends at the end, so the rows have the order of the calls.
void AddRow(QTableWidget& table, std::initializer_list<std::string> texts) {
  const int row = table.rowCount();
  table.insertRow(row);
  int column = 0;
  for (const std::string& text : texts)
    table.setItem(row, column++, new QTableWidgetItem(ToQString(text)));
}

// 0x1000 becomes "h00001000".
std::string Address(std::uint32_t address) {
  return Format("h%08lX", address);
}

}  // namespace

CQZ_MemoryMap::CQZ_MemoryMap(const Project& project, const Wording& wording,
                             const DriverHost& drivers, ViewData viewData, QWidget* parent)
    : QDialog(parent),
      viewData_(std::move(viewData)),
      ui_(std::make_unique<::Ui::MemoryMapDialog>()) {
  ui_->setupUi(this);
  DialogTexts(*this).Apply(wording);
  const MemoryAreas& areas = project.areas;
  {
    // The scope ends with the analysis; filling the tables isn't covered by it.
    BusyScope busy;
    map_ = AnalyseMemoryMap(PathFromUtf8(project.imagePath), areas);
  }

  for (const auto& [field, value] : map_.header) AddRow(*ui_->header, {field, value});
  for (const MappedBlock& block : map_.blocks)
    AddRow(*ui_->blocks, {block.type, Address(block.start), Address(block.End()),
                          Address(block.length), block.memory});
  // Column 4 holds the block's memory, which is shown only when there are areas.
  ui_->blocks->setColumnHidden(4, areas.empty());
  if (!map_.blocks.empty()) ui_->blocks->selectRow(0);

  ui_->areas->setVisible(!areas.empty());
  ui_->requirements->setVisible(areas.empty());
  for (const MappedRun& mapped : map_.runs) {
    const SectorRun& run = mapped.run;
    // The end is inclusive: 4 sectors of 0x1000 from 0x8000 end at 0xBFFF and have the length
    // 0x4000.
    AddRow(*ui_->areas,
           {ToUpper(mapped.area), Address(run.start), Address(run.start + run.size * run.count - 1),
            Address(run.size * run.count), Address(mapped.bufferAddress), mapped.sourceData,
            mapped.checksum});
  }
  if (areas.empty()) {
    ui_->requirements->setFont(FixedFont());
    ui_->requirements->setPlainText(ToQString(MemoryRequirements(drivers)));
  }
  // Done after the last row, since the widths depend on the contents.
  for (QTableWidget* const table : {ui_->header, ui_->blocks, ui_->areas})
    table->resizeColumnsToContents();

  ui_->blocks->setFocus();
  connect(ui_->viewData, &QPushButton::clicked, this, &CQZ_MemoryMap::ViewSelectedBlock);
  connect(ui_->blocks, &QTableWidget::cellDoubleClicked, this, &CQZ_MemoryMap::ViewSelectedBlock);
}

CQZ_MemoryMap::~CQZ_MemoryMap() = default;

void CQZ_MemoryMap::ViewSelectedBlock() {
  const QModelIndexList rows = ui_->blocks->selectionModel()->selectedRows();
  if (rows.isEmpty()) return;
  // The row serves as the index into map_.blocks, so the table must keep the order in which it was
  // filled.
  const MappedBlock& block = map_.blocks[static_cast<std::size_t>(rows.front().row())];
  // For a block without bytes, the button and the double click do nothing.
  if (block.hasBytes) viewData_(block.start, block.length);
}

}  // namespace qz
